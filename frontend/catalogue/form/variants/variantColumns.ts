import { type CSSProperties, type RefObject, useLayoutEffect, useRef, useState } from "react";
import type { AttributeField } from "../../../../shared/catalogue/businessTypes";

/** How wide a column has to be, in rem. Texts and choices take what is left. */
const ATTRIBUTE_WIDTHS: Record<AttributeField["kind"], number> = { text: 8, select: 8, number: 5.75, date: 8.5 };
/** Barcode, cost, price, discount, stock, low stock and the bin. */
const FIGURE_WIDTHS = [9.5, 5.5, 6.25, 5.25, 5.5, 4.25, 2.25];

const GROWS: readonly string[] = ["text", "select"];

export interface VariantColumns {
  area: RefObject<HTMLDivElement | null>;
  /** There is no room for all columns side by side: each variant has two lines, and its fields have labels. */
  isStacked: boolean;
  style: CSSProperties;
}

/** How the fields of a variant are laid out, so that none of them ever lies beyond the edge of the screen. */
export function useVariantColumns(fields: readonly AttributeField[]): VariantColumns {
  const area = useRef<HTMLDivElement>(null);
  const [room, setRoom] = useState(Number.POSITIVE_INFINITY);
  useLayoutEffect(() => {
    const element = area.current;
    if (!element) return;
    const measure = () => {
      const rem = Number.parseFloat(getComputedStyle(document.documentElement).fontSize);
      if (element.clientWidth > 0) setRoom(element.clientWidth / rem);
    };
    measure();
    // Also when the text gets another size.
    const sizes = new ResizeObserver(measure);
    sizes.observe(element);
    return () => sizes.disconnect();
  }, []);

  const attributes = fields.map(({ kind }) => ({ width: ATTRIBUTE_WIDTHS[kind], grows: GROWS.includes(kind) }));
  const needed = [...attributes.map(({ width }) => width), ...FIGURE_WIDTHS].reduce((sum, width) => sum + width, 0);
  const columns = [
    ...attributes.map(({ width, grows }) => (grows ? `minmax(${width}rem, 1fr)` : `${width}rem`)),
    ...FIGURE_WIDTHS.map((width) => `${width}rem`),
  ];
  const style = { "--columns": columns.join(" "), "--most": Math.max(fields.length, FIGURE_WIDTHS.length) };
  return { area, isStacked: needed > room, style: style as CSSProperties };
}
