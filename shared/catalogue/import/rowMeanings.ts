import type { ColumnMapping } from "../../import/matchColumns";
import type { Piecewise } from "../../piecewise";
import type { Variant } from "../../records/product";
import type { RowMeaning, SavedProducts } from "./existingProducts";
import { fieldReader, type SheetRow } from "./productFields";

/**
 * What each row means of what the shop has. Where several mean the same variant, those without a sure barcode leave open
 * which of them is right. `at`: the moment of the import that is being planned; what the shop has of it already is known
 * without doubt.
 */
export function* rowMeanings(
  rows: readonly SheetRow[],
  { mapping, at }: { mapping: ColumnMapping; at?: string },
  stored: SavedProducts,
): Piecewise<RowMeaning[]> {
  const meanings: (RowMeaning & { isSure: boolean })[] = [];
  const meant = new Map<Variant, number>();
  const fieldsOf = fieldReader(mapping);
  for (const row of rows) {
    yield;
    const fields = fieldsOf(row);
    const meaning = stored.meaningOf(fields);
    meanings.push({ ...meaning, isSure: Boolean(fields.sku) && !meaning.hasTwin });
    if (meaning.saved) meant.set(meaning.saved, (meant.get(meaning.saved) ?? 0) + 1);
  }
  const isOfThisImport = ({ updatedAt, importBatch }: Variant) =>
    at !== undefined && (updatedAt === at || importBatch === at);
  return meanings.map(({ saved, isSure, doubt = isSure ? undefined : sharedDoubt(saved) }) => {
    const known = doubt?.variants.find(isOfThisImport);
    return doubt && !known ? { doubt } : { saved: known ?? saved };
  });

  function sharedDoubt(saved: Variant | undefined): RowMeaning["doubt"] {
    if (!saved || (meant.get(saved) ?? 0) < 2) return undefined;
    const name = stored.productOf(saved)?.name;
    return {
      issue: `Another row means the same "${name}" of the shop. Write the whole barcode of each`,
      variants: [saved],
    };
  }
}
