import type { Identified } from "./common";
import type { Alignment } from "./receipt";

export type LabelElementKey =
  "shopName" | "productName" | "barcodeText" | "barcodeImage" | "color" | "size" | "price" | "brand" | "customText";

/** The part of a label that an element stands in. */
export type LabelPlace = "top" | "middle" | "bottom";

/** One element of a label. Measures are canvas pixels, 8 to the millimetre. */
export interface LabelElement {
  visible: boolean;
  hAlign: Alignment;
  fontSizePx: number;
  fontWeight: "400" | "600" | "800";
  /** How far it is moved from where it would stand. */
  xOffsetPx: number;
  yOffsetPx: number;
  /** What the custom text says, or the shop name in place of the shop's own. */
  text?: string;
  /** Stands before the value. A price without one has "Rs. ". */
  prefix?: string;
  /** None: the top. */
  place?: LabelPlace;
  /** Neighbours of the same place and row share a line. */
  row?: number;
  /** White on a black pill, in a frame, or white on a black band. None: plain text. */
  style?: "chip" | "box" | "band";
  uppercase?: true;
  /** Between the letters, in hundredths of an em. */
  spacing?: number;
  /** How many lines the product name may take. */
  lines?: number;
  /** How much higher the barcode may be when nothing stands at the bottom. */
  grow?: number;
  /** A line below its row. */
  rule?: true;
  /** How it is aligned when nothing shares its row. */
  alone?: Alignment;
}

/** How a label looks. Measures are canvas pixels, 8 to the millimetre. */
export interface LabelTemplate extends Identified {
  name: string;
  canvasW: number;
  canvasH: number;
  marginTop: number;
  marginBottom: number;
  marginLeft: number;
  marginRight: number;
  /** The wanted one: a code that it can't hold is drawn in Code 128. */
  barcodeType: "code128" | "ean13" | "code39";
  barcodeHeightPx: number;
  /** Kept clear on each side of the barcode, beside the quiet zone of its own. */
  quietZonePx: number;
  /** The elements in their order. */
  layout: readonly LabelElementKey[];
  elements: Readonly<Record<LabelElementKey, LabelElement>>;
  /** In the older layout: colour, size and price stand at the foot of the label. */
  bottomRow: boolean;
  showBorder: boolean;
  borderRadiusPx: number;
  /** 2: elements have places and rows. None: the older layout, one element below the other. */
  engine?: 2;
  /** Milliseconds; only designs of the shop's own have it. */
  savedAt?: number;
}
