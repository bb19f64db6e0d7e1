import type { ColumnMapping } from "../../import/matchColumns";
import type { Piecewise } from "../../piecewise";
import type { Variant } from "../../records/product";
import type { GoodsMeaning, KnownGoods } from "./knownGoods";
import { fieldReader, type SheetRow } from "./productFields";

/**
 * What each row means of what the shop has. Where several mean the same variant, those without a sure barcode leave open
 * which of them is right. `at`: the moment of the import that is being planned; what the shop has of it already is known
 * without doubt.
 */
export function* rowMeanings(
  rows: readonly SheetRow[],
  { mapping, at }: { mapping: ColumnMapping; at?: string },
  stored: KnownGoods,
): Piecewise<GoodsMeaning[]> {
  const meanings: (GoodsMeaning & { isSure: boolean })[] = [];
  const meant = new Map<Variant, number>();
  /** Those with a row that is about them and nothing else. */
  const own = new Set<Variant>();
  const fieldsOf = fieldReader(mapping);
  for (const row of rows) {
    yield;
    const fields = fieldsOf(row);
    const meaning = stored.meaningOf(fields);
    meanings.push({ ...meaning, isSure: Boolean(fields.sku) && !meaning.hasTwin });
    const { saved, isOtherName, isOtherBatch } = meaning;
    if (!saved || isOtherName) continue;
    meant.set(saved, (meant.get(saved) ?? 0) + 1);
    if (!isOtherBatch) own.add(saved);
  }
  const isOfThisImport = ({ updatedAt, importBatch }: Variant) =>
    at !== undefined && (updatedAt === at || importBatch === at);
  return meanings.map(({ isSure, ...meaning }) => {
    const { doubt = isSure ? takenDoubt(meaning) : sharedDoubt(meaning) } = meaning;
    const known = doubt?.variants.find(isOfThisImport);
    if (known) return { saved: known };
    return doubt ? { doubt } : meaning;
  });

  function sharedDoubt({ saved, isUnsized }: GoodsMeaning): GoodsMeaning["doubt"] {
    if (!saved || (meant.get(saved) ?? 0) < 2) return undefined;
    const name = stored.present.productOf(saved)?.name;
    return {
      issue: `Another row means the same "${name}" of the shop. ${isUnsized ? "Give it its size in Products first" : "Write the whole barcode of each"}`,
      variants: [saved],
    };
  }

  /** Another article, or another batch, is no news of one that has its own row. */
  function takenDoubt({ saved, isOtherName, isOtherBatch }: GoodsMeaning): GoodsMeaning["doubt"] {
    if (!saved || !(isOtherName || isOtherBatch) || !own.has(saved)) return undefined;
    const name = stored.present.productOf(saved)?.name;
    return { issue: `The shop has this barcode on "${name}", which another row means`, variants: [] };
  }
}
