import type { LabelElement, LabelElementKey } from "../../../shared/records/label";

/** The look of an element as the designer resets it. */
type Look = Pick<LabelElement, "hAlign" | "fontSizePx" | "fontWeight">;

interface Known {
  name: string;
  /** The sizes that its text may have, in canvas pixels. */
  sizes: { min: number; max: number };
  look: Look;
}

const look = (hAlign: Look["hAlign"], fontSizePx: number, fontWeight: Look["fontWeight"]): Look => ({
  hAlign,
  fontSizePx,
  fontWeight,
});

/** What the designer knows of the elements of a label. */
export const LABEL_ELEMENTS: Readonly<Record<LabelElementKey, Known>> = {
  shopName: { name: "Shop Name", sizes: { min: 6, max: 90 }, look: look("center", 22, "800") },
  productName: { name: "Product Name", sizes: { min: 6, max: 90 }, look: look("center", 16, "600") },
  barcodeText: { name: "Barcode Text", sizes: { min: 6, max: 60 }, look: look("left", 14, "400") },
  barcodeImage: { name: "Barcode Image", sizes: { min: 6, max: 60 }, look: look("center", 14, "400") },
  color: { name: "Color", sizes: { min: 6, max: 60 }, look: look("right", 14, "400") },
  size: { name: "Size", sizes: { min: 6, max: 90 }, look: look("left", 14, "400") },
  price: { name: "Price", sizes: { min: 6, max: 120 }, look: look("right", 20, "800") },
  brand: { name: "Product Brand", sizes: { min: 6, max: 60 }, look: look("center", 14, "400") },
  customText: { name: "Custom Text", sizes: { min: 6, max: 90 }, look: look("center", 14, "400") },
};
