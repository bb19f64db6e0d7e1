import { roundQty } from "../../../shared/money/quantities";
import type { ScaleBarcodeConfig } from "../../../shared/records/settings";
import type { CatalogueItem } from "../../catalogue";
import { ean13CheckDigit } from "../../labels";
import { findByCode } from "./codeIndex";

type Products = readonly CatalogueItem[];

/** What a scan asks for. */
export interface ScanResult {
  product: CatalogueItem;
  qty: number;
}

export interface ScanRequest {
  qty: number;
  /** The code or the search text. */
  term: string;
}

/** "3 x 8961..." as three of a code. Without a number and a sign the whole text is the code, asked for once. */
export function splitMultiplier(raw: string): ScanRequest {
  const [, number, term] = /^\s*(\d+(?:\.\d+)?)\s*[*xX]\s*(.+)$/s.exec(raw) ?? [];
  const qty = Number(number);
  return term?.trim() && qty > 0 ? { qty, term: term.trim() } : { qty: 1, term: raw.trim() };
}

/** Like `splitMultiplier`, but a text that is itself a code stays whole: 2XL-1001-NVY is one shirt, not two of L. */
export function readRequest(products: Products, raw: string): ScanRequest {
  return findByCode(products, raw) ? { qty: 1, term: raw.trim() } : splitMultiplier(raw);
}

/** The item and quantity that were scanned or typed as a code; undefined when the text is a search. */
export function resolveScan(raw: string, products: Products, scale: ScaleBarcodeConfig): ScanResult | undefined {
  const { qty, term } = readRequest(products, raw);
  const product = findByCode(products, term);
  return product ? { product, qty } : readScaleBarcode(term, products, scale);
}

/** A weighing scale's label: two digits of prefix, five of the item's code, five of grams or rupees, a check digit. */
export function readScaleBarcode(code: string, products: Products, scale: ScaleBarcodeConfig): ScanResult | undefined {
  if (!scale.enabled || !/^\d{13}$/.test(code) || !code.startsWith(scale.prefix)) return undefined;
  if (Number(code[12]) !== ean13CheckDigit(code.slice(0, 12))) return undefined;

  const itemCode = code.slice(2, 7);
  const product = findByCode(products, itemCode) ?? findByCode(products, String(Number(itemCode)));
  if (!product) return undefined;
  const value = Number(code.slice(7, 12));
  const qty = roundQty(scale.value === "weight" ? value / 1000 : value / (product.price - product.discount));
  return Number.isFinite(qty) && qty > 0 ? { product, qty } : undefined;
}
