import { type RefObject, useCallback, useEffect, useLayoutEffect, useState } from "react";
import { flushSync } from "react-dom";
import { useWorkTabActive } from "../behaviour/workTabActive";

/** Shorter lists are rendered whole. */
const LONG_LIST = 100;
/** The rendered part moves in steps of this many rows, with as many to spare on both sides. */
const STEP = 20;

interface VisibleRows {
  first: number;
  /** The row after the last one. */
  end: number;
  rowHeight: number;
  /** Scrolls until the row is among the rendered ones. */
  bringUp(row: number): void;
}

/** Which rows of a scrolling list need to be rendered, at first those by `start`. All rows of a long one are equally high. */
export function useVisibleRows(frame: RefObject<HTMLElement | null>, count: number, start = 0): VisibleRows {
  const [step, setStep] = useState(Math.floor(start / STEP));
  const [rowHeight, setRowHeight] = useState(48);
  const [shownRows, setShownRows] = useState(STEP);
  const isLong = count > LONG_LIST;
  const isPrinted = usePrinting(isLong);

  const look = useCallback(() => {
    const element = frame.current;
    if (!element) return;
    const height = element.querySelector("[data-row]")?.getBoundingClientRect().height || rowHeight;
    setRowHeight(height);
    setShownRows(Math.ceil(element.clientHeight / height));
    setStep(Math.floor(element.scrollTop / height / STEP));
  }, [frame, rowHeight]);

  useLayoutEffect(() => {
    const element = frame.current;
    if (!element || !isLong) return;
    look();
    const sizes = new ResizeObserver(look);
    sizes.observe(element);
    element.addEventListener("scroll", look, { passive: true });
    return () => {
      sizes.disconnect();
      element.removeEventListener("scroll", look);
    };
  }, [frame, look, isLong]);

  const bringUp = (row: number) => {
    if (frame.current) frame.current.scrollTop = row * rowHeight;
    look();
  };

  if (!isLong || isPrinted) return { first: 0, end: count, rowHeight, bringUp };
  const first = Math.max(0, Math.min(step, Math.floor(count / STEP)) - 1) * STEP;
  return { first, end: Math.min(count, first + shownRows + 3 * STEP), rowHeight, bringUp };
}

/** Whether the list is on its way to the paper, which shows it whole. */
function usePrinting(isLong: boolean): boolean {
  const isFollowed = useWorkTabActive() && isLong;
  const [isPrinted, setPrinted] = useState(false);
  useEffect(() => {
    if (!isFollowed) return;
    // The browser takes the page as it is when this returns.
    const start = () => flushSync(() => setPrinted(true));
    const end = () => setPrinted(false);
    window.addEventListener("beforeprint", start);
    window.addEventListener("afterprint", end);
    return () => {
      window.removeEventListener("beforeprint", start);
      window.removeEventListener("afterprint", end);
      end();
    };
  }, [isFollowed]);
  return isPrinted;
}
