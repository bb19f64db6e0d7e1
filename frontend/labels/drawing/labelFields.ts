import { grouped } from "../../../shared/money/grouped";
import { money } from "../../../shared/money/money";
import { isLoose } from "../../../shared/money/quantities";
import type { LabelElement, LabelElementKey } from "../../../shared/records/label";

/** A product as its label names it. */
export interface LabelProduct {
  name: string;
  sku: string;
  barcode?: string;
  price: number;
  size: string;
  /** The colour's name. */
  color: string;
  /** The shop's name: labels are drawn with it. */
  brand: string;
  /** The product's own brand. */
  productBrand: string;
  unit?: string;
  loose?: boolean;
}

/** What a label can say of a product; empty where there is nothing to say. */
export interface LabelFieldValues {
  shop: string;
  name: string;
  code: string;
  brand: string;
  priceValue: number;
  price: string;
  size: string;
  color: string;
  /** What the price is for, such as "/ kg". */
  per: string;
}

/** What the catalogue keeps where a product has no size, colour or brand. */
const PLACEHOLDERS = ["", "default", "no color", "no colour", "none", "n/a", "na", "-", "null", "undefined"];

const clean = (text: string | undefined) => (text ?? "").replace(/\s+/g, " ").trim();

function named(text: string | undefined): string {
  const name = clean(text);
  return PLACEHOLDERS.includes(name.toLowerCase()) ? "" : name;
}

const priceText = (prefix: string, { priceValue, per }: Pick<LabelFieldValues, "priceValue" | "per">) =>
  priceValue > 0 ? `${prefix}${grouped(priceValue, 2)}${per && ` ${per}`}` : "";

export function labelFields(product: LabelProduct, shopName: string): LabelFieldValues {
  const priceValue = Number.isFinite(product.price) && product.price > 0 ? money(product.price) : 0;
  const unit = clean(product.unit).toLowerCase();
  const per = unit && isLoose(product) ? `/ ${unit}` : "";
  return {
    shop: clean(shopName),
    name: clean(product.name),
    code: product.barcode?.trim() || (product.sku ?? "").trim(),
    brand: named(product.productBrand),
    priceValue,
    price: priceText("Rs. ", { priceValue, per }),
    size: named(product.size),
    color: named(product.color),
    per,
  };
}

/** What an element prints; nothing for the barcode and its caption, which are drawn. */
export function textOf(key: LabelElementKey, element: LabelElement, fields: LabelFieldValues): string {
  const { prefix, text = "" } = element;
  const withPrefix = (value: string) => value && `${prefix ?? ""}${value}`;
  switch (key) {
    case "shopName":
      return text.trim() || fields.shop;
    case "productName":
      return fields.name;
    case "price":
      return priceText(prefix ?? "Rs. ", fields);
    case "size":
    case "color":
    case "brand":
      return withPrefix(fields[key]);
    case "customText":
      return text.trim();
    case "barcodeText":
    case "barcodeImage":
      return "";
  }
}
