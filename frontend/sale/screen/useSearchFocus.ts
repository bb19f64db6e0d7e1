import { type RefObject, useCallback, useEffect, useRef, useState } from "react";
import { isPopupOpen } from "./openPopups";

/** Puts the cursor into the product search, with its text selected, once what is on its way is drawn. */
export function useSearchFocus(): [box: RefObject<HTMLInputElement | null>, focusSearch: () => void] {
  const box = useRef<HTMLInputElement>(null);
  const [requests, setRequests] = useState(0);
  // After the effects of a popup that closes at the same time: until then it keeps the focus to itself.
  useEffect(() => {
    // A menu that was opened while the screen was on its way would close by itself.
    if (requests === 0 && isPopupOpen()) return;
    box.current?.focus();
    box.current?.select();
  }, [requests]);
  return [box, useCallback(() => setRequests((count) => count + 1), [])];
}
