import { memo } from "react";
import type { LabelTemplate } from "../../../shared/records/label";
import type { LabelProduct } from "../drawing/labelFields";
import { LabelPreview } from "./LabelPreview";

/** Stands on the labels of a shop that has no products yet. */
const PREVIEW_PRODUCT: LabelProduct = {
  name: "Men's Polo T-Shirt",
  brand: "ABC Garments",
  sku: "LRG-1001-BLK",
  price: 1999,
  color: "Black",
  size: "L",
  productBrand: "Nike",
};

interface Props {
  tmpl: LabelTemplate;
  /** In pixels of the screen. */
  targetW?: number;
  product?: LabelProduct;
}

/** A small picture of a label. */
export const TemplateThumbnail = memo(function TemplateThumbnail({
  tmpl,
  targetW = 72,
  product = PREVIEW_PRODUCT,
}: Props) {
  const scale = targetW / tmpl.canvasW;
  return (
    <div className="overflow-hidden" style={{ width: targetW, height: Math.round(tmpl.canvasH * scale) }}>
      <div style={{ scale: String(scale), transformOrigin: "0 0" }}>
        <LabelPreview tmpl={tmpl} zoom={100} product={product} />
      </div>
    </div>
  );
});
