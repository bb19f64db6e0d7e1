import { useEffect } from "react";
import { useWorkTabActive } from "./workTabActive";

/** Prepares a screen's search in an idle moment once it is on show: the first letter would wait for it. */
export function useReadySearch({ prepare }: { prepare(): unknown }): void {
  const isShown = useWorkTabActive();
  useEffect(() => {
    if (!isShown) return;
    const whenIdle = requestIdleCallback(prepare);
    return () => cancelIdleCallback(whenIdle);
  }, [isShown, prepare]);
}
