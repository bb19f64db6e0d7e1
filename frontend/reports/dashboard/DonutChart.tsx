/*
 * Draws each category's share of the total as a ring with a text in its middle. The mark under the
 * mouse or focus gives a place in the data, and that row's name goes to the slice builder, which
 * enlarges it. The entrance progress redraws the outlines until the ring is fully open.
 */
import { rupees } from "../../core/text/rupees";
import { shortAmount } from "../amounts";
import { buildSlices, type CategoryRow, CENTRE } from "./buildSlices";
import { useChartMarks } from "./useChartMarks";
import { useEntrance } from "./useEntrance";

/**
 * A name of 18 characters stays whole; a longer one keeps its first 17 and gets three dots.
 */
const LONGEST_NAME = 18;

/**
 * A value of 25 in a total of 200 gives "12.5%"; an unknown or zero total gives "0.0%" instead of
 * dividing by zero.
 */
export const shareText = (value: number, total = 0): string => `${(total > 0 ? (100 * value) / total : 0).toFixed(1)}%`;

/** The categories as parts of a ring; nothing until their total is known. */
export function DonutChart({ data, total }: { data: readonly CategoryRow[]; total?: number }) {
  const progress = useEntrance(900, 100);
  const { current, markOf } = useChartMarks(data.length);
  // Stays undefined too when the data has shrunk below the place last looked at.
  const hovered = current === null ? undefined : data[current];
  const slices = buildSlices(data, total, hovered?.name ?? null, progress);
  return (
    // biome-ignore lint/a11y/useSemanticElements: a group of drawn marks
    <svg viewBox="10 10 140 140" role="group" aria-label="Sales by Category" className="chart donut-chart">
      {total === 0 && <circle cx={CENTRE} cy={CENTRE} r={51} className="chart-track" />}
      {slices.map(({ row, outline }) => {
        // Rows without a drawn part have no slice, so the place must come from the data, which
        // `current` indexes. The search works because a slice carries the very row object.
        const place = data.indexOf(row);
        const text = `${row.name}: ${rupees(row.value)} (${shareText(row.value, total)})`;
        return (
          <path
            key={row.name}
            d={outline}
            fill={row.fill}
            opacity={hovered && hovered !== row ? 0.45 : 1}
            aria-label={text}
            {...markOf(place)}
          >
            <title>{text}</title>
          </path>
        );
      })}
      {hovered ? (
        <text x={CENTRE} y={CENTRE} aria-hidden>
          <tspan x={CENTRE} dy="-1em" className="chart-name">
            {hovered.name.length > LONGEST_NAME ? `${hovered.name.slice(0, LONGEST_NAME - 1)}...` : hovered.name}
          </tspan>
          <tspan x={CENTRE} dy="1.3em" className="chart-value">
            {shareText(hovered.value, total)}
          </tspan>
          <tspan x={CENTRE} dy="1.25em">
            {`Rs.${shortAmount(hovered.value)}`}
          </tspan>
        </text>
      ) : (
        <text x={CENTRE} y={CENTRE} dy="0.35em" aria-hidden>
          {total !== undefined && (total > 0 ? "Hover slice" : "No sales yet")}
        </text>
      )}
    </svg>
  );
}
