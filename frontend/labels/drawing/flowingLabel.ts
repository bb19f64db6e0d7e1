/*
 * Draws a label of the older layout as an HTML string. Each visible element becomes a line, either
 * the barcode or escaped text, and the lines are stacked in one or two columns inside the margins.
 * Measures stay in canvas pixels until they are written out, where `scale` turns them into pixels
 * of the drawing. Offsets are written as a transform, so they move a line without moving its
 * neighbours.
 */
import { escapeHtml } from "../../../shared/escapeHtml";
import type { LabelElementKey, LabelTemplate } from "../../../shared/records/label";
import { BOTTOM_ROW_KEYS } from "../designs/arrangement";
import { cssBarcodeHTML } from "./labelBarcode";
import { type LabelFieldValues, type LabelProduct, labelFields, textOf } from "./labelFields";
import { box, FLEX_SIDES, LABEL, lengthsAt, ONE_LINE } from "./styles";

/** The markup of a label in the older layout: one element below the other, some of them at the foot. */
export function buildFlowingLabel(template: LabelTemplate, product: LabelProduct, scale: number): string {
  const { ofCanvas } = lengthsAt(scale);
  const { elements, quietZonePx, marginTop, marginLeft } = template;
  const width = template.canvasW - marginLeft - template.marginRight;
  const height = template.canvasH - marginTop - template.marginBottom;
  const fields = labelFields(product, product.brand);
  const code = product.barcode || product.sku;

  const line = (key: LabelElementKey) => {
    const element = elements[key];
    const { xOffsetPx: x, yOffsetPx: y, hAlign } = element;
    const transform = (x !== 0 || y !== 0) && `translate(${ofCanvas(x)},${ofCanvas(y)})`;
    if (key === "barcodeImage") {
      // cssBarcodeHTML wants pixels of the drawing, so the scale is applied here: a width of 200
      // with quiet zones of 10 at scale 2 gives (200 - 20) * 2 = 360. Quiet zones wider than the
      // label give 0 and not a negative width.
      const widest = Math.max(0, width - 2 * quietZonePx) * scale;
      const image = cssBarcodeHTML(code, template.barcodeHeightPx * scale, widest, template.barcodeType, scale);
      const framed = box({ padding: `0 ${ofCanvas(quietZonePx)}` }, image);
      return box({ display: "flex", width: "100%", "justify-content": FLEX_SIDES[hAlign], transform }, framed);
    }
    const styles = {
      width: "100%",
      "text-align": hAlign,
      "font-size": ofCanvas(element.fontSizePx),
      "font-weight": element.fontWeight,
      "line-height": 1.1,
      "font-variant-numeric": key === "barcodeText" && "tabular-nums",
      transform,
      ...ONE_LINE,
    };
    // The content of a box is markup, so typed text has to be escaped before it goes in.
    return box(styles, escapeHtml(key === "barcodeText" ? code : flowingText(key, template, product, fields)));
  };

  const shown = template.layout.filter((key) => elements[key].visible);
  const isFoot = (key: LabelElementKey) => template.bottomRow && BOTTOM_ROW_KEYS.includes(key);
  const column = { display: "flex", "flex-direction": "column", gap: ofCanvas(1), width: "100%" };
  const foot = shown.filter(isFoot).map(line).join("");
  const main = shown
    .filter((key) => !isFoot(key))
    .map(line)
    .join("");
  // With a foot, an empty box that grows takes the spare height and pushes the foot down. Without
  // one, the main column fills the height itself.
  const lists = foot ? box(column, main) + box({ flex: 1 }) + box(column, foot) : box({ ...column, flex: 1 }, main);
  return box(
    {
      ...LABEL,
      width: ofCanvas(template.canvasW),
      height: ofCanvas(template.canvasH),
      "font-family": "Arial,Helvetica,sans-serif",
      border: template.showBorder && `${Math.max(1, scale).toFixed(2)}px solid #000`,
      "border-radius": template.showBorder && ofCanvas(template.borderRadiusPx),
    },
    box(
      {
        position: "absolute",
        top: ofCanvas(marginTop),
        left: ofCanvas(marginLeft),
        width: ofCanvas(width),
        height: ofCanvas(height),
        display: "flex",
        "flex-direction": "column",
      },
      lists,
    ),
  );
}

/**
 * Returns plain text, which the caller escapes. Size and colour get fixed words here in place of
 * the element's prefix, and an empty value stays empty, so that no bare "Size: " is printed.
 */
function flowingText(
  key: LabelElementKey,
  { elements }: LabelTemplate,
  product: LabelProduct,
  fields: LabelFieldValues,
): string {
  const element = elements[key];
  switch (key) {
    case "shopName":
      return element.text?.trim() || product.brand;
    case "productName":
      return product.name;
    case "color":
      return fields.color && `Color: ${fields.color}`;
    case "size":
      return fields.size && `Size: ${fields.size}`;
    case "price":
      return fields.price;
    default:
      return textOf(key, element, fields);
  }
}
