import type { ImportSheet } from "../../import/importSheet";
import { type ColumnMapping, columnFor, SKIP } from "../../import/matchColumns";
import { readNumber } from "../../import/numberText";
import { rupees } from "../../money/rupees";
import { isOnlyPrice, pricedAs, saysNothing } from "./columnWords";

/**
 * What to know of a list whose selling price can be what a supplier takes. "Price" can, where another column has somewhat more and
 * doesn't say of what; "Our Rate" where nothing says what the shop pays, and "Rate" beside "Net Rate", where any other price is
 * higher. It is said with one of the goods, whose price the shop knows.
 */
export function openPrice(mapping: ColumnMapping, { headers, rows }: Pick<ImportSheet, "headers" | "rows">): string[] {
  const [name = "", price = "", cost] = ["name", "price", "cost"].map((field) => columnFor(mapping, field));
  const [line, ofCost] = [price, cost].map((column = "") => pricedAs(column)?.line);
  const isSuppliers = (line === "own" && cost === undefined) || (line === "plain" && ofCost === "net");
  if (!isSuppliers && !isOnlyPrice(price)) return [];
  const isOpen = isSuppliers ? (column: string) => pricedAs(column) !== undefined : saysNothing;
  const others = headers.filter((column) => mapping[column] === SKIP && isOpen(column));
  return others.flatMap((column) => {
    const both = rows.flatMap((row) => {
      const [less, more] = [readNumber(row[price]?.trim()), readNumber(row[column]?.trim())];
      return less > 0 && more > 0 ? [{ article: row[name]?.trim(), less, more }] : [];
    });
    const higher = both.filter(({ less, more }) => more > less && (isSuppliers || more <= 2 * less));
    const [one] = higher;
    return one && higher.length > both.length / 2
      ? [`${one.article} would sell for ${rupees(one.less)}. “${column}” says ${rupees(one.more)}.`]
      : [];
  });
}
