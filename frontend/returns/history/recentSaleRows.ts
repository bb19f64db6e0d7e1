/*
 * Joins the sales of one day with their returns, giving the table its rows and the page its net
 * total.
 */
import { recordDay } from "../../../shared/day/businessDay";
import { money } from "../../../shared/money/money";
import { netItems, netTotal } from "../../../shared/returns/netSale";
import { NOTHING_GIVEN_BACK, returnsByBill } from "../../../shared/returns/returnsOfBills";
import type { TimedReturn, TimedSale } from "../../core/providers/orders";
import { howMany } from "../../core/text/format";

/** A sale with what returns have left of it. */
export interface RecentSaleRow {
  sale: TimedSale;
  itemCount: number;
  netTotal: number;
}

/** The sales of a business day, the newest first, and what they came to. */
export function recentSales(sales: readonly TimedSale[], returns: readonly TimedReturn[], day: string) {
  // Grouped once up front, so each sale needs one lookup. Returns are not filtered by `day`: one
  // made later still lowers its sale.
  const givenBack = returnsByBill(returns);
  const rows = sales
    .filter((sale) => recordDay(sale) === day)
    .sort((a, b) => b.time.getTime() - a.time.getTime())
    .map((sale): RecentSaleRow => {
      // The map is asked with text keys, hence `String`; a sale without returns keeps its full
      // amount.
      const returned = givenBack.get(String(sale.id)) ?? NOTHING_GIVEN_BACK;
      return { sale, itemCount: netItems(sale, returned), netTotal: netTotal(sale, returned) };
    });
  return { rows, total: money(rows.reduce((sum, row) => sum + row.netTotal, 0)) };
}

/**
 * An empty name falls through too, because of `||`. The count is what remains after returns.
 */
export const customerText = ({ sale, itemCount }: RecentSaleRow): string =>
  sale.customerName || howMany(itemCount, "item");
