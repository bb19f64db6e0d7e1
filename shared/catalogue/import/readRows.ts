import { cellCheck } from "../../import/cells";
import { assignColumn, type ColumnMapping, columnFor, isOpening, SKIP } from "../../import/matchColumns";
import { misreadFields } from "../../import/misreadDates";
import { isLooseProduct } from "../../money/quantities";
import type { Piecewise } from "../../piecewise";
import type { ProductHeader, Variant } from "../../records/product";
import { Refusal } from "../../refusal";
import { stableEditJson } from "../../stableJson";
import { barcodeKey } from "../barcodes";
import { isOfBatch } from "../itemFields";
import { plainSize, sizesIn, withPlainSize } from "../sizes";
import { asSaved } from "./asSaved";
import { namedBy } from "./batchIndex";
import { PRICES } from "./changes";
import { type StoredNames, shopSpelling } from "./grownOptionLists";
import { type GoodsMeaning, KnownGoods } from "./knownGoods";
import {
  attributesFromFields,
  fieldReader,
  hiddenFields,
  productImportFields,
  type RowFields,
  type SheetRow,
  VARIANT_ATTR,
} from "./productFields";
import { productRowIssue } from "./productRowIssue";
import { rowMeanings } from "./rowMeanings";
import { TITLE_ROW, titleRows } from "./titleRows";

/** A checked row of an import, and what it means of what the shop has. */
export interface ReadRow extends Omit<GoodsMeaning, "doubt" | "hasTwin" | "units"> {
  /** Among the rows of the file. */
  place: number;
  fields: RowFields;
  attributes: ReturnType<typeof attributesFromFields>;
  /** Shared by the rows of one product. */
  group: ProductGroup;
  /** The batch or phone that a new one joins, where the shop has the item already. */
  like?: Variant;
  /** Whether a new one is called like an article that the shop has under another code. */
  isNamesake?: boolean;
}

export interface ProductGroup {
  /** What all its rows must say alike. */
  details: string;
  /** The saved product that its rows belong to; none as long as none of them is saved. */
  productId?: number;
}

export interface ImportContext extends StoredNames {
  mapping: ColumnMapping;
  /** Whether the list has commas before decimals: 1,250 can be either there. */
  hasDecimalCommas?: boolean;
  /** The places of rows that are passed over. */
  leftOut?: ReadonlySet<number>;
  businessTypeId: string | null;
  /** The moment of this import. What the shop has of it already needs no barcode to be known. */
  at?: string;
  products: readonly ProductHeader[];
  variants: readonly Variant[];
}

/** Reads every row against what is stored. Fails with the sentence for the first one that is wrong. */
export function* readRows(rows: readonly SheetRow[], context: ImportContext): Piecewise<ReadRow[]> {
  const { read, problems } = yield* checkRows(rows, context);
  for (const [place, issue] of problems) throw new Refusal(`Row ${place + 2}: ${issue}`);
  return read;
}

/** The good rows as they are read against what is stored, and what is wrong with the others, by their places. */
export function* checkRows(
  rows: readonly SheetRow[],
  context: ImportContext,
): Piecewise<{ read: ReadRow[]; problems: Map<number, string> }> {
  const { mapping, leftOut, businessTypeId, hasDecimalCommas } = context;
  const stored = yield* KnownGoods.of(context.products, context.variants, businessTypeId);
  const titles = titleRows(rows, mapping);
  const meanings = yield* rowMeanings(rows, { ...context, titles }, stored);
  const importFields = productImportFields(businessTypeId);
  const misread = misreadFields(importFields, mapping, rows);
  const cellIssue = cellCheck(importFields, mapping, hasDecimalCommas, misread);
  const spelled = shopSpelling(context, businessTypeId);
  const ofNew = fieldReader(mapping);
  const ofSaved = fieldReader(withoutFields(withoutOpeningStock(mapping), misread));
  const seen = new Set<string>();
  const newBatches = new Set<string>();
  const groups = new Map<string, ProductGroup>();
  const said = (written: RowFields) => {
    const fields = spelled(written);
    return { fields, attributes: attributesFromFields(fields, businessTypeId) };
  };
  const read: ReadRow[] = [];
  const problems = new Map<number, string>();
  for (const [place, row] of rows.entries()) {
    yield;
    if (leftOut?.has(place)) continue;
    const { doubt, hasTwin: _, units, ...known } = meanings[place] ?? {};
    const { saved, isOtherName, boxedLike } = known;
    const written = (saved ? ofSaved : ofNew)(row);
    const kept = saved ? asSaved(written, saved, stored.present.productOf(saved), businessTypeId) : {};
    const item = saved ? "" : newItemKey(said(written));
    const batch = item && `${item} ${namedBy(written).map((key) => written[key])}`;
    // All batches of an item have its barcode on their packs. The first one keeps it, the others get codes of their own.
    const isNextBatch = groups.has(item) && !newBatches.has(batch);
    const meant = { ...written, ...kept, ...((isNextBatch || boxedLike) && { sku: "" }) };
    const unread = [
      ...hiddenFields(meant, businessTypeId),
      ...(saved ? [...OF_NEW_ONES, ...misread] : []),
      ...Object.keys(kept),
    ];
    const issue =
      (titles.has(place) && !saved && TITLE_ROW) ||
      doubt?.issue ||
      cellIssue(row, new Set(unread)) ||
      productRowIssue(meant, { businessTypeId, seen, saved, stockedAs: stored.present.stockedAs });
    if (issue) {
      problems.set(place, issue);
      continue;
    }
    const meaning = said(meant);
    // A new size of a saved product knows their texts only as the file has them.
    const told = Object.keys(kept).length > 0 ? said(written) : meaning;
    const newest = saved ? undefined : stored.present.itemOfNew(meaning.fields, meaning.attributes.variant);
    const like = newest ?? boxedLike;
    const isNamesake = !saved && stored.present.isCalledLikeOther(written);
    // Its sizes are none of the article that has the same code here.
    const group = groupOf({ ...told, saved: isOtherName ? undefined : saved, like, item }, groups);
    if (batch) newBatches.add(batch);
    const attributes = saved ? meaning.attributes : withPacks(meaning);
    const whole = group && { place, ...meaning, attributes, ...known, group, like, isNamesake };
    if (whole) read.push(...(units?.map((unit) => withPriceAlone(whole, unit)) ?? [whole]));
    else problems.set(place, `Product Group ID "${meaning.fields.productGroup}" ${CONFLICT}`);
  }
  return { read, problems };
}

/** What each phone has cost is known from the day when it came. */
const withPriceAlone = (row: ReadRow, saved: Variant): ReadRow => ({
  ...row,
  saved,
  fields: { name: row.fields.name, ...pricesIn(row.fields) },
  attributes: {
    product: {},
    variant: pricesIn(row.attributes.variant, VARIANT_ATTR),
  },
});

const pricesIn = <Value>(values: Readonly<Record<string, Value>>, prefix = ""): Record<string, Value> =>
  Object.fromEntries(Object.entries(values).filter(([key]) => key !== "cost" && PRICES.has(prefix + key)));

/** What is read of new products alone; the barcode of a saved one has been found. */
const OF_NEW_ONES = ["sku", "id"];

/** A list with new prices still has the stock that a product began with. */
function withoutOpeningStock(mapping: ColumnMapping): ColumnMapping {
  const column = columnFor(mapping, "stock");
  return column !== undefined && isOpening(column) ? assignColumn(mapping, "stock", SKIP) : mapping;
}

const withoutFields = (mapping: ColumnMapping, fields: ReadonlySet<string>): ColumnMapping =>
  [...fields].reduce((rest, field) => assignColumn(rest, field, SKIP), mapping);

const CONFLICT = "has conflicting product details or matches separate saved products";

/** The group that a row belongs to; none where it says something else of their product than the rows before. */
function groupOf(
  {
    fields,
    attributes,
    saved,
    like,
    item,
  }: Pick<ReadRow, "fields" | "attributes" | "saved" | "like"> & { item: string },
  groups: Map<string, ProductGroup>,
): ProductGroup | undefined {
  const details = detailsOf({ fields, attributes });
  const key = fields.productGroup || item;
  const group = (key && groups.get(key)) || { details };
  const isElsewhere = saved && group.productId !== undefined && group.productId !== saved.productId;
  if (group.details !== details || isElsewhere) return undefined;
  for (const each of [key, item]) if (each) groups.set(each, group);
  group.productId ??= (saved ?? like)?.productId;
  return group;
}

type SaidOfProduct = Pick<ReadRow, "fields" | "attributes">;

const detailsOf = ({ fields, attributes }: SaidOfProduct): string =>
  stableEditJson([fields.name, fields.category || "", fields.brand || "", attributes.product]);

/** A bag of 5 kg isn't sold by the kilo, though its unit is Kg: what it costs would be the price of each. */
function withPacks({ fields, attributes }: SaidOfProduct): ReadRow["attributes"] {
  const { unit, loose } = attributes.product;
  const isPack = sizesIn(fields.name ?? "").some((size) => size !== plainSize("1", unit));
  const isMeant = !loose && isPack && isLooseProduct({ unit }, attributes.variant.pack_size);
  return isMeant ? { ...attributes, product: { ...attributes.product, loose: "No" } } : attributes;
}

/** The same for the batches and phones of one item, which nothing but their numbers and days tells apart. */
function newItemKey({ fields, attributes }: SaidOfProduct): string {
  if (namedBy(fields).length === 0) return "";
  const ofItem = Object.entries(withPlainSize(attributes.variant, attributes.product.unit)).filter(
    ([key]) => !isOfBatch(key),
  );
  const codes = [fields.productGroup, barcodeKey(fields.sku)];
  return stableEditJson([...codes, detailsOf({ fields, attributes }), Object.fromEntries(ofItem)]);
}
