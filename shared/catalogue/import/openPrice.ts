import type { ImportSheet } from "../../import/importSheet";
import { type ColumnMapping, columnFor, SKIP } from "../../import/matchColumns";
import { readNumber } from "../../import/numberText";
import { rupees } from "../../money/rupees";
import { isOnlyPrice, saysNothing } from "./columnWords";

/**
 * What to know of a list whose "Price" can be the shop's own, since another column has somewhat more and doesn't say of what. It
 * is said with one of the goods, whose price the shop knows.
 */
export function openPrice(mapping: ColumnMapping, { headers, rows }: Pick<ImportSheet, "headers" | "rows">): string[] {
  const [name = "", price = ""] = ["name", "price"].map((field) => columnFor(mapping, field));
  if (!isOnlyPrice(price)) return [];
  const silent = headers.filter((column) => mapping[column] === SKIP && saysNothing(column));
  return silent.flatMap((column) => {
    const both = rows.flatMap((row) => {
      const [less, more] = [readNumber(row[price]?.trim()), readNumber(row[column]?.trim())];
      return less > 0 && more > 0 ? [{ article: row[name]?.trim(), less, more }] : [];
    });
    const higher = both.filter(({ less, more }) => more > less && more <= 2 * less);
    const [one] = higher;
    return one && higher.length > both.length / 2
      ? [`${one.article} would sell for ${rupees(one.less)}. “${column}” says ${rupees(one.more)}.`]
      : [];
  });
}
