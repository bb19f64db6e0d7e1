import { type RefObject, useEffect, useEffectEvent } from "react";

/** While `isOpen`, closes what hangs from an element as soon as something else is pressed. */
export function usePressBeside(anchor: RefObject<Element | null>, isOpen: boolean, close: () => void): void {
  const press = useEffectEvent((event: MouseEvent) => {
    if (!anchor.current?.contains(event.target as Node)) close();
  });
  useEffect(() => {
    if (!isOpen) return;
    document.addEventListener("mousedown", press);
    return () => document.removeEventListener("mousedown", press);
  }, [isOpen]);
}
