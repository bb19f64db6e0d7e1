import { grownOptionLists, type StoredNames } from "../catalogue/import/grownOptionLists";
import { type ImportedRows, newProducts, type StoredProducts } from "../catalogue/import/newProducts";
import type { SheetRow } from "../catalogue/import/productFields";
import { readRows } from "../catalogue/import/readRows";
import { updatedProducts } from "../catalogue/import/updatedProducts";
import type { ColumnMapping } from "../import/matchColumns";
import { atOnce, type Piecewise } from "../piecewise";
import { Refusal } from "../refusal";
import { shopEvent } from "./event";
import { afterSales, soldSince } from "./preparedChange";
import type { ListChanges, StagedChange } from "./writes";

/** A spreadsheet, and how it is taken over. */
export interface ProductImport {
  rows: readonly SheetRow[];
  mapping: ColumnMapping;
  /** The places of rows whose problems somebody has seen. Any other bad row stops the import. */
  leftOut?: ReadonlySet<number>;
  businessTypeId: string | null;
  /** Who answers for the stock that comes with it. */
  userName: string;
  /** The fields in which the file changes what the shop has already. Without any, it stays as it is. */
  replaces?: ReadonlySet<string>;
  /** Whether new goods come with nothing: what the file has of them can lie in another shop. */
  withoutStock?: boolean;
  /** Whether goods stay out that were deleted here. */
  withoutDeleted?: boolean;
  /** One moment for all records, by which they are found together: the same import is stored once. */
  now: Date;
}

interface ImportedRecords {
  fresh: ImportedRows;
  changed: ImportedRows;
}

/** What was worked out beforehand, and from which lists. It counts as long as nothing but sales has changed them. */
interface Prepared extends StoredProducts {
  records: ImportedRecords;
  staged?: StagedChange;
}

/**
 * Takes the rows of a spreadsheet into the catalogue: all of them, or none and the sentence that names the row at fault.
 * The first row counts as row 2, after the names of the columns. Answers how many variants are new and how many were
 * changed.
 */
export const importProductRows = shopEvent({
  asks: (_request: ProductImport & { prepared?: Prepared }) => ({
    products: "pos_products",
    variants: "pos_variants",
    categories: "pos_categories",
    brands: "pos_brands",
    codesFrom: "pos_label_codes_from",
  }),

  plan({ prepared, ...request }, stored) {
    const current = {
      products: checkedList("pos_products", stored.products),
      variants: checkedList("pos_variants", stored.variants),
    };
    const isPrepared = prepared && isSame(current.products, prepared.products);
    const sold = isPrepared ? soldSince(prepared.variants, current.variants) : undefined;
    const records = prepared && sold ? prepared.records : atOnce(importedRecords(request, { ...stored, ...current }));
    const { fresh, changed } = records;

    const at = request.now.toISOString();
    const before = new Map(current.variants.map((variant) => [variant.id, variant]));
    if (fresh.variants.length === 0 && changed.variants.every(({ id }) => before.get(id)?.updatedAt === at)) {
      const added = current.variants.filter(({ importBatch }) => importBatch === at).length;
      // What has taken the file's values doesn't differ from it any more.
      return {
        answer: { added, updated: current.variants.filter(({ updatedAt }) => updatedAt === at).length - added },
      };
    }

    return {
      ...afterSales(importedChanges(records), sold, prepared?.staged),
      sets: grownOptionLists([...fresh.products, ...changed.products], stored, request.businessTypeId),
      answer: { added: fresh.variants.length, updated: changed.variants.length },
    };
  },
});

const NOTHING: ImportedRows = { products: [], variants: [], moves: [] };

/** The records that an import brings to these lists. Fails with the sentence for the first row that is wrong. */
export function* importedRecords(
  { rows, mapping, leftOut, businessTypeId, userName, replaces, withoutStock, withoutDeleted, now }: ProductImport,
  stored: StoredProducts & StoredNames,
): Piecewise<ImportedRecords> {
  const event = { userName, now, at: now.toISOString() };
  const read = yield* readRows(rows, { mapping, leftOut, businessTypeId, at: event.at, ...stored });
  return {
    fresh: yield* newProducts(withoutDeleted ? read.filter(({ isDeleted }) => !isDeleted) : read, stored, {
      ...event,
      withoutStock,
    }),
    changed: replaces ? yield* updatedProducts(read, stored.products, replaces, event) : NOTHING,
  };
}

export const importedChanges = ({ fresh, changed }: ImportedRecords): ListChanges => ({
  pos_products: { upsert: [...fresh.products, ...changed.products] },
  pos_variants: { upsert: [...fresh.variants, ...changed.variants] },
  pos_stock_moves: { upsert: [...fresh.moves, ...changed.moves], front: true },
});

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
