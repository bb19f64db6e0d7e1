import { type ReactNode, useLayoutEffect, useRef, useState } from "react";

/** The usual height of a row: a list of such rows is laid out once. */
const UNMEASURED = 52;
const MAX_HEIGHT = 400;
/** How many rows are made above and below those in view. */
const SPARE = 3;

interface Props<Item> {
  items: readonly Item[];
  /** The place of the highlighted item, which is kept in view; -1 for none. */
  highlighted: number;
  children(item: Item, place: number): ReactNode;
}

/** A scrolling list of rows as high as they turn out to be. Only those near the visible part are made. */
export function VirtualSuggestionList<Item>({ items, highlighted, children }: Props<Item>) {
  const frame = useRef<HTMLDivElement>(null);
  const [scrolled, setScrolled] = useState(0);
  const [measured, setMeasured] = useState({ items, heights: [] as number[] });
  const heights = measured.items === items ? measured.heights : [];

  const tops = [0];
  for (let place = 0; place < items.length; place += 1) {
    tops.push((tops[place] as number) + (heights[place] ?? UNMEASURED));
  }
  const isAbove = (place: number) => (tops[place + 1] as number) < scrolled;
  const isBelow = (place: number) => (tops[place] as number) >= scrolled + MAX_HEIGHT;
  let first = 0;
  while (first < items.length && isAbove(first)) first += 1;
  let end = first;
  while (end < items.length && !isBelow(end)) end += 1;
  first = Math.max(0, first - SPARE);
  end = Math.min(items.length, end + SPARE);

  useLayoutEffect(() => {
    const next = [...heights];
    for (const row of frame.current?.querySelectorAll<HTMLElement>("[data-place]") ?? []) {
      const place = Number(row.dataset.place);
      const height = row.offsetHeight;
      if (height > 0 && height !== (heights[place] ?? UNMEASURED)) next[place] = height;
    }
    if (next.some((height, place) => height !== heights[place])) setMeasured({ items, heights: next });
  });

  // biome-ignore lint/correctness/useExhaustiveDependencies: another list begins at its top
  useLayoutEffect(() => {
    frame.current?.scrollTo(0, 0);
    setScrolled(0);
  }, [items]);

  const top = tops[highlighted];
  const bottom = tops[highlighted + 1];
  useLayoutEffect(() => {
    const list = frame.current;
    if (!list || top === undefined || bottom === undefined || highlighted < 0) return;
    if (top < list.scrollTop) list.scrollTop = top;
    else if (bottom > list.scrollTop + list.clientHeight) list.scrollTop = bottom - list.clientHeight;
  }, [highlighted, top, bottom]);

  return (
    <div
      ref={frame}
      className="overflow-y-auto overscroll-contain"
      style={{ maxHeight: `min(${MAX_HEIGHT}px, 100vh - 32px)` }}
      onScroll={(event) => setScrolled(event.currentTarget.scrollTop)}
    >
      <div className="relative" style={{ height: tops.at(-1) }}>
        {Array.from({ length: end - first }, (_, offset) => first + offset).map((place) => (
          <div key={place} data-place={place} className="absolute inset-x-0" style={{ top: tops[place] }}>
            {children(items[place] as Item, place)}
          </div>
        ))}
      </div>
    </div>
  );
}
