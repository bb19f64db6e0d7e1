/*
 * Scrolls an element by dragging its content. Pressing stores a starting point in a ref, moving
 * scrolls relative to it, and releasing or losing the pointer clears it. The caller spreads
 * panning on the scrolling element itself and can style it by isPanning.
 */
import { type PointerEvent, useRef, useState } from "react";

/** For something that scrolls: it follows the hand that holds it. */
export function usePanning() {
  // A ref, as moves need no render; null means that nothing is held.
  const start = useRef<{ x: number; y: number }>(null);
  const [isPanning, setPanning] = useState(false);

  const begin = (event: PointerEvent<HTMLElement>) => {
    const place = event.currentTarget;
    const { left, top } = place.getBoundingClientRect();
    // The scroll bars are dragged by themselves.
    const isBeside = event.clientX > left + place.clientWidth || event.clientY > top + place.clientHeight;
    if (event.button !== 0 || isBeside) return;
    // Moves keep arriving here even when the pointer leaves the element.
    place.setPointerCapture(event.pointerId);
    // With scrollLeft 100 and the pointer at 300, x is 400; a move to 250 then scrolls to 150, so
    // the content follows the hand.
    start.current = { x: place.scrollLeft + event.clientX, y: place.scrollTop + event.clientY };
    setPanning(true);
  };
  const follow = ({ currentTarget, clientX, clientY }: PointerEvent<HTMLElement>) => {
    if (start.current) currentTarget.scrollTo(start.current.x - clientX, start.current.y - clientY);
  };
  const end = () => {
    start.current = null;
    setPanning(false);
  };
  return {
    isPanning,
    panning: {
      onPointerDown: begin,
      onPointerMove: follow,
      onPointerUp: end,
      onPointerCancel: end,
      onLostPointerCapture: end,
    },
  };
}
