import type { LabelElement, LabelElementKey } from "../../../shared/records/label";
import { CANVAS_DPI } from "../designs/measures";

/** An element with the markup of what it prints. */
export interface LabelItem {
  key: LabelElementKey;
  element: LabelElement;
  content: string;
}

/** At least one. */
export type Run<Entry> = [Entry, ...Entry[]];

/** Between the items of a line. */
export const GAP_MM = 1.2;

/** What says nothing, or something wrong, once a part of it is missing. Other names are cut where the line ends. */
const UNCUT: readonly LabelElementKey[] = ["shopName", "price", "size", "color", "barcodeText"];
/** Beside the text, in millimetres. A band has the margins of the label for it. */
const FRAMES = { chip: 3.2, box: 3, band: 0 };
/** Before the price gets smaller, what stands beside it does, by this much. */
const GIVES_WAY = 0.7;
/** Still smaller letters can't be read. */
const LEAST = 0.5;

/** Gives the texts of a line smaller letters where they would run over each other or off the label. */
export function fittedLine(line: Run<LabelItem>, width: number): Run<LabelItem> {
  const [first, ...others] = line;
  const isPrice = ({ key }: LabelItem) => key === "price" && others.length > 0;
  const beside = widthOf(line.filter((item) => UNCUT.includes(item.key) && !isPrice(item)));
  const price = widthOf(line.filter(isPrice));
  const room = width - others.length * GAP_MM * CANVAS_DPI - sum(line.map(frameWidth));
  if (beside + price <= room) return line;

  const giving = Math.max(price > 0 ? GIVES_WAY : LEAST, Math.min(1, (room - price) / beside));
  const all = Math.max(LEAST, Math.min(1, room / (price + beside * giving)));
  const reduced = (item: LabelItem): LabelItem => {
    const { key, element } = item;
    const factor = isPrice(item) ? all : all * giving;
    return UNCUT.includes(key) ? { ...item, element: { ...element, fontSizePx: element.fontSizePx * factor } } : item;
  };
  return [reduced(first), ...others.map(reduced)];
}

const sum = (values: readonly number[]) => values.reduce((total, value) => total + value, 0);

const frameWidth = ({ element: { style } }: LabelItem) => (style ? FRAMES[style] * CANVAS_DPI : 0);

/** About as wide as bold type is. */
const widthOf = (items: readonly LabelItem[]) =>
  sum(
    items.map(({ content, element: { fontSizePx, uppercase, spacing = 0 } }) => {
      const text = content.replace(/&\w+;/g, "&");
      const letters = Array.from(uppercase ? text.toUpperCase() : text);
      return fontSizePx * sum(letters.map((letter) => letterWidth(letter) + spacing / 100));
    }),
  );

function letterWidth(letter: string): number {
  if (/[ .,/·]/.test(letter)) return 0.29;
  return /[A-Z]/.test(letter) ? 0.7 : 0.59;
}
