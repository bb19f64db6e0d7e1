import { type RefObject, useEffect, useEffectEvent } from "react";
import { cartLineAround } from "../cartView/cartPlaces";
import { fieldOf } from "./openPopups";

const FIRST_MS = 1_200;
const IDLE_MS = 4_000;
const ACTIVITY = ["keydown", "mousemove", "mousedown"] as const;

interface Inputs {
  isActive: boolean;
  isCartShown: boolean;
  /** Something else has the keys. */
  isHeldBack(): boolean;
  box: RefObject<HTMLInputElement | null>;
}

/** Brings the cursor back to the product search when nobody has done anything for a while. */
export function usePosIdleSearchFocus({ isActive, isCartShown, isHeldBack, box }: Inputs): void {
  const focusBox = useEffectEvent(() => {
    const focused = document.activeElement;
    if (isCartShown && !isHeldBack() && !fieldOf(focused) && !cartLineAround(focused)) box.current?.focus();
  });

  // biome-ignore lint/correctness/useExhaustiveDependencies: the other view starts the time again
  useEffect(() => {
    if (!isActive) return;
    let timer = setTimeout(focusBox, FIRST_MS);
    const restart = () => {
      clearTimeout(timer);
      timer = setTimeout(focusBox, IDLE_MS);
    };
    for (const event of ACTIVITY) window.addEventListener(event, restart, { capture: true, passive: true });
    return () => {
      clearTimeout(timer);
      for (const event of ACTIVITY) window.removeEventListener(event, restart, { capture: true });
    };
  }, [isActive, isCartShown]);
}
