import type { LabelElement, LabelElementKey, LabelPlace, LabelTemplate } from "../../../shared/records/label";
import type { Alignment } from "../../../shared/records/receipt";
import { ELEMENT_KEYS, hiddenElement } from "./arrangement";
import { CANVAS_DPI, pt, round1 } from "./measures";

/** How an element of a ready-made design looks: only what differs from plain, centred, thin text at the top. */
export interface ElementLook {
  /** The text size in points; 7 when neither size is given. */
  pt?: number;
  /** The same in canvas pixels. */
  px?: number;
  weight?: LabelElement["fontWeight"];
  align?: Alignment;
  place?: LabelPlace;
  row?: number;
  style?: LabelElement["style"] | "plain";
  upper?: boolean;
  spacing?: number;
  lines?: number;
  grow?: number;
  rule?: boolean;
  alone?: Alignment;
  prefix?: string;
}

/** A ready-made design. Measures are millimetres, except the quiet zone. */
export interface LabelDesignSpec {
  id: string;
  name: string;
  wMm: number;
  hMm: number;
  margin: readonly [top: number, bottom: number, left: number, right: number];
  barHeightMm: number;
  barcodeType?: LabelTemplate["barcodeType"];
  /** In canvas pixels. */
  quiet?: number;
  /** The radius of its corners; even 0 draws a border. */
  border?: number;
  /** In the order in which they stand. */
  elements: { readonly [Key in LabelElementKey]?: ElementLook };
}

const USUAL_QUIET_ZONE = 4;
const USUAL_TEXT = pt(7);

const pixels = (mm: number) => Math.round(mm * CANVAS_DPI);

export function template(spec: LabelDesignSpec): LabelTemplate {
  const listed = Object.keys(spec.elements) as LabelElementKey[];
  const [marginTop, marginBottom, marginLeft, marginRight] = spec.margin;
  return {
    id: spec.id,
    name: spec.name,
    canvasW: spec.wMm * CANVAS_DPI,
    canvasH: spec.hMm * CANVAS_DPI,
    marginTop: pixels(marginTop),
    marginBottom: pixels(marginBottom),
    marginLeft: pixels(marginLeft),
    marginRight: pixels(marginRight),
    barcodeType: spec.barcodeType ?? "code128",
    barcodeHeightPx: pixels(spec.barHeightMm),
    quietZonePx: spec.quiet ?? USUAL_QUIET_ZONE,
    layout: [...listed, ...ELEMENT_KEYS.filter((key) => !listed.includes(key))],
    elements: Object.fromEntries(ELEMENT_KEYS.map((key) => [key, element(spec.elements[key])])) as Record<
      LabelElementKey,
      LabelElement
    >,
    bottomRow: false,
    showBorder: spec.border !== undefined,
    borderRadiusPx: pixels(spec.border ?? 0),
    engine: 2,
  };
}

function element(look: ElementLook | undefined): LabelElement {
  if (!look) return { ...hiddenElement, fontSizePx: USUAL_TEXT, place: "top" };
  return {
    visible: true,
    hAlign: look.align ?? "center",
    fontSizePx: look.px ?? (look.pt === undefined ? USUAL_TEXT : pt(look.pt)),
    fontWeight: look.weight ?? "400",
    xOffsetPx: 0,
    yOffsetPx: 0,
    place: look.place ?? "top",
    ...(look.row !== undefined && { row: look.row }),
    ...(look.style && look.style !== "plain" && { style: look.style }),
    ...(look.upper && { uppercase: true }),
    ...(look.spacing && { spacing: look.spacing }),
    ...(look.lines && { lines: look.lines }),
    ...(look.grow && { grow: look.grow }),
    ...(look.rule && { rule: true }),
    ...(look.alone && { alone: look.alone }),
    ...(look.prefix !== undefined && { prefix: look.prefix }),
  };
}

/** Text sizes in points, and the height of the barcode in millimetres. */
interface RetailSizes {
  shop: number;
  name: number;
  price: number;
  chip: number;
  bar: number;
}

/** The same arrangement in any size: shop, product and barcode, and below them size, colour and price in a row. */
export function retail(
  id: string,
  name: string,
  wMm: number,
  hMm: number,
  pad: number,
  sizes: RetailSizes,
): LabelTemplate {
  const { shop, chip } = sizes;
  return template({
    id,
    name,
    wMm,
    hMm,
    margin: [pad, pad, pad + 0.6, pad + 0.6],
    barHeightMm: sizes.bar,
    elements: {
      shopName: { pt: shop, weight: "800", upper: true, spacing: 16, rule: true },
      productName: { pt: sizes.name, weight: "600", lines: 2 },
      barcodeImage: { pt: 14, place: "middle", grow: 1.3 },
      barcodeText: { pt: round1(shop * 0.85), place: "middle", spacing: 5 },
      size: { pt: chip, weight: "800", style: "chip", align: "left", place: "bottom", row: 1 },
      color: { pt: round1(chip * 0.88), weight: "600", align: "left", place: "bottom", row: 1 },
      price: { pt: sizes.price, weight: "800", align: "right", place: "bottom", row: 1 },
    },
  });
}
