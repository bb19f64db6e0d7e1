/*
 * Draws hourly sales as bars against the best hour, which fills the full height. The measured box
 * sets the size of the drawing in its own units, and all positions are worked out from that size
 * on each render. The progress of the entrance scales the bars alone, while the hour at hand from
 * `useChartMarks` marks its label and places the hover box. Both `bars` and the marks go by the
 * place in `data`.
 */
import { type RefObject, useLayoutEffect, useRef, useState } from "react";
import { rupees } from "../../core/text/rupees";
import { shortAmount } from "../amounts";
import { useChartMarks } from "./useChartMarks";
import { useEntrance } from "./useEntrance";

/** The drawing has at least this size, in its own units. */
const LEAST = { width: 560, height: 140 };
/**
 * Room around the bars: at the left for the scale, below for the hours. The hover box may reach
 * into the room at the top.
 */
const LEFT = 36;
const TOP = 8;
const RIGHT = 8;
const BELOW = 18;
/**
 * Parts of the highest amount at which a line is drawn. Without sales just the line at 0 stays,
 * since the others would all be labelled 0.
 */
const LINES = [0, 0.25, 0.5, 0.75, 1];
const BOX = { width: 90, height: 36, distance: 6 };

interface HourlyRow {
  time: string;
  sales: number;
}

/** The hours while nothing is known of them. */
const HOURS: readonly HourlyRow[] = [9, 10, 11, 12, 1, 2, 3, 4, 5, 6, 7, 8].map((hour, place) => ({
  time: `${hour} ${place < 3 ? "am" : "pm"}`,
  sales: 0,
}));

/** What was sold in each hour; the axes alone until that is known. */
export function BarChartSvg({ data: known }: { data?: readonly HourlyRow[] }) {
  const data = known ?? HOURS;
  const frame = useRef<HTMLDivElement>(null);
  const { width, height } = useDrawingSize(frame);
  const progress = useEntrance(800);
  const { current, markOf } = useChartMarks(data.length);

  const areaWidth = width - LEFT - RIGHT;
  const areaHeight = height - TOP - BELOW;
  const bottom = TOP + areaHeight;
  // The extra 0 keeps this from being minus infinity for an empty list, or negative.
  const highest = Math.max(...data.map(({ sales }) => sales), 0);
  // At a width of 560 the area is 516 wide, so each of 12 hours gets 43, and the first bar is
  // centred at 36 + 21.5 = 57.5. The bar itself takes half of its column.
  const column = areaWidth / data.length;
  // With no sales the height is 0 instead of a division by zero. An hour below zero gets a
  // negative height, and neither a bar nor a hover box is drawn for it.
  const bars = data.map((row, place) => ({
    ...row,
    centre: LEFT + column * (place + 0.5),
    height: highest > 0 ? (row.sales / highest) * areaHeight * progress : 0,
  }));
  const hovered = current === null ? undefined : bars[current];

  return (
    <div ref={frame} className="bar-chart">
      {/* biome-ignore lint/a11y/useSemanticElements: a group of drawn marks */}
      <svg
        viewBox={`0 0 ${width} ${height}`}
        preserveAspectRatio="none"
        role="group"
        aria-label="Sales by the hour"
        className="chart"
      >
        {LINES.filter((part) => part === 0 || highest > 0).map((part) => {
          const y = bottom - part * areaHeight;
          return (
            <g key={part} aria-hidden>
              <line x1={LEFT} x2={LEFT + areaWidth} y1={y} y2={y} className="chart-line" />
              <text x={LEFT - 6} y={y} dy="0.35em" className="chart-scale">
                {shortAmount(highest * part)}
              </text>
            </g>
          );
        })}
        {bars.map((bar, place) => (
          <g key={bar.time}>
            {bar.height > 0 && <path d={barOutline(bar, column / 2, bottom)} className="chart-bar" />}
            <text x={bar.centre} y={height - 4} className={place === current ? "chart-value" : undefined} aria-hidden>
              {bar.time}
            </text>
            <rect
              x={bar.centre - column / 4 - 4}
              y={TOP}
              width={column / 2 + 8}
              height={areaHeight}
              className="chart-target"
              aria-label={`${bar.time}: ${rupees(bar.sales)}`}
              {...markOf(place)}
            />
          </g>
        ))}
        {known && highest === 0 && (
          <text x={LEFT + areaWidth / 2} y={TOP + areaHeight / 2}>
            No sales between 9 in the morning and 9 in the evening yet
          </text>
        )}
        {hovered && hovered.height > 0 && (
          <HoverBox {...hovered} top={bottom - hovered.height} right={LEFT + areaWidth} />
        )}
      </svg>
    </div>
  );
}

/**
 * Centred over its bar but kept inside the drawing. Over a bar centred at 57.5 the box would begin
 * at 12.5 and is moved to 36, off the scale; over a bar of full height it would begin at -34 and
 * is moved to 0.
 */
function HoverBox({ time, sales, centre, top, right }: HourlyRow & { centre: number; top: number; right: number }) {
  const x = Math.max(LEFT, Math.min(centre - BOX.width / 2, right - BOX.width));
  const y = Math.max(0, top - BOX.height - BOX.distance);
  return (
    <g className="chart-box" aria-hidden>
      <rect x={x} y={y} width={BOX.width} height={BOX.height} rx={5} />
      <text x={x + BOX.width / 2} y={y + 14}>
        {time}
      </text>
      <text x={x + BOX.width / 2} y={y + 28} className="chart-value">
        {rupees(sales)}
      </text>
    </g>
  );
}

/**
 * Starts at the bottom left and goes clockwise, rounding the upper corners only. A bar less than 8
 * high gets a smaller radius, 3 for a height of 6, so that the curves don't reach below its foot.
 */
function barOutline({ centre, height }: { centre: number; height: number }, width: number, bottom: number): string {
  const radius = Math.min(4, height / 2);
  const [left, right, top] = [centre - width / 2, centre + width / 2, bottom - height];
  return [
    `M${left} ${bottom}V${top + radius}Q${left} ${top} ${left + radius} ${top}`,
    `H${right - radius}Q${right} ${top} ${right} ${top + radius}V${bottom}Z`,
  ].join("");
}

/** The drawing has the shape of its box, so that nothing in it is pulled out of shape. */
function useDrawingSize(frame: RefObject<HTMLDivElement | null>): { width: number; height: number } {
  // Used for the first render, before there is a box to measure.
  const [size, setSize] = useState({ ...LEAST, height: 180 });
  // A layout effect runs before the browser paints, so the first size isn't seen to jump.
  useLayoutEffect(() => {
    const box = frame.current;
    if (!box) return;
    const measure = () => {
      const { clientWidth, clientHeight } = box;
      // Nothing is measured on a hidden work tab.
      if (clientWidth === 0) return;
      // The smaller ratio brings one side to its least size and leaves the other at or above its
      // own. A box of 1120 by 210 pixels gives min(2, 1.5) = 1.5, and so a drawing of 747 by 140.
      const unit = Math.min(clientWidth / LEAST.width, clientHeight / LEAST.height);
      setSize({ width: Math.round(clientWidth / unit), height: Math.round(clientHeight / unit) });
    };
    measure();
    const sizes = new ResizeObserver(measure);
    sizes.observe(box);
    return () => sizes.disconnect();
  }, [frame]);
  return size;
}
