/*
 * Counts how many variants hold each code and returns those codes of added variants that more than
 * one holds. Added variants are counted first; stored ones join the same map only if their list
 * isn't being emptied.
 */
import { barcodeKey } from "../../../../shared/catalogue/barcodes";
import type { StoredRecord } from "../../../../shared/records/common";
import { ENTITY_KEYS } from "../entities";
import type { StoredShop } from "../storedShop";
import type { ShopInWork } from "./shopInWork";

/** Codes of imported variants under which the scanner finds another one too. */
export function clashingCodes(lists: ShopInWork, shop: StoredShop): string[] {
  const key = ENTITY_KEYS.variant;
  const holders = new Map<string, number>();
  const count = ({ sku, barcode }: StoredRecord) => {
    // The set counts a variant once even where its SKU and barcode give the same key, so no
    // variant clashes with itself.
    const codes = new Set([sku, barcode].map(barcodeKey).filter(Boolean));
    for (const code of codes) holders.set(code, (holders.get(code) ?? 0) + 1);
    return codes;
  };
  const imported = new Set([...lists.added(key)].flatMap((variant) => [...count(variant)]));
  if (imported.size === 0) return [];
  if (!lists.isEmptied(key)) for (const variant of shop.variantCodes()) count(variant);
  return [...imported].filter((code) => (holders.get(code) ?? 0) > 1);
}
