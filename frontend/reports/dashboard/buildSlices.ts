/**
 * Turns category values into SVG path outlines around a common centre. Each row gets its share of
 * the circle left over by the gaps, and the angle is carried from row to row.
 */
export const CENTRE = 80;
const OUTER = 62;
/**
 * Reaches 80 + 67 = 147, still inside the chart's view box, which ends at 150.
 */
const OUTER_HOVERED = 67;
const INNER = 40;
/** Radians between two slices. */
const GAP = 0.04;

export interface CategoryRow {
  name: string;
  value: number;
  fill: string;
}

export interface Slice {
  row: CategoryRow;
  outline: string;
}

const point = (radius: number, angle: number) =>
  `${(CENTRE + radius * Math.cos(angle)).toFixed(2)} ${(CENTRE + radius * Math.sin(angle)).toFixed(2)}`;

/** The slices of a ring, clockwise from the top; the hovered one is larger, and `progress` (0 to 1) opens them. */
export function buildSlices(
  rows: readonly CategoryRow[],
  total: number | undefined,
  hovered: string | null,
  progress: number,
): Slice[] {
  if (!total || total < 0) return [];
  const slices: Slice[] = [];
  let angle = -Math.PI / 2;
  for (const row of rows) {
    // With four rows, 50 of 200 gets a quarter of 2π - 0.16, about 1.53 radians.
    const full = (row.value / total) * (2 * Math.PI - GAP * rows.length);
    const drawn = full * progress;
    const start = angle + GAP / 2;
    const end = start + drawn;
    // Moves on by the full width, not the drawn one, so slices open in their final places.
    angle += full + GAP;
    if (drawn <= 0) continue;
    const outer = row.name === hovered ? OUTER_HOVERED : OUTER;
    // Beyond half a turn SVG needs the large-arc flag, or it would draw the shorter way round.
    const large = drawn > Math.PI ? 1 : 0;
    slices.push({
      row,
      outline: [
        `M${point(outer, start)}`,
        `A${outer} ${outer} 0 ${large} 1 ${point(outer, end)}`,
        `L${point(INNER, end)}`,
        `A${INNER} ${INNER} 0 ${large} 0 ${point(INNER, start)}Z`,
      ].join(""),
    });
  }
  return slices;
}
