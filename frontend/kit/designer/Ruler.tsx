/*
 * Draws a ruler as one SVG: the millimetres become a list of ticks, the ticks become two paths,
 * thin and strong, and every tenth tick gets its number. Ticks grow from the edge that touches the
 * design towards the outside.
 */
import { memo } from "react";
import { classes } from "../classes";

/** The thickness of a ruler, in pixels. */
export const RULER_PX = 28;

const GROUND = "var(--ruler-start), var(--ruler-end)";
const TICKS = { tenth: 15, fifth: 10, other: 5 };
/** Behind its tick, in pixels. */
const NUMBER_ROOM = 12;

interface Props {
  lengthPx: number;
  /** What the length stands for. */
  totalMm: number;
  horizontal?: boolean;
}

/** A ruler along the edge of a design, with a tick for every millimetre. */
export const Ruler = memo(function Ruler({ lengthPx, totalMm, horizontal = false }: Props) {
  // The 1 keeps a total of zero from dividing by zero.
  const pixelsPerMm = lengthPx / Math.max(1, totalMm);
  // One more than the whole millimetres, for the tick at zero: 400 pixels for 50 mm give 8 pixels
  // each and 51 ticks, with 10 mm at 80. The number 50 is left out, as 400 + 12 would run past the
  // end.
  const ticks = Array.from({ length: Math.floor(Math.max(0, totalMm)) + 1 }, (_, mm) => ({
    mm,
    at: Math.round(mm * pixelsPerMm),
    size: mm % 10 === 0 ? TICKS.tenth : mm % 5 === 0 ? TICKS.fifth : TICKS.other,
  }));
  // Major ticks are the multiples of five, tens included. On a horizontal ruler the one at 80
  // becomes "M80 28v-15": from the bottom edge, 15 pixels up.
  const path = (major: boolean) =>
    ticks
      .filter(({ mm }) => (mm % 5 === 0) === major)
      .map(({ at, size }) => (horizontal ? `M${at} ${RULER_PX}v${-size}` : `M${RULER_PX} ${at}h${-size}`))
      .join("");
  const [width, height] = horizontal ? [lengthPx, RULER_PX] : [RULER_PX, lengthPx];

  return (
    <svg
      aria-hidden
      width={width}
      height={height}
      className={classes("block flex-none border-border", horizontal ? "border-b" : "border-r")}
      style={{ backgroundImage: `linear-gradient(${horizontal ? "to bottom" : "to right"}, ${GROUND})` }}
    >
      <path d={path(false)} strokeWidth={0.8} className="stroke-muted" />
      <path d={path(true)} strokeWidth={1.4} className="stroke-accent" />
      <g fontSize={9} fontWeight={700} fill="var(--ruler-ink)">
        {ticks
          .filter(({ mm, at }) => mm > 0 && mm % 10 === 0 && at + NUMBER_ROOM <= lengthPx)
          .map(({ mm, at }) =>
            horizontal ? (
              <text key={mm} x={at + 3} y={RULER_PX - 12}>
                {mm}
              </text>
            ) : (
              <text key={mm} x={RULER_PX - 7} y={at + 10} textAnchor="end">
                {mm}
              </text>
            ),
          )}
      </g>
    </svg>
  );
});
