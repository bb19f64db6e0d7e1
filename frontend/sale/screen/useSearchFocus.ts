import { type RefObject, useCallback, useEffect, useRef, useState } from "react";

/** Puts the cursor into the product search, with its text selected, once what is on its way is drawn. */
export function useSearchFocus(): [box: RefObject<HTMLInputElement | null>, focusSearch: () => void] {
  const box = useRef<HTMLInputElement>(null);
  const [requests, setRequests] = useState(1);
  // After the effects of a popup that closes at the same time: until then it keeps the focus to itself.
  // biome-ignore lint/correctness/useExhaustiveDependencies: every request counts
  useEffect(() => {
    box.current?.focus();
    box.current?.select();
  }, [requests]);
  return [box, useCallback(() => setRequests((count) => count + 1), [])];
}
