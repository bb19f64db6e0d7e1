import { countingDay } from "../../shared/day/countingDay";
import type { DayCloseRecord } from "../../shared/records/dayClose";
import type { SaleOrder } from "../../shared/records/sale";
import type { SaleReturn } from "../../shared/records/saleReturn";
import type { FeedRow } from "../../shared/shopServer/feed";
import { wasTaken } from "../../shared/shopServer/operations";
import type { HostContext } from "../context";
import type { Mirrored } from "../database/engine/mirrorWrites";

/**
 * A bill that the server has refused waits for a person, perhaps for days, and its money lies in the drawer. Once its day
 * was closed without it, it counts on the first open one, as it would have at the server. `given` are the days by the
 * server's clock, by the ids of bills and returns. Answers what has changed here.
 */
export function redateRefused({ database }: HostContext, given: ReadonlyMap<string, string> = new Map()): Mirrored {
  const { refused, change } = database.queries.counterWork;
  const items = refused().map(({ item }) => item);
  const bills = items.flatMap((item) => (item.kind === "sale" && !wasTaken(item) ? [item] : []));
  const credits = items.flatMap((item) => (item.kind === "paidBack" && given.has(item.returnId) ? [item] : []));
  if (bills.length + credits.length === 0) return new Map();
  const days = {
    open: JSON.parse(database.get("pos_business_day") ?? '""') as string,
    closes: JSON.parse(database.get("pos_day_closes") ?? "[]") as DayCloseRecord[],
  };
  return database.transaction(() => {
    const rows: FeedRow[] = [];
    for (const item of bills) {
      const bill = item.order;
      const day = countingDay(given.get(bill.id) ?? bill.businessDate ?? "", days, bill.id);
      // What the server itself has saved, it has dated.
      if (!bill.businessDate || day === bill.businessDate || bill.serverCreditRequestId) continue;
      change(bill.id, { ...item, order: { ...bill, businessDate: day } });
      rows.push(...datedRows(database, bill, day));
    }
    for (const item of credits) {
      const day = given.get(item.returnId) ?? item.businessDate;
      if (day === item.businessDate) continue;
      change(item.returnId, { ...item, businessDate: day });
      rows.push(...database.rows("pos_returns", [item.returnId]).map((credit) => settledOn(credit, day)));
    }
    return database.mirror(rows, (_key, record) => record);
  });
}

/** The bill and what its sale has written, on another day. */
function datedRows(database: HostContext["database"], bill: SaleOrder, day: string): FeedRow[] {
  const [stored] = database.rows("pos_completed_orders", [bill.id]);
  // The shop's own bill with this number may have come here meanwhile.
  if (!stored || stored.checkoutFingerprint !== bill.checkoutFingerprint) return [];
  const moves = database.rows(
    "pos_stock_moves",
    bill.items.map((_line, place) => `SM-${bill.id}-${place + 1}`),
  );
  const exchanged = bill.exchange ? database.rows("pos_returns", [bill.exchange.returnId]) : [];
  return [
    row("pos_completed_orders", stored, { businessDate: day }),
    ...moves.map((move) => row("pos_stock_moves", move, { date: day })),
    ...exchanged.map((credit) => settledOn(credit, day)),
  ];
}

const row = (key: FeedRow["key"], record: { id: string | number }, dates: object): FeedRow => ({
  key,
  id: String(record.id),
  data: JSON.stringify({ ...record, ...dates }),
});

const settledOn = (credit: SaleReturn, day: string) => row("pos_returns", credit, { exchangeSettledDate: day });
