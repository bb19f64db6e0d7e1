import type { ColumnMapping } from "../../import/matchColumns";
import type { Piecewise } from "../../piecewise";
import type { Variant } from "../../records/product";
import { getBusinessType } from "../businessTypes";
import { OF_BATCH, word } from "../itemFields";
import { variantToFill } from "../newPack";
import { isMade } from "./fits";
import type { GoodsMeaning, KnownGoods } from "./knownGoods";
import { fieldReader, type SheetRow } from "./productFields";

/**
 * What each row means of what the shop has. Where several mean the same variant, those without a sure barcode leave open
 * which of them is right. `at`: the moment of the import that is being planned; what the shop has of it already is known
 * without doubt. `titles`: the places of rows that may only head others.
 */
export function* rowMeanings(
  rows: readonly SheetRow[],
  context: { mapping: ColumnMapping; businessTypeId: string | null; at?: string; titles: ReadonlySet<number> },
  stored: KnownGoods,
): Piecewise<GoodsMeaning[]> {
  const { mapping, businessTypeId, at, titles } = context;
  const read: ReadMeaning[] = [];
  /** Of each variant, the best claim that rows have on it, and how many have that. */
  const claims = new Map<Variant, { best: number; count: number }>();
  const fieldsOf = fieldReader(mapping);
  // Where batches have no numbers, their dates tell them apart.
  const batchField = getBusinessType(businessTypeId).variantAttributes.find(({ key }) => OF_BATCH.includes(key));
  const found: { sku?: string; meaning: GoodsMeaning }[] = [];
  /** The batches that rows mean by a code or a number of their own. */
  const named = new Set<Variant>();
  for (const [place, row] of rows.entries()) {
    yield;
    const fields = fieldsOf(row);
    const { sharing, ...known } = stored.meaningOf(fields);
    const { saved, isOtherName, isOtherBatch } = known;
    const canBeOther = sharing !== undefined && !(saved && saysBatch(row, saved));
    found.push({ sku: fields.sku, meaning: canBeOther ? { ...known, sharing } : known });
    const hasOwn = !canBeOther && (Boolean(fields.sku) || !isOtherBatch);
    if (saved && hasOwn && !isOtherName && !titles.has(place)) named.add(saved);
  }
  for (const [place, { sku, meaning: possible }] of found.entries()) {
    yield;
    const meaning = amongBatches(possible, named);
    const isSure = Boolean(sku) && !meaning.hasTwin && !meaning.isAnyBatch;
    const claim = claimOf(meaning, isSure ? sku : "");
    read.push({ meaning, isSure, claim });
    const { saved, isOtherName } = meaning;
    if (!saved || isOtherName || titles.has(place)) continue;
    const { best, count } = claims.get(saved) ?? { best: claim, count: 0 };
    if (claim >= best) claims.set(saved, { best: claim, count: claim > best ? 1 : count + 1 });
  }
  const isOfThisImport = ({ updatedAt, importBatch }: Variant) =>
    at !== undefined && (updatedAt === at || importBatch === at);
  return read.map((row) => {
    const { doubt = doubtOf(row) } = row.meaning;
    const known = doubt?.variants.find(isOfThisImport);
    if (known) return { saved: known };
    return doubt ? { doubt } : row.meaning;
  });

  function doubtOf({ meaning: { saved, unsaid, isAnyBatch }, isSure, claim }: ReadMeaning): GoodsMeaning["doubt"] {
    const { best, count } = (saved && claims.get(saved)) ?? { best: 0, count: 0 };
    if (!saved || (claim >= best && (isSure || count < 2))) return undefined;
    const name = stored.present.productOf(saved)?.name;
    if (isSure) return { issue: `The shop has this barcode on "${name}", which another row means`, variants: [] };
    const missing = (isAnyBatch && batchField?.label.toLowerCase()) || "whole barcode";
    const wayOn = unsaid ? `Give it its ${unsaid} in Products first` : `Write the ${missing} of each`;
    return { issue: `Another row means the same "${name}" of the shop. ${wayOn}`, variants: [saved] };
  }
}

/** Whether a row says in the shop's own words which batch it means: "Exp 02/2027" is among the details of its stock list. */
function saysBatch(row: SheetRow, { attributes }: Variant): boolean {
  const words = OF_BATCH.flatMap((key) => (attributes?.[key] ? word(key, attributes[key]) : []));
  return words.length > 0 && Object.values(row).some((cell) => words.every((each) => cell?.includes(each)));
}

/**
 * Which batch a row means by the barcode on the packs of all. In a list that has other rows for others of them, as the shop's
 * own, it is the one that has the code here. Any other list says what the goods cost from now on: that is for the batch that
 * expires last, for the first one can be sold out long since.
 */
function amongBatches({ sharing, ...meaning }: GoodsMeaning, named: ReadonlySet<Variant>): GoodsMeaning {
  const { saved } = meaning;
  if (!saved || !sharing || sharing.some((batch) => named.has(batch))) return meaning;
  const last = variantToFill([saved, ...sharing]);
  return last === saved ? meaning : { ...meaning, saved: last, isOtherBatch: true };
}

interface ReadMeaning {
  meaning: GoodsMeaning;
  /** Whether its barcode leaves no doubt. */
  isSure: boolean;
  claim: number;
}

/**
 * How surely a row is about the variant that it means. Another article, or another batch, is no news of one that has its own
 * row, and a barcode can have come from a deleted batch: its own code is surer.
 */
function claimOf({ saved, isOtherName, isOtherBatch }: GoodsMeaning, code = ""): number {
  if (isOtherName || isOtherBatch) return 0;
  return code && isMade(code)(saved?.sku ?? "") ? 2 : 1;
}
