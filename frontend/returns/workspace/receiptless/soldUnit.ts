import { serialOf } from "../../../../shared/catalogue/oneUnit";
import { recordDay } from "../../../../shared/day/businessDay";
import { type Timed, withTimes } from "../../../../shared/day/recordTime";
import type { CartLine, SaleOrder } from "../../../../shared/records/sale";
import type { SaleReturn } from "../../../../shared/records/saleReturn";
import type { StockMove } from "../../../../shared/records/stock";
import { cameInAgain } from "../../../../shared/returns/boughtBack";
import { isFullyReturned } from "../../../../shared/sale/saleStatus";
import { normalizeSearch } from "../../../../shared/searchText";
import { queryMoves, querySales } from "../../../core/store/historyQueries";
import { sharedRowsAsync } from "../../../core/store/storeClient";

/** A phone or the like that a customer has, with the bill on which it was sold last. */
export interface SoldUnit {
  bill: Timed<SaleOrder>;
  line: CartLine;
}

/** What has become of the goods of some rows. */
interface UnitHistory {
  sales: readonly SaleOrder[];
  returns: readonly SaleReturn[];
  moves: readonly StockMove[];
}

/**
 * The sale after which a unit didn't come back. There is none where its rows stand for several: then one was sold again,
 * or two at once, with nothing coming in between.
 */
export function unitStillSold(
  ids: ReadonlySet<number | null>,
  { sales, returns, moves }: UnitHistory,
): SoldUnit | undefined {
  const sold = withTimes(sales)
    .flatMap((bill) => bill.items.filter(({ productId }) => ids.has(productId)).map((line) => ({ bill, line })))
    // A PC without a clock still knows the day.
    .sort(
      (a, b) => recordDay(a.bill).localeCompare(recordDay(b.bill)) || a.bill.time.getTime() - b.bill.time.getTime(),
    );
  const givenBack = withTimes(returns.filter(({ items }) => items.some(({ productId }) => ids.has(productId))));

  const cameIn = (after: SoldUnit, before?: SoldUnit) => {
    const isBetween = (time: Date) => time > after.bill.time && (!before || time < before.bill.time);
    // Of old programs' bills that came back there may be no return.
    if (isFullyReturned(after.bill)) return true;
    return givenBack.some(({ time }) => isBetween(time)) || cameInAgain(moves, after.bill, before?.bill);
  };
  const isOne = sold.every((sale, place) => {
    const earlier = sold[place - 1];
    return sale.line.quantity <= 1 && (!earlier || cameIn(earlier, sale));
  });
  const last = sold.at(-1);
  return last && isOne && !cameIn(last) ? last : undefined;
}

/** Looks for the bill of a unit by its number, however old it is. Deleted rows had the same number. */
export async function findSoldUnit(serial: string): Promise<SoldUnit | undefined> {
  const wanted = normalizeSearch(serial);
  if (!wanted) return undefined;
  const rows = (await sharedRowsAsync("pos_variants")).filter((row) => normalizeSearch(serialOf(row)) === wanted);
  if (rows.length === 0 || rows.some(({ stock }) => stock > 1)) return undefined;
  const productIds = rows.map(({ id }) => id);
  const [sales, moves, returns] = await Promise.all([
    querySales({ productIds }),
    queryMoves({ productIds }),
    sharedRowsAsync("pos_returns"),
  ]);
  return unitStillSold(new Set(productIds), { sales, moves, returns });
}
