import { useState } from "react";
import { useWorkTabActive } from "./workTabActive";

/**
 * The value as it is, and on a hidden work tab as it was when the tab was left: a hidden screen need not follow the shop,
 * since each sale would wait for it. Give it values that stay the same until they change.
 */
export function useWhileShown<Value>(value: Value): Value {
  const isShown = useWorkTabActive();
  const [shown, setShown] = useState(() => value);
  if (!isShown || shown === value) return shown;
  setShown(() => value);
  return value;
}
