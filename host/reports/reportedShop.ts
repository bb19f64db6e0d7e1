/*
 * Answers what reports and the dashboard ask, all from one database connection. Row readers first
 * find which records belong to a period or to some ids, and the wanted fields or whole records are
 * then read from those rows. Figures of a period wait until they are asked for, and `once` keeps
 * those that several readers share. Sales sums have two sources that are joined: queries over the
 * period, and the undated sales, which are read whole and summed in memory.
 */
import type { Database } from "better-sqlite3";
import { dayBefore, localDay } from "../../shared/day/businessDay";
import type { SaleOrder } from "../../shared/records/sale";
import type { SaleReturn } from "../../shared/records/saleReturn";
import type { ListKey, StorageKey, Stored } from "../../shared/records/stored";
import {
  type DashboardRecords,
  SHOWN,
  SHOWN_LINE,
  type ShownSale,
} from "../../shared/reports/dashboard/dashboardFigures";
import {
  RETURNED,
  RETURNED_LINE,
  type ReturnedSale,
  reportDay,
  reportInRange,
  type SalesReader,
} from "../../shared/reports/figures/reportRecords";
import { costByDay, goodsSold, salesByDay, soldBy } from "../../shared/reports/figures/salesSums";
import type { MovesReader, ReportData } from "../../shared/reports/reportData";
import { reportedItems } from "../../shared/reports/reportedItems";
import type { ReportPeriod } from "../../shared/reports/reportFile";
import type { ShopRecords } from "../../shared/reports/shopRecords";
import { createHistory } from "../database/engine/history";
import { createReads } from "../database/engine/reads";
import { createRecordReader } from "../database/engine/records";
import { createFieldReader } from "../database/queries/fieldReader";
import { reportedRows } from "../database/queries/reportedRows";
import { soldGoods } from "../database/queries/soldGoods";
import { soldSums } from "../database/queries/soldSums";
import { storedMovements } from "../database/queries/storedMovements";

/** What every sale is read with. */
const DATED = ["id", "businessDate"];

/** Works something out when it is first asked for. */
function once<Value>(make: () => Value): () => Value {
  // The value sits in an object so that a result of null or undefined counts as made too. If
  // `make` throws, as `goOn` can, nothing is kept and the next call tries again.
  let made: { value: Value } | undefined;
  return () => {
    made ??= { value: make() };
    return made.value;
  };
}

/** An object whose fields are worked out when they are first asked for. */
function lazily<Fields extends object>(makers: { [Name in keyof Fields]: () => Fields[Name] }): Fields {
  // The getters run at each access, so keeping a result is up to the makers, which `data` wraps in
  // `once`. Properties defined this way are not enumerable: spreading the object or turning it
  // into JSON would lose them without an error.
  const fields = {};
  for (const [name, make] of Object.entries<() => unknown>(makers)) Object.defineProperty(fields, name, { get: make });
  return fields as Fields;
}

/**
 * The shop on a connection of its own, as it is while one question is answered. `goOn` is called often during long reads
 * and ends them by throwing.
 */
export function reportedShop(
  connection: Database,
  now: number,
  table: ShopRecords["table"],
  goOn: () => void = () => {},
  movements = storedMovements(connection, goOn),
): ShopRecords {
  const records = createRecordReader(connection);
  // This clock stands still at `now`, however long the reads take.
  const history = createHistory(
    connection,
    () => now,
    () => true,
    records,
  );
  const reads = createReads(
    connection,
    () => true,
    () => [],
    records,
    history,
  );
  const fields = createFieldReader(connection, goOn);
  const rows = reportedRows(connection);
  const goods = soldGoods(connection);
  const sums = soldSums(connection);

  // A key with nothing stored gives null, so each caller names its own default.
  const read = <Key extends StorageKey>(key: Key) => JSON.parse(reads.get(key) ?? "null") as Stored<Key> | null;
  // All who ask get the same array, so nobody may sort or change it in place.
  const list = <Key extends ListKey>(key: Key) => once(() => (read(key) ?? []) as Stored<Key>);
  const returnsAt = (places: readonly number[]) => JSON.parse(records.list("saleReturns", places)) as SaleReturn[];

  // Nothing here depends on a period, so these results are shared by all calls of `data`.
  const ofShop = {
    products: once(() => reportedItems(read("pos_products") ?? [], read("pos_variants") ?? [])),
    articles: once(goods.articles),
    purchases: list("pos_purchases"),
    customers: list("pos_customers"),
    suppliers: list("pos_suppliers"),
    ledger: list("pos_ledger_txns"),
    cash: list("pos_cash_txns"),
    expenses: list("pos_expenses"),
    customerSales: once(() => new Map(Object.entries(history.salesStats("pos_completed_orders").byCustomer))),
  };

  /** The sales that these returns belong to, by their ids. */
  function returnedSales(returns: readonly SaleReturn[]): Map<string, ReturnedSale> {
    // Ids are compared as text, here and in `saleOf`, so that 7 and "7" are the same sale. The set
    // asks once for a sale with several returns.
    const ids = new Set(returns.map(({ originalOrderId }) => String(originalOrderId)));
    const sales = fields.sales(rows.salesWithIds([...ids]), [...DATED, ...RETURNED], RETURNED_LINE);
    return new Map([...sales].map((sale) => [String(sale.id), sale as unknown as ReturnedSale]));
  }

  /** Those of the period that have no business date of their own, whole. */
  const undated = once(() => JSON.parse(records.list("sales", rows.undatedSales())) as SaleOrder[]);
  // The undated sales are loaded once for all periods and filtered for each.
  const undatedIn = (period: ReportPeriod) => undated().filter((sale) => reportInRange(reportDay(sale), period));

  function data(period: ReportPeriod): ReportData {
    const sold = once(() => rows.sales(period));
    const returns = once(() => returnsAt(rows.returns(period)));
    const returned = once(() => returnedSales(returns()));
    const givenBack = once(() => returnsAt(rows.givenBack(period)));
    // The lazy object has to be the target: its getters stay as they are, and copying from it
    // would bring over nothing. A name that stands in both would throw, since the getters have no
    // setter.
    return Object.assign(lazily({ ...ofShop, returns, givenBack }), {
      ...period,
      today: localDay(now),
      sales: ((wanted, lines = [], needed) =>
        fields.sales(sold(), [...DATED, ...wanted], lines, needed)) as SalesReader,
      moves: ((wanted, productId) => fields.stockMoves(rows.moves(period, productId), wanted)) as MovesReader,
      salesByDay: once(() => [...sums.byDay(period), ...salesByDay(undatedIn(period))]),
      costByDay: once(() => [...sums.costByDay(period), ...costByDay(undatedIn(period))]),
      // Worked out at each call, since the answer depends on the cashier. The two lists are put
      // one after the other and not merged.
      goodsSold: (cashier?: string) => [
        ...sums.goods(period, cashier),
        ...goodsSold(soldBy(undatedIn(period), cashier)),
      ],
      paidSales: (cashier?: string) => [...sums.paid(period, cashier), ...soldBy(undatedIn(period), cashier)],
      // The first call reads the sales of all returns of the period together; later ones only look
      // them up. A sale that isn't found gives undefined.
      saleOf: ({ originalOrderId }: SaleReturn) => returned().get(String(originalOrderId)),
    });
  }

  /** Reads only what belongs to two days, since this screen is asked for more often than all others. */
  function dashboard(today: string): DashboardRecords {
    // Orders cover both days, but customers and items are looked up for today's sales only.
    const days = { from: dayBefore(today), to: today };
    const sold = fields.sales(rows.sales(days), [...DATED, ...SHOWN], SHOWN_LINE);
    const orders = [...sold] as unknown as ShownSale[];
    const shown = orders.filter(({ businessDate }) => businessDate === today);
    // Sales without a customer drop out here, and a customer with several bills is asked for once.
    const customers = new Set(shown.map(({ customerId }) => customerId).filter(Boolean));
    return {
      closes: read("pos_day_closes") ?? [],
      orders,
      returns: returnsAt([...new Set([...rows.returns({ from: today, to: today }), ...rows.givenBack(days)])]),
      txns: JSON.parse(records.list("ledger", rows.customerLedger([...customers].map(String)))),
      items: goods.articlesOf(shown.flatMap(({ items = [] }) => items)),
    };
  }

  return {
    today: localDay(now),
    // Read at each access and not kept.
    get sizes() {
      return read("pos_sizes") ?? [];
    },
    data,
    dashboard,
    // The caller chooses the start only; the end is `now`.
    movements: (since) => movements(since, now),
    table,
  };
}
