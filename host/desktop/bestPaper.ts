import type { PageSize } from "../../shared/bridge/printMethods";

/** Some drivers name a roll's papers by the roll's width, others by what the head prints of it. */
const ROLL_MARGINS = 10;

export const isSameSize = (one: PageSize, other: PageSize): boolean =>
  Math.abs(one.width - other.width) < 1 && Math.abs(one.height - other.height) < 1;

/** The driver's paper that wastes least around a page. Where none is long enough, the longest of its width. */
export function bestPaper<Known extends PageSize>(papers: readonly Known[], page: PageSize): Known | undefined {
  const wideEnough = papers.filter(({ width }) => width >= page.width - ROLL_MARGINS);
  const narrowest = Math.min(...wideEnough.map(({ width }) => width));
  const lengths = wideEnough
    .filter(({ width }) => width <= narrowest + ROLL_MARGINS)
    .sort((a, b) => a.height - b.height);
  return lengths.find(({ height }) => height >= page.height - 1) ?? lengths.at(-1);
}
