import type { ScaleBarcodeConfig } from "../../../shared/records/settings";
import { normalizeSearch } from "../../../shared/searchText";
import { type CatalogueItem, codeMeaning, isKnownCode, type ScaleLabel } from "../../catalogue";
import { isBarcode, plainNumber, SHORTEST_BARCODE } from "../../kit";
import { cannotSell } from "../cart/cannotSell";
import { searchTexts } from "./searchItems";

type Products = readonly CatalogueItem[];

export interface ScanRequest {
  qty: number;
  /** The code or the search text. */
  term: string;
}

/** What a scan asks for. */
export interface ScanResult {
  product: CatalogueItem;
  /** What somebody has written before the code, else one. */
  qty: number;
  /** What a weighing scale has printed on the packet that lies on the counter. */
  label?: ScaleLabel;
  /** An expired pack may have been scanned. */
  isDateOpen: boolean;
  /**
   * The phones in stock that have this barcode on their boxes, and a piece that came without a number: the code names their
   * model, and somebody has to say which one is sold.
   */
  choices?: Products;
}

/** A number and a sign, in the digits of any keyboard. Before a code, the star may have been pressed twice. */
const MULTIPLIER = /^\s*([\d٠-٩۰-۹][\d٠-٩۰-۹.,،٬٫۔]*)\s*[*xX]\s*(?:\*+(?=[\d٠-٩۰-۹]))?/;
/** Digits and signs, and a sign at the end: also "3*3*", "1/2*", and "3/", whose key lies beside the star. */
const MEANT_AS_QUANTITY = /^(?=.*[\d٠-٩۰-۹])[\d٠-٩۰-۹.,،٬٫۔*xX/+\s-]*[*xX/+-]\s*$/;

/** "3 x 8961..." as three of a code. Without a number and a sign the whole text is the code, asked for once. */
export function splitMultiplier(raw: string): ScanRequest {
  const [typed = "", number = ""] = MULTIPLIER.exec(raw) ?? [];
  const qty = Number(plainNumber(number));
  const term = raw.slice(typed.length).trim();
  return term && qty > 0 ? { qty, term } : { qty: 1, term: raw.trim() };
}

/**
 * A text that is nothing but a quantity, which still waits for its code: "6*". So does one that can't be read: without it,
 * the next code would be sold once, and nobody told. With a code that was refused it has gone.
 */
export const waitingQuantity = (text: string): string => (MEANT_AS_QUANTITY.test(text) ? text : "");

/** A code and what was typed before it as its quantity, though it is none: "3/8961...". */
export function splitUnread(
  raw: string,
  isCode: (text: string) => boolean,
): { typed: string; code: string } | undefined {
  for (let end = raw.length - 1; end > 0; end -= 1) {
    const [typed, code] = [raw.slice(0, end), raw.slice(end)];
    if (waitingQuantity(typed) && isCode(code)) return { typed: typed.trim(), code };
  }
  return undefined;
}

/** The barcodes that make up a text, in their order: not every scanner sends an Enter after each. None for other texts. */
export function barcodesIn(text: string, isCode: (text: string) => boolean): string[] {
  if (!isBarcode(text)) return [];
  if (isCode(text)) return [text];
  for (let end = SHORTEST_BARCODE; end <= text.length - SHORTEST_BARCODE; end += 1) {
    const first = text.slice(0, end);
    const others = isCode(first) ? barcodesIn(text.slice(end), isCode) : [];
    if (others.length > 0) return [first, ...others];
  }
  return [];
}

/**
 * What a typed text with a number asks for. Like `splitMultiplier`, but a text that is itself a code stays whole, as does a
 * size that goods are called by: 2XL-1001-NVY is one shirt, not two of L, and 4x4 a board, not four of a 4.
 */
export function readRequest(products: Products, raw: string): ScanRequest {
  return isKnownCode(products, raw) || isSizeOfGoods(products, raw)
    ? { qty: 1, term: raw.trim() }
    : splitMultiplier(raw);
}

const SIZE = /^\d+(?:\.\d+)?(?:x\d+(?:\.\d+)?)+/;

/** Whether a text begins with numbers and an x between them that stand so in the name of goods. */
function isSizeOfGoods(products: Products, raw: string): boolean {
  const [size] = SIZE.exec(normalizeSearch(raw)) ?? [];
  const { term } = splitMultiplier(raw);
  if (!size || isBarcode(term)) return false;
  // The last number may not be complete yet, unless it is a code by now.
  const end = isKnownCode(products, term) ? "(?![\\d.]*\\d)" : "";
  const inName = new RegExp(`(?<![\\d.])${size.replaceAll(".", "\\.")}${end}`);
  const textAt = searchTexts(products);
  return products.some(({ deletedAt }, place) => {
    const { name } = textAt(place);
    return !deletedAt && name.includes(size) && inName.test(name);
  });
}

/** The item and quantity that were scanned or typed as a code; undefined when the text is a search. */
export function resolveScan(raw: string, products: Products, scale: ScaleBarcodeConfig): ScanResult | undefined {
  const { qty, term } = readRequest(products, raw);
  const meaning = codeMeaning(products, term, "sell", scale);
  if (!meaning) return undefined;
  const { batches, isScaleLabel, weighed, rupees, isDateOpen } = meaning;
  const [product] = batches;
  const canSell = (item: CatalogueItem) => item.stock > 0 && !cannotSell(item);
  const units = meaning.units?.filter(canSell) ?? [];
  return {
    product,
    qty,
    ...(isScaleLabel && { label: { weighed, rupees } }),
    isDateOpen,
    ...(units.length > 0 && { choices: [...units, ...batches.filter((piece) => !piece.serial && canSell(piece))] }),
  };
}
