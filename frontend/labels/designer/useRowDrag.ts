import { type PointerEvent, useLayoutEffect, useRef, useState } from "react";

const SLIDE = { duration: 120, easing: "ease-out" };

/**
 * Puts the rows of a list into another order by their grips. The rows are the children of `list`, in the order of `keys`;
 * `onDrop` gets the new place among the other rows.
 */
export function useRowDrag<Key>(keys: readonly Key[], onDrop: (key: Key, place: number) => void) {
  const list = useRef<HTMLDivElement>(null);
  const [drag, setDrag] = useState<{ key: Key; place: number }>();
  const frame = useRef(0);
  const order = drag ? keys.filter((key) => key !== drag.key).toSpliced(drag.place, 0, drag.key) : keys;

  const rows = () => [...(list.current?.children ?? [])] as HTMLElement[];
  /** The first of the others whose middle lies below the pointer gives way. */
  const placeAt = (key: Key, y: number): number => {
    const top = list.current?.getBoundingClientRect().top ?? 0;
    const middles = rows()
      .filter((_row, index) => keys[index] !== key)
      .map((row) => top + row.offsetTop + row.offsetHeight / 2);
    const below = middles.findIndex((middle) => middle > y);
    return below < 0 ? middles.length : below;
  };
  const end = () => {
    cancelAnimationFrame(frame.current);
    setDrag(undefined);
  };

  const tops = useRef(new Map<Key, number>());
  useLayoutEffect(() => {
    for (const [index, row] of rows().entries()) {
      const key = keys[index] as Key;
      const moved = (tops.current.get(key) ?? row.offsetTop) - row.offsetTop;
      tops.current.set(key, row.offsetTop);
      if (drag && moved !== 0) row.animate([{ translate: `0 ${moved}px` }, { translate: "0" }], SLIDE);
    }
  });

  return {
    list,
    dragged: drag?.key,
    /** Where the row stands now. The rows stay as they are in the page, or the pointer would lose its grip. */
    placeOf: (key: Key) => order.indexOf(key),
    gripOf: (key: Key) => ({
      onPointerDown(event: PointerEvent<HTMLElement>) {
        if (event.button !== 0) return;
        event.currentTarget.setPointerCapture(event.pointerId);
        setDrag({ key, place: keys.indexOf(key) });
      },
      onPointerMove({ clientY }: PointerEvent) {
        if (!drag) return;
        cancelAnimationFrame(frame.current);
        frame.current = requestAnimationFrame(() => setDrag({ key, place: placeAt(key, clientY) }));
      },
      onPointerUp({ clientY }: PointerEvent) {
        if (!drag) return;
        onDrop(key, placeAt(key, clientY));
        end();
      },
      onPointerCancel: end,
    }),
  };
}
