import type { CatalogueItem } from "../../../shared/catalogue/catalogueItem";
import { ean13CheckDigit } from "../../../shared/catalogue/ean13CheckDigit";
import { roundQty } from "../../../shared/money/quantities";
import type { ScaleBarcodeConfig } from "../../../shared/records/settings";
import { findByCode } from "./codeIndex";

/** What a scan asks for. */
export interface ScanResult {
  product: CatalogueItem;
  qty: number;
}

/** A weighing scale's label: two digits of prefix, five of the item's code, five of grams or rupees, a check digit. */
export function readScaleBarcode(
  code: string,
  products: readonly CatalogueItem[],
  scale: ScaleBarcodeConfig,
): ScanResult | undefined {
  if (!scale.enabled || !/^\d{13}$/.test(code) || !code.startsWith(scale.prefix)) return undefined;
  if (Number(code[12]) !== ean13CheckDigit(code.slice(0, 12))) return undefined;

  const itemCode = code.slice(2, 7);
  const product = findByCode(products, itemCode) ?? findByCode(products, String(Number(itemCode)));
  if (!product) return undefined;
  const value = Number(code.slice(7, 12));
  const qty = roundQty(scale.value === "weight" ? value / 1000 : value / (product.price - product.discount));
  return Number.isFinite(qty) && qty > 0 ? { product, qty } : undefined;
}
