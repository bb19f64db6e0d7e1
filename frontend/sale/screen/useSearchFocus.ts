import { type RefObject, useCallback, useEffect, useRef, useState } from "react";
import { selectSearch } from "../search/selectSearch";
import { isPopupOpen } from "./openPopups";

/**
 * Puts the cursor into the product search once what is on its way is drawn. What is typed next takes the place of its
 * text, but for a quantity that waits for its code.
 */
export function useSearchFocus(): [box: RefObject<HTMLInputElement | null>, focusSearch: () => void] {
  const box = useRef<HTMLInputElement>(null);
  const [requests, setRequests] = useState(0);
  // After the effects of a popup that closes at the same time: until then it keeps the focus to itself.
  useEffect(() => {
    // A menu that was opened while the screen was on its way would close by itself.
    if (requests === 0 && isPopupOpen()) return;
    box.current?.focus();
    selectSearch(box.current);
  }, [requests]);
  return [box, useCallback(() => setRequests((count) => count + 1), [])];
}
