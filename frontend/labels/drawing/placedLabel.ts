/*
 * Draws a label whose elements sit at the top, in the middle or at the foot, and may share a row.
 * The visible elements are first turned into items with finished markup, and empty ones are
 * dropped. Neighbouring items of one row become blocks, whose letters are made smaller if they
 * don't fit, and neighbouring blocks of one place become groups. Styles are then built from the
 * outside in: group, block, side zone, item. The order matters, because whether an item stands
 * alone is known only after the empty ones are gone.
 */
import { escapeHtml } from "../../../shared/escapeHtml";
import type { LabelElement, LabelElementKey, LabelTemplate } from "../../../shared/records/label";
import { drawBarcode } from "../../core/barcodes/drawBarcode";
import { PLACE_ORDER } from "../designs/arrangement";
import { CANVAS_DPI, round1 } from "../designs/measures";
import { fittedLine, GAP_MM, type LabelItem, type Run } from "./fittedLine";
import { barcodeRoomMm, borderOf, innerWidth } from "./innerWidth";
import { barcodeInPixels } from "./labelBarcode";
import { type LabelFieldValues, type LabelProduct, labelFields, textOf } from "./labelFields";
import { box, CUT, FLEX_SIDES, LABEL, type Lengths, lengthsAt, ONE_LINE, type Styles, upToLines } from "./styles";

const SIDES = ["left", "center", "right"] as const;

/** In canvas pixels. */
const SPARE = 3;

const placeOf = (element: LabelElement) => element.place ?? "top";

/** The markup of a label whose elements have places and rows. */
export function buildAdvancedLabel(template: LabelTemplate, product: LabelProduct, scale: number): string {
  const lengths = lengthsAt(scale);
  const { ofCanvas } = lengths;
  const border = borderOf(template, scale);
  const width = innerWidth(template, scale);
  // The border counts twice, since the content box is positioned inside it: a height of 200 with a
  // border of 3 and margins of 10 leaves 174.
  const height = template.canvasH - 2 * border - template.marginTop - template.marginBottom;

  const items = printedItems(template, labelFields(product, product.brand), scale);
  // Elements without a row must not join each other, hence the test for undefined. Only neighbours
  // are joined: rows 1, 1, none, 2 give three blocks, and a row that is interrupted by another
  // item falls into two.
  const blocks = runs(
    items,
    ({ element }, { element: first }) =>
      element.row !== undefined && element.row === first.row && placeOf(element) === placeOf(first),
  ).map((line) => fittedLine(line, width));
  const groups = runs(blocks, ([{ element }], [{ element: first }]) => placeOf(element) === placeOf(first));
  const content = groups.map((group, groupIndex) => {
    const lines = group.map((block, index) => {
      // A band needs this to know whether it has to cover the top margin as well.
      const isFirst = groupIndex === 0 && index === 0;
      return box(blockStyles(block, { template, width, isFirst, lengths }), blockContent(block, lengths));
    });
    return box(groupStyles(group[0][0].element, lengths), lines.join(""));
  });

  return box(
    {
      ...LABEL,
      width: ofCanvas(template.canvasW),
      height: ofCanvas(template.canvasH),
      "font-family": "'Segoe UI',Arial,Helvetica,sans-serif",
      border: template.showBorder && `${ofCanvas(border)} solid #000`,
      "border-radius": template.showBorder && ofCanvas(template.borderRadiusPx),
    },
    box(
      {
        position: "absolute",
        top: ofCanvas(template.marginTop),
        left: ofCanvas(template.marginLeft),
        width: ofCanvas(width),
        height: ofCanvas(height),
        display: "flex",
        "flex-direction": "column",
      },
      content.join(""),
    ),
    "label-v2",
  );
}

/** What there is to print, in the order of the places; elements without anything to say take no room. */
function printedItems(template: LabelTemplate, fields: LabelFieldValues, scale: number): LabelItem[] {
  const { elements, layout, barcodeType, barcodeHeightPx } = template;
  const { code } = fields;
  const keys = layout.filter((key) => elements[key].visible);
  // A barcode may grow only into room that no foot needs. A visible barcode at the bottom counts
  // as a foot itself, so it keeps its plain height.
  const hasFoot = keys.some(
    (key) => elements[key].place === "bottom" && (key === "barcodeImage" || textOf(key, elements[key], fields) !== ""),
  );

  const contentOf = (key: LabelElementKey) => {
    // textOf gives nothing for the caption, so the code is taken directly from the fields.
    if (key === "barcodeText") return escapeHtml(code);
    if (key !== "barcodeImage") return escapeHtml(textOf(key, elements[key], fields));
    if (!code) return "";
    // A missing factor, or the 0 that soundTemplate puts in its place, counts as 1, so the barcode
    // never gets lower than its set height.
    const grow = hasFoot ? 1 : Math.max(1, elements[key].grow ?? 1);
    const height = round1((barcodeHeightPx / CANVAS_DPI) * grow);
    return barcodeInPixels(drawBarcode(code, barcodeType, barcodeRoomMm(template, scale), height), scale);
  };
  // The sort is stable: within a place the elements keep the order of the layout, which decides
  // who are neighbours in a row.
  return keys
    .map((key) => ({ key, element: elements[key], content: contentOf(key) }))
    .filter(({ content }) => content !== "")
    .sort((a, b) => PLACE_ORDER[placeOf(a.element)] - PLACE_ORDER[placeOf(b.element)]);
}

/** Neighbours that belong together. */
function runs<Entry>(entries: readonly Entry[], belongs: (entry: Entry, first: Entry) => boolean): Run<Entry>[] {
  // Each entry is compared with the first of the last run, not with its direct neighbour. A run is
  // created with its first entry, so it is never empty.
  const found: Run<Entry>[] = [];
  for (const entry of entries) {
    const last = found.at(-1);
    if (last && belongs(entry, last[0])) last.push(entry);
    else found.push([entry]);
  }
  return found;
}

/** The room that is left stands above and below the middle, and above the foot. */
function groupStyles(first: LabelElement, { ofCanvas }: Lengths): Styles {
  // Automatic margins share the spare height evenly. With 30 pixels left, a middle and a foot get
  // 10 above the middle, 10 below it and 10 above the foot; a middle without a foot gets 15 on
  // both sides.
  const column = { flex: "none", display: "flex", "flex-direction": "column", gap: ofCanvas(2) };
  if (first.place === "middle") return { ...column, padding: `${ofCanvas(4)} 0`, margin: "auto 0" };
  return { ...column, "margin-top": first.place === "bottom" && "auto" };
}

interface Surroundings {
  template: LabelTemplate;
  /** Between the margins, in canvas pixels. */
  width: number;
  /** Nothing stands above it. */
  isFirst: boolean;
  lengths: Lengths;
}

/**
 * The first item speaks for the whole block: its rule and its band style are the ones that count
 * here. The band comes last, so its width wins. With a width of 200 and side margins of 8 it is
 * 200 + 8 + 8 + 3 = 219 wide and starts 8 further left.
 */
function blockStyles(block: Run<LabelItem>, { template, width, isFirst, lengths }: Surroundings): Styles {
  const [{ element }] = block;
  const { marginLeft, marginRight, marginTop } = template;
  const { ofCanvas, ofMm } = lengths;
  const row = block.length > 1 ? rowStyles(block, lengths) : aloneStyles(element);
  return {
    ...row,
    ...(element.rule && { "padding-bottom": ofMm(0.6), "border-bottom": `${ofMm(0.3)} solid #000` }),
    // A band reaches the edges of the label.
    ...(element.style === "band" && {
      // The browser draws a thinner border than it is told to; what is too much is cut off.
      width: ofCanvas(width + marginLeft + marginRight + SPARE),
      "margin-left": ofCanvas(-marginLeft),
      "margin-top": isFirst && ofCanvas(-marginTop),
    }),
  };
}

/**
 * An element that belongs to a row but is left alone in it, because its partners print nothing,
 * may have an alignment of its own for that case.
 */
const aloneStyles = ({ alone, row, hAlign }: LabelElement): Styles => ({
  "text-align": (row !== undefined && alone) || hAlign,
});

/**
 * Several zones are spread over the whole width; a single one is moved to its side as a block.
 */
function rowStyles(block: Run<LabelItem>, { ofMm }: Lengths): Styles {
  const [side = "center", ...others] = usedSides(block);
  return {
    display: "flex",
    "align-items": "flex-end",
    "justify-content": others.length > 0 ? "space-between" : FLEX_SIDES[side],
    gap: ofMm(GAP_MM),
  };
}

/**
 * The result follows the order of SIDES, so zones stand from left to right whatever the order of
 * the layout.
 */
const usedSides = (block: Run<LabelItem>) =>
  SIDES.filter((side) => block.some(({ element }) => element.hAlign === side));

function blockContent(block: Run<LabelItem>, lengths: Lengths): string {
  if (block.length === 1) return itemHtml(block[0], true, lengths);
  const zones = usedSides(block).map((side) => {
    const items = block.filter(({ element }) => element.hAlign === side);
    // A long name gives way, the price never does.
    const flex = items.some(({ key }) => key === "price") ? "none" : "0 1 auto";
    // Without a minimum width of 0 a flex item stays as wide as its content, and a long name would
    // not be cut.
    const styles = { display: "flex", flex, "align-items": "center", gap: lengths.ofMm(GAP_MM), "min-width": 0 };
    return box(styles, items.map((item) => itemHtml(item, false, lengths)).join(""));
  });
  return zones.join("");
}

function itemHtml({ key, element, content }: LabelItem, isAlone: boolean, lengths: Lengths): string {
  if (key === "barcodeImage") {
    const side = FLEX_SIDES[element.hAlign];
    return box({ display: "flex", width: "100%", "justify-content": side }, box({ flex: "none" }, content), "bar");
  }
  const { ofCanvas } = lengths;
  const { xOffsetPx: x, yOffsetPx: y, spacing } = element;
  // The spacing is in hundredths of an em, as fittedLine measures it: 5 becomes 0.05em. Upper case
  // is left to the style because the content is already markup, where changed letters would break
  // entities such as &amp;.
  const look: Styles = {
    "font-size": ofCanvas(element.fontSizePx),
    "font-weight": element.fontWeight,
    "line-height": 1.05,
    "text-transform": element.uppercase && "uppercase",
    "letter-spacing": spacing ? `${(spacing / 100).toFixed(2)}em` : false,
    transform: (x !== 0 || y !== 0) && `translate(${ofCanvas(x)},${ofCanvas(y)})`,
  };
  const marks = `${key === "productName" ? "name" : "txt"}${element.style === "band" ? "" : " nowrap"}`;
  return box({ ...look, ...textStyles(key, element, isAlone, lengths) }, content, marks);
}

/**
 * The side paddings and borders are measured in fittedLine too and must change together with it: a
 * chip takes 2 * 1.6 = 3.2 mm, a box 2 * (0.5 + 1) = 3 mm.
 */
function textStyles(key: LabelElementKey, { style, lines = 1 }: LabelElement, isAlone: boolean, to: Lengths): Styles {
  const { ofMm } = to;
  // A price that is cut would be another price.
  const whole = key === "price" ? { "white-space": "nowrap" } : CUT;
  // Spread last into chip and box, so its line height of 1 replaces the 1.05 that itemHtml sets.
  const framed = { ...whole, "max-width": "100%", "vertical-align": "bottom", "line-height": 1 };
  if (style === "chip") {
    return {
      display: "inline-block",
      background: "#000",
      color: "#fff",
      "border-radius": ofMm(0.8),
      padding: `${ofMm(0.7)} ${ofMm(1.6)}`,
      ...framed,
    };
  }
  // The least width equals the height, so a short size such as "M" gets a square: 33 pixels each
  // way at a font size of 20. Longer texts widen it.
  if (style === "box") {
    return {
      display: "inline-flex",
      "align-items": "center",
      "justify-content": "safe center",
      "box-sizing": "border-box",
      border: `${ofMm(0.5)} solid #000`,
      "border-radius": ofMm(1.4),
      "min-width": "1.65em",
      height: "1.65em",
      padding: `0 ${ofMm(1)}`,
      ...framed,
    };
  }
  if (style === "band") {
    return {
      background: "#000",
      color: "#fff",
      "text-align": "center",
      padding: `${ofMm(1.2)} ${ofMm(2)}`,
      ...CUT,
    };
  }
  if (key === "price") return whole;
  // Several lines are for a name with a block of its own; beside other items it stays on one line.
  // A count of 0 or 1 also means one line.
  return key === "productName" && isAlone && lines > 1 ? upToLines(lines) : ONE_LINE;
}
