import { type RefObject, useLayoutEffect, useMemo, useState } from "react";
import type { Column } from "./columns";

export interface FittingColumn<Row> extends Column<Row> {
  /** There is no room for it on the screen; on paper there is. */
  isLeftOut?: boolean;
}

/** The names of the records need so much before anything beside them. */
const NAME_WIDTH = "10rem";

/** Where a list is too narrow for all of its columns, the spare ones are left out, the last one first. */
export function useFittingColumns<Row>(
  frame: RefObject<HTMLElement | null>,
  columns: readonly Column<Row>[],
): readonly FittingColumn<Row>[] {
  const [leftOut, setLeftOut] = useState(0);
  const spare = useMemo(() => columns.filter((column) => column.spare), [columns]);

  useLayoutEffect(() => {
    const element = frame.current;
    if (!element || spare.length === 0) return;
    const look = () => {
      const room = element.clientWidth / Number.parseFloat(getComputedStyle(document.documentElement).fontSize);
      const missing = columns.reduce((sum, column) => sum + neededWidth(column), 0) - room;
      setLeftOut(room > 0 ? howManyLess(spare, missing) : 0);
    };
    look();
    const sizes = new ResizeObserver(look);
    sizes.observe(element);
    return () => sizes.disconnect();
  }, [frame, columns, spare]);

  return useMemo(() => {
    if (leftOut === 0) return columns;
    const without = new Set(spare.slice(-leftOut));
    return columns.map((column) => (without.has(column) ? { ...column, isLeftOut: true } : column));
  }, [columns, spare, leftOut]);
}

function howManyLess<Row>(spare: readonly Column<Row>[], missing: number): number {
  let room = 0;
  let count = 0;
  for (const column of spare.toReversed()) {
    if (room >= missing) break;
    room += leastWidth(column);
    count += 1;
  }
  return count;
}

/** What a column needs before the spare ones have their place, in rem. */
const neededWidth = <Row>(column: Column<Row>): number =>
  column.width ? leastWidth(column) : Number.parseFloat(column.least ?? NAME_WIDTH);

/** What a column needs, in rem. */
export function leastWidth<Row>({ width = "6rem", gives }: Column<Row>): number {
  return Number.parseFloat(width) / (gives ? 2 : 1);
}
