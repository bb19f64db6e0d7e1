import { correctedBarcode } from "../../../../shared/catalogue/barcodes";
import { serialOf } from "../../../../shared/catalogue/oneUnit";
import { productBarcodeGenerator, UsedCodes } from "../../../../shared/catalogue/productCodes";
import type { Variant } from "../../../../shared/records/product";
import { readJson } from "../../../core/settings";
import type { TypedAttributes, VariantRow } from "../formTypes";

type Coded = Pick<Variant, "sku" | "barcode">;

/** The code by which people know a variant. */
const codeOf = (variant: Coded | undefined): string => variant?.barcode || variant?.sku || "";

/** Whether a phone is known by its own number, as one is that a purchase has brought. */
const isKnownByNumber = (variant: Variant | undefined): boolean =>
  serialOf(variant) !== "" && codeOf(variant) === serialOf(variant);

/** Makes codes that no variant and no row has, all on the number that the product's codes are built on. */
function codeMaker(rows: readonly VariantRow[], ofProduct: readonly Coded[], catalogue: readonly Coded[]) {
  const typed = rows.map((row) => row.barcode.trim());
  const used = new UsedCodes(
    [...catalogue.flatMap(({ sku, barcode }) => [sku, barcode]), ...rows.map((row) => row.sku.trim()), ...typed],
    readJson("pos_label_codes_from", 0),
  );
  return productBarcodeGenerator(used, [...ofProduct.map(codeOf), ...typed]);
}

/**
 * The rows with the codes that are stored for them: a missing one is made, and a code left as it was keeps its sku.
 * `opened` are the variants as they were when the form opened; `valuesOf` answers the attributes to store.
 */
export function withFinalCodes(
  rows: readonly VariantRow[],
  opened: readonly Variant[],
  catalogue: readonly Coded[],
  valuesOf: (row: VariantRow) => TypedAttributes,
): VariantRow[] {
  const makeCode = codeMaker(rows, opened, catalogue);
  return rows.map((row) => {
    const attrs = valuesOf(row);
    const saved = opened.find(({ id }) => id === row.id);
    const typed = row.barcode.trim();
    // The wrong number would go on meaning this phone, and be refused when its own one arrives.
    const number = isKnownByNumber(saved) && typed === codeOf(saved) ? serialOf({ attributes: attrs }) : "";
    return { ...row, attrs, ...correctedBarcode(saved, number || typed || makeCode(attrs)) };
  });
}

/** Codes for the new rows that have none, by row key. Saved variants without one get theirs when they are saved. */
export function missingCodes(
  rows: readonly VariantRow[],
  ofProduct: readonly Coded[],
  catalogue: readonly Coded[],
): Map<string, string> {
  const makeCode = codeMaker(rows, ofProduct, catalogue);
  const without = rows.filter((row) => row.id === undefined && !row.barcode.trim());
  return new Map(without.map((row) => [row.key, makeCode(row.attrs)]));
}

export interface BarcodeChange {
  variantId: number;
  before: string;
  after: string;
}

/**
 * The saved variants whose code on the form isn't the one that they were opened with. A phone whose number was put right
 * has the right one on its box already.
 */
export function barcodeChanges(rows: readonly VariantRow[], opened: readonly Variant[]): BarcodeChange[] {
  return rows.flatMap((row) => {
    if (row.id === undefined) return [];
    const saved = opened.find(({ id }) => id === row.id);
    const before = codeOf(saved);
    const after = row.barcode.trim();
    const isNumber = isKnownByNumber(saved) && after === serialOf({ attributes: row.attrs });
    return before === after || isNumber ? [] : [{ variantId: row.id, before, after }];
  });
}
