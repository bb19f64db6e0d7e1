import type { Variant } from "../records/product";
import { barcodeKey } from "./barcodes";

type Attributes = Readonly<Record<string, string | undefined>>;
type Coded = Pick<Variant, "sku" | "barcode" | "deletedAt">;

/** The number of a shop's first own code. */
export const FIRST_BASE = 1001;

const SIZE_CODES: ReadonlyMap<string, string> = new Map([
  ["s", "SML"],
  ["small", "SML"],
  ["m", "MED"],
  ["medium", "MED"],
  ["l", "LRG"],
  ["large", "LRG"],
  ["xs", "XSM"],
  ["extra small", "XSM"],
  ["xl", "XLG"],
  ["extra large", "XLG"],
  ["xxl", "2XL"],
  ["xxxl", "3XL"],
]);

const COLOR_CODES: ReadonlyMap<string, string> = new Map([
  ["black", "BLK"],
  ["white", "WHT"],
  ["red", "RED"],
  ["blue", "BLU"],
  ["green", "GRN"],
  ["yellow", "YLW"],
  ["orange", "ORG"],
  ["pink", "PNK"],
  ["purple", "PUR"],
  ["brown", "BRN"],
  ["grey", "GRY"],
  ["gray", "GRY"],
  ["navy", "NVY"],
  ["navy blue", "NVY"],
  ["beige", "BEI"],
  ["maroon", "MRN"],
  ["cream", "CRM"],
  ["golden", "GLD"],
  ["gold", "GLD"],
  ["silver", "SLV"],
]);

const NO_SIZE: readonly string[] = ["", "no size", "free size"];
const NO_COLOR: readonly string[] = ["", "no color"];

/** The number that all codes of one product share: 1001 in MED-1001-BLK-2. */
function baseOf(code: string | null | undefined): string | undefined {
  const text = code?.trim() ?? "";
  const match = /^[a-z0-9]+-(\d{4,})(?:-[a-z0-9]+)*$/i.exec(text) ?? /^(\d{4,})(?:-[a-z0-9]+)*$/i.exec(text);
  return match?.[1];
}

/** A number of eight digits or more is that of a maker's barcode, and begins no series. */
const LONGEST_BASE = 7;

export const isMakersCode = (code: string): boolean => code.length > LONGEST_BASE && /^\d+$/.test(code);

/** The highest number that the shop's own codes are built on, and that has no more digits; 0 without any. */
export function highestBase(codes: Iterable<string | null | undefined>, digits = LONGEST_BASE): number {
  let highest = 0;
  for (const code of codes) {
    const base = baseOf(code);
    if (base && base.length <= digits) highest = Math.max(highest, Number(base));
  }
  return highest;
}

/**
 * Codes that can't be given again. It knows which numbers they are built on, so that thousands of products get theirs
 * without a walk over all codes for each.
 */
export class UsedCodes extends Set<string> {
  readonly #bases = new Set<string>();
  #next: number;

  /** `from`: after a restore, lower numbers may stand on labels that the shop knows nothing of any more. */
  constructor(codes: Iterable<string | null | undefined> = [], from = 0) {
    super();
    this.#next = Math.max(FIRST_BASE, Number(from) || 0);
    for (const code of codes) if (code) this.add(code);
  }

  override add(code: string): this {
    const base = baseOf(code);
    if (base) this.#bases.add(base);
    return super.add(code);
  }

  /** The lowest number from the first one upward that no code is built on. */
  nextBase(): string {
    while (this.#bases.has(String(this.#next))) this.#next += 1;
    return String(this.#next);
  }
}

const normalized = (value: string | undefined) => (value ?? "").trim().toLowerCase().replace(/\s+/g, " ");

/** A size or colour as three characters of a code. */
function reference(value: string, table: ReadonlyMap<string, string>): string {
  if (/^\d+$/.test(value)) return value.padStart(3, "0");
  const letters = value.toUpperCase().replace(/[^A-Z0-9]/g, "");
  return table.get(value) ?? (letters.slice(0, 3) || "OTH");
}

/** A new code for a variant, and notes it as used: MED-1001-BLK, the next one of the same kind MED-1001-BLK-2. */
export function generateProductBarcode(
  attributes: Attributes = {},
  used: UsedCodes = new UsedCodes(),
  productBase: string = used.nextBase(),
): string {
  const size = normalized(attributes.size);
  const color = normalized(attributes.color);
  const plain = [
    ...(NO_SIZE.includes(size) ? [] : [reference(size, SIZE_CODES)]),
    productBase,
    ...(NO_COLOR.includes(color) ? [] : [reference(color, COLOR_CODES)]),
  ].join("-");
  let code = plain;
  for (let suffix = 2; used.has(code); suffix++) code = `${plain}-${suffix}`;
  used.add(code);
  return code;
}

/** Makes the codes of one product, all on the number that its codes are already built on, else on the next free one. */
export function productBarcodeGenerator(
  used: UsedCodes,
  productCodes: readonly (string | null | undefined)[] = [],
): (attributes: Attributes) => string {
  const base = productCodes.map(baseOf).find(Boolean) ?? used.nextBase();
  return (attributes) => generateProductBarcode(attributes, used, base);
}

/** The codes of all variants that were not removed, as they are compared: trimmed, in small letters. */
export function codesOf(variants: readonly (Coded | null | undefined)[]): Set<string> {
  const live = variants.filter((variant) => variant && !variant.deletedAt);
  const codes = live.flatMap((variant) => [variant?.sku, variant?.barcode]);
  return new Set(
    codes
      .map((code) =>
        String(code ?? "")
          .trim()
          .toLowerCase(),
      )
      .filter(Boolean),
  );
}

export const lacksBarcode = ({ sku, barcode }: Variant): boolean => Boolean(sku) && !barcode;

/**
 * Gives variants that have a code but no barcode their code as barcode, unless another one is found by it already.
 * Nothing to give answers the very same list.
 */
export function backfillBarcodes(variants: readonly Variant[]): {
  variants: readonly Variant[];
  changed: readonly Variant[];
} {
  if (!variants.some(lacksBarcode)) return { variants, changed: [] };
  const holders = new Map<string, number>();
  for (const { sku, barcode, deletedAt } of variants) {
    if (deletedAt) continue;
    for (const key of new Set([barcodeKey(sku), barcodeKey(barcode)])) holders.set(key, (holders.get(key) ?? 0) + 1);
  }
  const changed: Variant[] = [];
  const filled = variants.map((variant) => {
    const isShared = !variant.deletedAt && (holders.get(barcodeKey(variant.sku)) ?? 0) > 1;
    if (!lacksBarcode(variant) || isShared) return variant;
    const mended = { ...variant, barcode: variant.sku };
    changed.push(mended);
    return mended;
  });
  return { variants: changed.length > 0 ? filled : variants, changed };
}
