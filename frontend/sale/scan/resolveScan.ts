import type { ScaleBarcodeConfig } from "../../../shared/records/settings";
import { type CatalogueItem, codeMeaning, isKnownCode } from "../../catalogue";

type Products = readonly CatalogueItem[];

export interface ScanRequest {
  qty: number;
  /** The code or the search text. */
  term: string;
}

/** What a scan asks for. */
export interface ScanResult {
  product: CatalogueItem;
  qty: number;
  /** Somebody has written the quantity before the code. What a scale has weighed lies packed on the counter. */
  isEntered: boolean;
  /** An expired pack may have been scanned. */
  isDateOpen: boolean;
}

/** "3 x 8961..." as three of a code. Without a number and a sign the whole text is the code, asked for once. */
export function splitMultiplier(raw: string): ScanRequest {
  const [, number, term] = /^\s*(\d+(?:\.\d+)?)\s*[*xX]\s*(.+)$/s.exec(raw) ?? [];
  const qty = Number(number);
  return term?.trim() && qty > 0 ? { qty, term: term.trim() } : { qty: 1, term: raw.trim() };
}

/** Like `splitMultiplier`, but a text that is itself a code stays whole: 2XL-1001-NVY is one shirt, not two of L. */
export function readRequest(products: Products, raw: string): ScanRequest {
  return isKnownCode(products, raw) ? { qty: 1, term: raw.trim() } : splitMultiplier(raw);
}

/** The item and quantity that were scanned or typed as a code; undefined when the text is a search. */
export function resolveScan(raw: string, products: Products, scale: ScaleBarcodeConfig): ScanResult | undefined {
  const { qty, term } = readRequest(products, raw);
  const meaning = codeMeaning(products, term, "sell", scale);
  if (!meaning) return undefined;
  const { batches, weighed, isDateOpen } = meaning;
  return { product: batches[0], qty: weighed ?? qty, isEntered: weighed === undefined && qty !== 1, isDateOpen };
}
