import type { ImportSheet } from "../../import/importSheet";
import {
  assignColumn,
  type ColumnMapping,
  columnFor,
  type ImportField,
  isNameOf,
  plainName,
  SKIP,
} from "../../import/matchColumns";
import { readNumber, withoutPercent } from "../../import/numberText";
import type { SheetRow } from "./productFields";

/** What a column's name says of its prices. The first that fits counts; the last is "Rate" or "Price" alone. */
const KINDS = {
  bought: /^(?:unit)?(?:cost|purchase|buying)/,
  net: /^net/,
  trade: /^t(?:rade|p)/,
  /** Beside it, "Sale Price" is that of an offer. */
  regular: /^regular/,
  mrp: /^m(?:rp|ax)/,
  sold: /sale|selling|retail|^srate/,
  any: /^/,
} as const;
type Kind = keyof typeof KINDS;

const kindOf = (column: string): Kind =>
  (Object.keys(KINDS) as Kind[]).find((kind) => KINDS[kind].test(plainName(column))) ?? "any";

/**
 * Of several columns with prices, tells what the shop takes from what it pays. "Rate" is what a supplier takes where his list
 * has a retail price, too, and so "Discount" is what he gives the shop.
 */
export function withMeantPrices(
  mapping: ColumnMapping,
  fields: readonly ImportField[],
  { headers, rows }: Pick<ImportSheet, "headers" | "rows">,
): ColumnMapping {
  const isPrice = (column: string) =>
    [SKIP, "price", "cost"].includes(mapping[column] ?? SKIP) &&
    fields.some((field) => ["price", "cost"].includes(field.key) && isNameOf(field, column));
  const priced = headers.filter(isPrice);
  if (priced.length < 2) return mapping;

  const isOffer = (column: string) =>
    kindOf(column) === "sold" && priced.some((price) => kindOf(price) === "any" && isNowAndThen(rows, column, price));
  const filled = priced.filter((column) => rows.some((row) => priceIn(row, column) > 0) && !isOffer(column));
  // Of two that are called alike, the one with the field's own name.
  const ordered = [...filled].sort((one, other) => Number(mapping[one] === SKIP) - Number(mapping[other] === SKIP));
  const first = (...kinds: readonly Kind[]) =>
    kinds.flatMap((kind) => ordered.find((column) => kindOf(column) === kind) ?? [])[0];

  const isOwnList = headers.some((column) => kindOf(column) === "bought");
  const price = first("regular", "sold", ...(isOwnList ? (["any", "mrp"] as const) : (["mrp", "any"] as const)));
  if (price === undefined) return mapping;
  const others = filled.filter((column) => column !== price);
  const isLower = (column: string) => isMostly(rows, (row) => compared(priceIn(row, column), priceIn(row, price)));
  const supplied = first("net", "trade") ?? others.find((column) => kindOf(column) === "any" && isLower(column));
  const cost = first("bought") ?? (isOwnList ? columnFor(mapping, "cost") : supplied);
  const meant = assignColumn(assignColumn(mapping, "price", price), "cost", cost ?? SKIP);

  const discount = columnFor(mapping, "discount");
  const isSuppliers = !isOwnList && others.some((column) => ["net", "trade", "any"].includes(kindOf(column)));
  const isTakenOff = others.some(
    (from) => from !== cost && discount !== undefined && isLeft(rows, { from, discount, price }),
  );
  return isSuppliers || isTakenOff ? assignColumn(meant, "discount", SKIP) : meant;
}

const priceIn = (row: SheetRow, column: string): number => readNumber(row[column]?.trim());

const compared = (lower: number, higher: number): boolean | undefined =>
  lower > 0 && higher > 0 ? lower < higher : undefined;

/** Whether most rows say yes of those that say anything. */
function isMostly(rows: readonly SheetRow[], says: (row: SheetRow) => boolean | undefined): boolean {
  const said = rows.map(says).filter((each) => each !== undefined);
  return said.filter(Boolean).length > said.length / 2;
}

/** Whether most goods have the usual price alone, and the others are cheaper for a while. */
const isNowAndThen = (rows: readonly SheetRow[], offer: string, usual: string): boolean =>
  isMostly(rows, (row) => (priceIn(row, usual) > 0 ? !(priceIn(row, offer) > 0) : undefined)) &&
  isMostly(rows, (row) => compared(priceIn(row, offer), priceIn(row, usual)));

/** Whether a price is what another one leaves after the discount: it would be taken off twice. */
const isLeft = (
  rows: readonly SheetRow[],
  { from, discount, price }: { from: string; discount: string; price: string },
): boolean =>
  isMostly(rows, (row) => {
    const off = readNumber(withoutPercent(row[discount]?.trim() ?? ""));
    if (!(off > 0)) return undefined;
    const whole = priceIn(row, from);
    return [whole - off, whole * (1 - off / 100)].some((left) => Math.abs(left - priceIn(row, price)) < 1);
  });
