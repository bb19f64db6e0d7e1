import { Refusal } from "../../../shared/refusal";
import { atOnce, inPieces, type Piecewise } from "../../core/inPieces";
import { sharedRowsAsync } from "../../core/store/storeClient";
import { withSerializedDataWrite } from "../../core/store/withSerializedDataWrite";
import type { ColumnMapping } from "../../core/text/matchColumns";
import { grownOptionLists } from "./grownOptionLists";
import { type ImportedRows, newProducts, type StoredProducts } from "./newProducts";
import type { SheetRow } from "./productFields";
import { readRows } from "./readRows";
import { updatedProducts } from "./updatedProducts";

/** How a spreadsheet is taken over. */
export interface ProductImport {
  mapping: ColumnMapping;
  businessTypeId: string | null;
  /** Who answers for the stock that comes with it. */
  userName: string;
  /** What happens to variants that the shop has already: they stay, or take what the rows give. */
  existing?: "skip" | "update";
  /** One moment for all records, by which they can be found together later. */
  now?: Date;
}

/**
 * Takes the rows of a spreadsheet into the catalogue: all of them, or none and the sentence that names the row at fault.
 * The first row counts as row 2, after the names of the columns. Answers how many variants are new and how many were
 * changed.
 */
export async function importProducts(
  rows: readonly SheetRow[],
  options: ProductImport,
): Promise<{ added: number; updated: number }> {
  const [products, variants] = await Promise.all([sharedRowsAsync("pos_products"), sharedRowsAsync("pos_variants")]);
  const prepared = await inPieces(importedRecords(rows, { products, variants }, options));

  const { added, updated } = await withSerializedDataWrite(
    { products: "pos_products", variants: "pos_variants", categories: "pos_categories", brands: "pos_brands" },
    (stored) => {
      const current = {
        products: checkedList("pos_products", stored.products),
        variants: checkedList("pos_variants", stored.variants),
      };
      // Only what has changed since it was prepared is worth holding up everything else.
      const isPrepared = isSame(current.products, products) && isSame(current.variants, variants);
      const { fresh, changed } = isPrepared ? prepared : atOnce(importedRecords(rows, current, options));

      const written = [...fresh.products, ...changed.products];
      const patch = {
        changes: {
          pos_products: { upsert: written },
          pos_variants: { upsert: [...fresh.variants, ...changed.variants] },
          pos_stock_moves: { upsert: [...fresh.moves, ...changed.moves], front: true },
        },
        sets: grownOptionLists(
          written,
          { pos_categories: stored.categories, pos_brands: stored.brands },
          options.businessTypeId,
        ),
      };
      const counts = { added: fresh.variants.length, updated: changed.variants.length };
      return { ...counts, ...(counts.added + counts.updated > 0 ? patch : {}) };
    },
  );
  return { added, updated };
}

const NOTHING: ImportedRows = { products: [], variants: [], moves: [] };

function* importedRecords(
  rows: readonly SheetRow[],
  stored: StoredProducts,
  { mapping, businessTypeId, userName, existing = "skip", now = new Date() }: ProductImport,
): Piecewise<{ fresh: ImportedRows; changed: ImportedRows }> {
  const event = { userName, now, at: now.toISOString() };
  const read = yield* readRows(rows, { mapping, businessTypeId, ...stored });
  return {
    fresh: yield* newProducts(read, stored, event),
    changed: existing === "update" ? yield* updatedProducts(read, stored.products, event) : NOTHING,
  };
}

/** A stored list is the same object until it changes. */
const isSame = (one: readonly unknown[], other: readonly unknown[]) =>
  one === other || (one.length === 0 && other.length === 0);

/** A damaged list must not read as an empty one: the import would give its ids again. */
function checkedList<Row>(key: string, stored: readonly Row[] | undefined): readonly Row[] {
  if (stored !== undefined && !Array.isArray(stored)) {
    throw new Refusal(`Cannot read ${key}. No products were imported.`);
  }
  return stored ?? [];
}
