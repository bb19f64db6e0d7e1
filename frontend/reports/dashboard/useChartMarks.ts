import { type KeyboardEvent, useState } from "react";

const STEPS: Partial<Record<string, number>> = { ArrowRight: 1, ArrowDown: 1, ArrowLeft: -1, ArrowUp: -1 };

/**
 * Which mark of a chart is looked at, with the mouse or with the arrow keys: the chart is one stop of the Tab key.
 * `markOf` gives the properties of the mark at a place.
 */
export function useChartMarks(count: number) {
  const [current, setCurrent] = useState<number | null>(null);
  const [stop, setStop] = useState(0);

  const pressKey = (event: KeyboardEvent<SVGElement>) => {
    const step = STEPS[event.key];
    if (!step) return;
    event.preventDefault();
    const marks = event.currentTarget.closest("svg")?.querySelectorAll<SVGElement>("[data-mark]");
    marks?.[(stop + step + count) % count]?.focus();
  };

  const markOf = (place: number) => ({
    "data-mark": place,
    role: "img",
    tabIndex: place === Math.min(stop, count - 1) ? 0 : -1,
    onMouseEnter: () => setCurrent(place),
    onMouseLeave: () => setCurrent(null),
    onFocus: () => {
      setStop(place);
      setCurrent(place);
    },
    onBlur: () => setCurrent(null),
    onKeyDown: pressKey,
  });
  return { current, markOf };
}
