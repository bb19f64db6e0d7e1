import { useEffect, useEffectEvent } from "react";
import { POPUP_OVERLAY } from "./popupLooks";
import { POPUP_SURFACES } from "./usePopupEscape";

/** Lets the pointer through to the page behind a popup. */
export const PASSED = "popup-passed";

/** For a popup that only tells of something, with an overlay that is `PASSED`: a press beside it puts it away. */
export function usePassedPress(putAway?: () => void): void {
  const press = useEffectEvent(({ target, detail: count }: MouseEvent) => {
    // The second half of a double click, whose first half has opened it.
    if (count > 1) return;
    const isOnPopup = target instanceof Element && target.closest(`.${POPUP_OVERLAY}, ${POPUP_SURFACES}, .toasts`);
    if (!isOnPopup) putAway?.();
  });
  const isPassed = putAway !== undefined;
  useEffect(() => {
    if (!isPassed) return;
    window.addEventListener("mousedown", press, { capture: true });
    return () => window.removeEventListener("mousedown", press, { capture: true });
  }, [isPassed]);
}
