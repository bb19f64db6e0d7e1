/*
 * Checks the named reports against a second calculation, written out here on plain lists of a
 * made-up year. `EXPECTED` holds the rows that each report should have, and the main test compares
 * them twice: with the records at hand and with the same records read from a database file.
 * Further tests compare reports, day close, sales history and dashboard day by day, and try small
 * cases such as deleted customers and missing costs. The helpers at the top share the year's lists
 * and one period, so a change to either moves the expected rows of many reports.
 */
import SqliteDatabase from "better-sqlite3";
import { expect, onTestFinished, test } from "vitest";
import { dayTotalSummary } from "../../shared/day/dayCloseTotals";
import { money } from "../../shared/money/money";
import { roundQty } from "../../shared/money/quantities";
import type { SaleOrder } from "../../shared/records/sale";
import type { ListKey, Stored } from "../../shared/records/stored";
import { buildReport } from "../../shared/reports/buildReport";
import { dashboardFigures } from "../../shared/reports/dashboard/dashboardFigures";
import { paymentTotals } from "../../shared/reports/figures/paymentTotals";
import { summarizeSales } from "../../shared/reports/figures/summarizeSales";
import type { ReportCell, ReportFilters } from "../../shared/reports/reportFile";
import type { ReportName } from "../../shared/reports/reportOptions";
import { shopAtHand } from "../../shared/reports/shopAtHand";
import type { ShopRecords } from "../../shared/reports/shopRecords";
import { madeUpYear } from "../../shared/reports/testing/madeUpYear";
import { openTestShop } from "../database/testShop";
import { reportedShop } from "./reportedShop";

const NOW = Date.parse("2026-01-05T12:00:00+05:00");
const year = madeUpYear(28);
/**
 * Both ends count. The period lies inside the year, so that there are bills and balances from
 * before it. The day before `from` is written out again as `eve` in the Customer Ledger and has to
 * move with it.
 */
const PERIOD = { from: "2025-03-10", to: "2025-08-20" };

/**
 * A list that the year doesn't have reads as empty. The `table` of this shop is also handed to
 * `reportedShop`, so the tests on the database use it too.
 */
const atHand = shopAtHand(
  <Key extends ListKey>(key: Key) => (year as never as Record<Key, Stored<Key>>)[key] ?? [],
  NOW,
);

/** The same year, read by the database as the host's thread does. */
function openStored() {
  // The records are written through the shop and read back through a second, read-only connection
  // to the same file. `onTestFinished` closes that connection, so this can only be called while a
  // test runs.
  const database = openTestShop({ clock: () => NOW });
  database.setMany(Object.fromEntries(Object.entries(year).map(([key, rows]) => [key, JSON.stringify(rows)])));
  const connection = new SqliteDatabase(database.file, { readonly: true });
  onTestFinished(() => void connection.close());
  return { database, shop: reportedShop(connection, NOW, atHand.table) };
}

// Separate arithmetic, on the plain lists.

type Row = readonly ReportCell[];
const { pos_completed_orders: orders, pos_returns: returns, pos_variants: variants } = year;
/**
 * A missing amount counts as 0; without that, one record lacking an optional field would turn the
 * whole sum into NaN.
 */
const sum = <Item>(items: readonly Item[], amount: (item: Item) => number | undefined) =>
  items.reduce((total, item) => total + (amount(item) ?? 0), 0);
/**
 * Days are compared as text, which works because YYYY-MM-DD sorts by time. A record without a date
 * becomes "", which is less than `from`, and stays out.
 */
const isIn = (day = "") => day >= PERIOD.from && day <= PERIOD.to;
const dayOf = ({ businessDate, date }: SaleOrder) => businessDate ?? date ?? "";
const sold = orders.filter((order) => isIn(dayOf(order)));
/**
 * A return counts on its own day, not on that of its bill. So a refund in the period may belong to
 * a bill that `sold` doesn't hold, and `billOf` looks through the orders of the whole year.
 */
const back = returns.filter(({ businessDate }) => isIn(businessDate));
const billOf = (id: string) => orders.find((order) => order.id === id);
/**
 * A bill that isn't found and a cashier made of blanks both end as "Unassigned", since `||` also
 * replaces the empty text.
 */
const sellerOf = (order?: { cashier: string }) => order?.cashier.trim() || "Unassigned";
/**
 * The made-up variants carry their product in the id: 41 belongs to product 4, as 41 / 10 is
 * rounded down. Small lists with other ids can't use this.
 */
const headerOf = (variantId: number | null) =>
  year.pos_products.find(({ id }) => id === Math.floor(Number(variantId) / 10));
const inOrder = (a: string, b: string) => a.localeCompare(b);
/** Each product has several sizes. */
const called = (variantId: number | null, name = headerOf(variantId)?.name) =>
  `${name} (${variants.find(({ id }) => id === variantId)?.attributes?.size})`;

/**
 * Groups bills and returns by whatever `title` makes of day and seller, and so serves the reports
 * by day, month and cashier. A return goes to the seller of its original bill.
 */
const takings = (title: (day: string, seller: string) => string) => {
  // Titles are gathered from returns as well: a day with refunds alone still gets its row, with 0
  // bills and a negative net.
  const titles = [
    ...sold.map((order) => title(dayOf(order), sellerOf(order))),
    ...back.map((record) => title(record.businessDate ?? "", sellerOf(billOf(record.originalOrderId)))),
  ];
  return [...new Set(titles)].sort(inOrder).map((name): Row => {
    const mine = sold.filter((order) => title(dayOf(order), sellerOf(order)) === name);
    const given = back.filter(
      (record) => title(record.businessDate ?? "", sellerOf(billOf(record.originalOrderId))) === name,
    );
    const [sales, refunds] = [sum(mine, ({ total }) => total), sum(given, ({ refundTotal }) => refundTotal)];
    const tax = sum(mine, (order) => order.tax) - sum(given, ({ returnedTax }) => returnedTax);
    return [name, mine.length, money(sales), money(refunds), money(sales - refunds), money(tax)];
  });
};

/** How each article has sold, whatever its code was. */
const articles = variants.map(({ id, sku, stock }) => {
  const lines = sold
    .flatMap((order) => order.items.map((line) => ({ ...line, order })))
    .filter(({ productId }) => productId === id);
  // A refund is recorded for the whole return, so it is shared out among the lines by their worth,
  // without the tax. A refund of 110 with 10 tax on goods worth 60 and 40 gives 100 * 60 / 100 =
  // 60 to the first.
  const given = back.flatMap((record) => {
    // Taken over the whole return, before the filter below keeps one article. With the article's
    // own worth as divisor, each article would get the full refund.
    const worth = sum(record.items, ({ price, returnQty }) => price * returnQty);
    const refund = record.refundTotal - (record.returnedTax ?? 0);
    return record.items
      .filter(({ productId }) => productId === id)
      .map((line) => ({ ...line, refund: (refund * line.price * line.returnQty) / worth }));
  });
  const quantity = sum(lines, (line) => line.quantity);
  const returned = sum(given, ({ returnQty }) => returnQty);
  // A bill's discount is spread evenly over its lines. Two pieces at 50 on a bill of 200 with 10
  // off bring 100 * (1 - 10 / 200) = 95.
  const revenue =
    sum(lines, (line) => line.price * line.quantity * (1 - line.order.discount / line.order.subtotal)) -
    sum(given, ({ refund }) => refund);
  const cost =
    sum(lines, (line) => (line.cost ?? 0) * line.quantity) - sum(given, (line) => (line.cost ?? 0) * line.returnQty);
  const header = headerOf(id);
  const isKept = !header?.deletedAt;
  // One line without a cost makes the whole article incomplete. A cost of 0 counts as known here,
  // and so does an article without any lines, as `every` is true of an empty list.
  const isKnown = [...lines, ...given].every((line) => line.cost != null);
  // Sorted as text, the latest day comes last. Without a sale this is undefined, which becomes "No
  // sale in range".
  const last = lines
    .map(({ order }) => dayOf(order))
    .sort()
    .at(-1);
  return {
    id,
    sku,
    name: called(id),
    header,
    quantity,
    returned,
    revenue,
    cost,
    isKnown,
    isKept,
    last,
    stock,
    net: quantity - returned,
  };
});
type Article = (typeof articles)[number];
const byName = (a: Article, b: Article) => inOrder(a.name, b.name) || inOrder(a.sku, b.sku);

/**
 * Builds the rows of the product reports, which differ in what they list and how they sort.
 * `filter` makes a new list, so sorting leaves `articles` as it is, and the rank is given after
 * sorting. Equal rows go by name and then by code, to have one fixed order. The margin is left out
 * unless revenue is above 0.005, which also avoids a division by zero.
 */
const ranked = (isListed: (row: Article) => boolean, order: (a: Article, b: Article) => number) =>
  articles
    .filter(isListed)
    .sort((a, b) => order(a, b) || byName(a, b))
    .map(
      (row, index): Row => [
        index + 1,
        row.sku,
        row.name,
        row.header?.category || "Other",
        row.header?.attributes.unit ?? "",
        row.quantity,
        row.returned,
        roundQty(row.net),
        money(row.revenue),
        row.isKnown ? money(row.cost) : "Incomplete",
        row.isKnown ? money(row.revenue - row.cost) : "Incomplete",
        row.isKnown && row.revenue > 0.005 ? money((100 * (row.revenue - row.cost)) / row.revenue) : "N/A",
        row.isKept ? row.stock : "N/A",
        row.last ?? "No sale in range",
        row.isKnown ? "Complete" : "Historical cost missing",
      ],
    );
/**
 * Compares what `money` makes of the amounts, as the rows show them. Otherwise a tiny remainder of
 * the floating-point sums could decide between two equal amounts, before the name does.
 */
const moneyOrder = (a: Article, b: Article) => money(b.revenue) - money(a.revenue);

/** The markup of instalments whose goods have all come back. */
const markupsBack = (isCounted: (bill: SaleOrder) => boolean) =>
  sum(back, ({ type, originalOrderId }) => {
    // Partial returns give back no markup, and a bill without instalments adds 0. The caller
    // chooses the bills, because payments tell those sold in the period from older ones.
    const bill = billOf(originalOrderId);
    return type === "full" && bill && isCounted(bill) ? bill.installment?.markup : 0;
  });

/** Where the money of each way to pay has come from and gone to. */
const paid = (method: string): [number, number] => {
  const of = (name: string) => sold.filter(({ paymentMethod }) => paymentMethod === name);
  // The part covered by exchange credit is listed under its own method. A bill of 500 with a
  // credit of 200 leaves 300 here; with a credit of 700 it leaves 0, not a negative amount.
  const plain = sum(of(method), ({ total, exchange }) => total - Math.min(total, exchange?.amount ?? 0));
  // What an exchange leaves is paid back when it is settled.
  const cashBack = sum(
    returns.filter(({ exchangeSettledDate, businessDate }) => isIn(exchangeSettledDate ?? businessDate)),
    ({ cashRefund }) => cashRefund,
  );
  // What was refunded on bills of this method beyond the cash handed out. Returns that gave
  // exchange credit are left out, as that credit is counted under "Exchange credit".
  const rest = (name: string) =>
    sum(
      back.filter((record) => billOf(record.originalOrderId)?.paymentMethod === name && record.exchangeCredit == null),
      ({ refundTotal, cashRefund = 0 }) => refundTotal - cashRefund,
    );
  const splits = sum(of("Split"), ({ payments }) => payments?.card);
  // Cash paid on bills of other methods, such as the cash part of a split. Cash bills give 0 here
  // because `plain` already holds their total.
  const counter = sum(sold, ({ paymentMethod, payments }) => (paymentMethod === "Cash" ? 0 : payments?.cash));
  const uncollected = sum(back, ({ cashCorrection }) => cashCorrection);
  // A cash correction lowers what was received and isn't added to the refunds. The net comes out
  // the same, but the two columns would not.
  if (method === "Cash") return [plain + counter - uncollected, cashBack];
  if (method === "Card") return [plain + splits, rest("Card")];
  if (method === "Kissan Card") return [plain, rest("Kissan Card")];
  // A markup that comes back is taken off the received side if its bill was sold in the period,
  // and put on the refunded side if not. With 1,100 on credit, of which 100 is markup, a full
  // return in the same period leaves 1,000 received. `includes` compares objects, which works as
  // `billOf` searches the same list.
  if (method === "Credit account")
    return [
      sum(sold, ({ khata }) => khata?.onKhata) - markupsBack((bill) => sold.includes(bill)),
      sum(back, ({ khataRefund }) => khataRefund) + markupsBack((bill) => !sold.includes(bill)),
    ];
  // Credit that was paid out on settling no longer counts as given. If 500 was given, 200 used on
  // a new bill and 300 paid in cash, received is 200 and refunded 500 - 300 = 200.
  if (method === "Exchange credit")
    return [
      sum(sold, ({ total, exchange }) => Math.min(total, exchange?.amount ?? 0)),
      sum(back, ({ exchangeCredit }) => exchangeCredit) -
        sum(
          returns.filter(
            ({ exchangeCredit, exchangeSettledDate, businessDate }) =>
              exchangeCredit != null && isIn(exchangeSettledDate ?? businessDate),
          ),
          ({ cashRefund = 0, khataRefund = 0 }) => cashRefund + khataRefund,
        ),
    ];
  // Refunds on split and JazzCash bills end up here, which is why JazzCash itself falls through to
  // the last line with 0 refunded.
  if (method === "Refund (method not recorded)") return [0, rest("Split") + rest("JazzCash")];
  return [plain, 0];
};
const METHODS = [
  "Cash",
  "Card",
  "Kissan Card",
  "JazzCash",
  "Credit account",
  "Exchange credit",
  "Refund (method not recorded)",
];

/**
 * The codes don't follow the order of the ids, so a report that sorts or joins by the wrong one
 * shows it.
 */
const codes: Record<string, string> = { 1: "C002", 2: "C001", 3: "C003" };
/**
 * Running balances depend on this order: date with time of entry, then the larger debit, then the
 * id. `toSorted` leaves the year's own list untouched, which other reports read in its stored
 * order.
 */
const account = year.pos_ledger_txns
  .filter(({ party }) => party === "customer")
  .toSorted((a, b) => {
    const [one, other] = [a, b].map(({ date, createdAt }) => `${date}${createdAt}`) as [string, string];
    if (one !== other) return one < other ? -1 : 1;
    return b.debit - a.debit || (a.id < b.id ? -1 : 1);
  });
/**
 * Above 0 the customer owes the shop, below 0 the shop owes the customer. The default "9999" is
 * later as text than any date of the year, so it takes in the whole account.
 */
const balanceOf = (id: string, until = "9999") =>
  money(
    sum(
      account.filter((row) => row.partyId === id && row.date <= until),
      ({ debit, credit }) => debit - credit,
    ),
  );
const nameOf = (id: string) => `Customer ${id}`;
/**
 * The second to last cell is stock times cost, negative when the stock is. Stock Valuation takes
 * cells from here by position, so a new column has to be skipped there too.
 */
const stockRow = ({ header, sku, stock, id }: Article): Row => {
  const { cost = 0, price = 0, lowStockLimit = 0 } = variants.find((variant) => variant.id === id) ?? {};
  return [sku, called(id), header?.attributes.unit ?? "", stock, lowStockLimit, cost, money(stock * cost), price];
};
const kept = articles.filter(({ isKept }) => isKept);
const bought = year.pos_purchases.filter(({ date }) => isIn(date));

/**
 * The type asks for an entry for each report name, so a new report doesn't compile without its
 * expected rows. They are functions, worked out when compared, and leave out the heading row.
 * Cells stand in the order of the report's columns.
 */
const EXPECTED: Record<ReportName, () => Row[]> = {
  "Sales Register": () =>
    sold.map((order) => [
      dayOf(order),
      order.id,
      order.customerName ?? "Walk-in",
      sellerOf(order),
      order.paymentMethod,
      {
        completed: "Completed",
        partially_returned: "Partially Returned",
        fully_returned: "Fully Returned",
        returned: "",
      }[order.status],
      order.subtotal,
      order.discount,
      order.tax,
      order.total,
    ]),
  "Returns Register": () =>
    back.map((row) => [
      row.businessDate ?? "",
      row.id,
      row.originalOrderId,
      "",
      "Changed mind",
      row.refundTotal,
      row.returnedTax ?? 0,
    ]),
  "Daily Sales Report": () => takings((day) => day),
  "Monthly Sales Report": () => takings((day) => day.slice(0, 7)),
  "Sales by Cashier": () => takings((_day, seller) => seller),
  "Profit & Loss": () => {
    const [gross, refunds] = [sum(sold, ({ total }) => total), sum(back, ({ refundTotal }) => refundTotal)];
    const tax = sum(sold, (order) => order.tax) - sum(back, ({ returnedTax }) => returnedTax);
    const cost = sum(articles, (row) => row.cost);
    // Takes off the markup of full returns in the period whatever the day of their bill, unlike
    // the payments, which put older bills on the other side.
    const markup = sum(sold, ({ installment }) => installment?.markup) - markupsBack(() => true);
    const spent = sum(
      year.pos_expenses.filter(({ date }) => isIn(date)),
      ({ amount }) => amount,
    );
    const net = gross - refunds - tax;
    // Titles are matched by position, so both lists must keep the same order. With sales of 1,150,
    // refunds of 115 and net tax of 135, net sales are 900; a cost of 500, expenses of 100 and a
    // markup of 50 leave a profit of 350.
    const amounts = [gross, refunds, gross - refunds, tax, net, cost, markup, spent, net - cost - spent + markup];
    const titles =
      "Sales including tax|Refunds including tax|Net sales including tax|Net tax|Net sales excluding tax|Net cost of goods sold|Installment markup|Expenses|Net profit";
    return [
      ...titles.split("|").map((title, index) => [title, money(amounts[index] ?? 0)]),
      ["Cost completeness", "Incomplete: historical cost missing"],
    ];
  },
  "Product Performance": () =>
    ranked(
      (row) => row.quantity > 0 || row.returned > 0,
      (a, b) => b.net - a.net || moneyOrder(a, b),
    ),
  "Best Selling Products": () =>
    ranked(
      (row) => row.quantity > 0,
      (a, b) => b.net - a.net || moneyOrder(a, b),
    ),
  "Least Selling Products": () =>
    ranked(
      (row) => row.quantity > 0,
      (a, b) => a.net - b.net || moneyOrder(a, b),
    ),
  "Unsold Products": () =>
    ranked(
      (row) => row.isKept && row.quantity === 0,
      () => 0,
    ),
  "Product Profitability": () =>
    ranked(
      (row) => row.quantity > 0 || row.returned > 0,
      (a, b) => Number(b.isKnown) - Number(a.isKnown) || money(b.revenue - b.cost) - money(a.revenue - a.cost),
    ),
  "Product Returns": () =>
    ranked(
      (row) => row.returned > 0,
      (a, b) => b.returned - a.returned,
    ),
  "Sales by Product": () => {
    // Sale lines come before returned ones, and the set keeps the order in which articles first
    // appear. That is the order expected of the rows, since this report isn't sorted.
    const met = [...sold.flatMap(({ items }) => items), ...back.flatMap(({ items }) => items)].map(
      ({ productId }) => productId,
    );
    return [...new Set(met)].map((id) => {
      const row = articles.find((article) => article.id === id);
      // The name passed in replaces that of the catalogue: this report calls goods what they were
      // called on the bill.
      return [row?.sku ?? "", called(id, `Sold ${row?.sku}`), roundQty(row?.net ?? 0), money(row?.revenue ?? 0)];
    });
  },
  "Sales by Category": () =>
    [...new Set(articles.filter((row) => row.quantity || row.returned).map(({ header }) => header?.category ?? ""))]
      .sort(inOrder)
      .map((category) => {
        const rows = articles.filter(({ header }) => header?.category === category);
        // Adds up amounts that went through `money` for each article, so that a category equals
        // the sum of its articles as shown.
        return [category, roundQty(sum(rows, ({ net }) => net)), money(sum(rows, ({ revenue }) => money(revenue)))];
      }),
  "Payment Methods Report": () =>
    METHODS.map((method) =>
      [method, ...paid(method), paid(method)[0] - paid(method)[1]].map((cell) =>
        typeof cell === "number" ? money(cell) : cell,
      ),
    ),
  "Stock Summary": () => kept.map(stockRow),
  "Low Stock Report": () => kept.filter(({ stock }) => stock <= 5).map(stockRow),
  "Stock Valuation": () => {
    const rows = kept.map((row) => {
      const [sku = "", name = "", unit = "", stock, , cost, , price] = stockRow(row);
      // Stock below zero is shown but worth nothing. At -3 pieces with a cost of 40 the row says
      // -3 and 0, and the total of units below counts it as 0 too.
      const lying = Math.max(0, Number(stock));
      return [sku, name, unit, Number(stock), Number(cost), lying * Number(cost), Number(price), lying * Number(price)];
    });
    const units = sum(rows, ([, , , stock]) => Math.max(0, Number(stock)));
    return [
      ...rows,
      ["", "Total", "", units, "", sum(rows, (row) => Number(row[5])), "", sum(rows, (row) => Number(row[7]))],
    ];
  },
  "Stock Movement": () =>
    year.pos_stock_moves
      .filter(({ date }) => isIn(date))
      .map(({ date, productId, type, qty, documentId = "" }) => {
        const row = articles.find(({ id }) => id === productId);
        return [date, productId, row?.sku ?? "", row?.name ?? "", type, qty, documentId, "", "Sana"];
      }),
  "Purchase Summary": () =>
    bought.map((row) => [
      row.date,
      row.id,
      row.invoice,
      row.supplier,
      row.status,
      "Credit",
      row.items[0]?.qty ?? 0,
      row.totalCost,
    ]),
  "Purchase by Supplier": () => {
    // Purchases in any other state are left out here, though Purchase Summary lists them.
    const received = bought.filter(({ status }) => status === "Received");
    return [...new Set(received.map(({ supplierId }) => supplierId))].map((id) => {
      const mine = received.filter(({ supplierId }) => supplierId === id);
      return [String(id), mine[0]?.supplier ?? "", mine.length, sum(mine, ({ totalCost }) => totalCost)];
    });
  },
  "Purchase Payment Report": () => supplierPayments(),
  "Customer List": () =>
    ["1", "2"].map((id) => {
      // Goes by the orders of the whole year, not by those of the period, as does the balance
      // below. That balance fills one of two columns: 300 gives 300 and 0, while -50 gives 0 and
      // 50.
      const total = sum(
        orders.filter(({ customerId }) => customerId === id),
        (order) => order.total,
      );
      const balance = balanceOf(id);
      return [
        codes[id] ?? "",
        nameOf(id),
        `0300${id}`,
        "",
        "",
        "",
        money(total + Number(id) * 100),
        Math.max(0, balance),
        Math.max(0, -balance),
      ];
    }),
  "Customer Ledger": () => {
    // Customers with entries before the period get an opening row. For the others `balanceOf`
    // finds nothing up to the eve, so their running balance starts at 0.
    const before = account.filter(({ date }) => date < PERIOD.from);
    const rows = account.filter(({ date }) => isIn(date));
    const eve = "2025-03-09";
    return [
      ...[...new Set(before.map(({ partyId }) => partyId))].map((id) => [
        ...[
          PERIOD.from,
          codes[id] ?? "",
          nameOf(id),
          "",
          "opening",
          "Balance before selected range",
          0,
          0,
          balanceOf(id, eve),
        ],
      ]),
      ...rows.map((row, place) => {
        // The running balance is that of one customer: of the rows up to and including this one,
        // only that customer's own are added to the opening balance.
        const own = rows.slice(0, place + 1).filter(({ partyId }) => partyId === row.partyId);
        const balance = balanceOf(row.partyId, eve) + sum(own, ({ debit, credit }) => debit - credit);
        const { date, partyId, refNo, type, description, debit, credit } = row;
        return [date, codes[partyId] ?? "", nameOf(partyId), refNo, type, description, debit, credit, money(balance)];
      }),
    ];
  },
  "Outstanding Balances": () =>
    [...new Set(account.map(({ partyId }) => partyId))].map((id) => {
      const balance = balanceOf(id, PERIOD.to);
      return [PERIOD.to, codes[id] ?? "", nameOf(id), `0300${id}`, Math.max(0, balance), Math.max(0, -balance)];
    }),
  "Collection Report": () => {
    const rows = account.filter(({ id, date }) => id.startsWith("RCV-") && isIn(date));
    // A receipt whose id also stands among the cash transactions went through the bank; without
    // such an entry it counts as cash.
    const methodOf = (id: string) => (year.pos_cash_txns.some((entry) => entry.id === id) ? "bank" : "cash");
    return [
      ...rows.map(({ id, date, partyId, credit }) => [
        date,
        codes[partyId] ?? "",
        nameOf(partyId),
        "",
        methodOf(id),
        credit,
      ]),
      ["", "", "Total", "", `${rows.length} payments`, sum(rows, ({ credit }) => credit)],
    ];
  },
  "Expenses Report": () =>
    year.pos_expenses
      .filter(({ date }) => isIn(date))
      .map(({ date, category, amount }) => [date, category, "", "cash", amount]),
  "Product Rate List": () =>
    kept
      .filter(({ header }) => header?.status === "Active")
      .sort((a, b) => inOrder(a.header?.name ?? "", b.header?.name ?? ""))
      .map(({ id, sku, stock, header }) => {
        // The rate is the price less the discount. An empty barcode gives way to the article's
        // code, as `||` passes over empty text too.
        const { price = 0, discount = 0, barcode, attributes } = variants.find((variant) => variant.id === id) ?? {};
        const unit = header?.attributes.unit || "piece / pack";
        return [
          header?.name ?? "",
          attributes?.size ?? "",
          barcode || sku,
          price - discount,
          unit,
          stock > 0 ? "In stock" : "Out of stock",
          header?.brand ?? "",
        ];
      }),
};

/**
 * Payments to suppliers come from two lists: the cash transactions, and ledger payments that have
 * no entry there. With a supplier's id it gives that supplier's alone. The ledger is filtered once
 * for both kinds of row, which keeps them in the order of the ledger.
 */
function supplierPayments(supplierId?: number): Row[] {
  // Payment and purchase share all but the first letter of their ids, so C12 is traced to the
  // supplier of P12.
  const supplierOf = (place: string) => year.pos_purchases.find(({ id }) => id === `P${place}`)?.supplierId;
  const entries = year.pos_cash_txns.filter(({ id, date }) => id.startsWith("C") && isIn(date));
  const rows = year.pos_ledger_txns.filter(
    ({ id, type, date }) => type === "payment" && id.startsWith("L") && isIn(date),
  );
  // A ledger payment whose id was already found among the cash entries is the same payment, and
  // listing it would count it twice.
  const alone = year.pos_ledger_txns.filter(
    ({ id, type, date }) =>
      type === "payment" && id.startsWith("C") && isIn(date) && !entries.some((entry) => entry.id === id),
  );
  // By supplier id. Ids 2 and 3 have the same name on purpose of the test on filters: a report
  // that picks by name would mix their payments.
  const names = ["", "Engro New", "Fatima", "Fatima"];
  const wanted = (id: string) => !supplierId || supplierOf(id.slice(1)) === supplierId;
  return [
    ...entries
      .filter(({ id }) => wanted(id))
      .map(({ date, documentId = "", party = "", amount }) => [date, documentId, party, "bank", amount, 0]),
    ...year.pos_ledger_txns
      .filter((row) => [...rows, ...alone].includes(row) && wanted(row.id))
      .map(({ date, refNo, partyId, debit }) => [date, refNo, names[Number(partyId)] ?? "", "unspecified", debit, 0]),
  ];
}

const byMethod = (rows: readonly Row[]) => rows.toSorted((a, b) => inOrder(String(a[0]), String(b[0])));

const NARROWED: [ReportName, ReportFilters, () => Row[]][] = [
  // Whatever the supplier was called when it was paid, and whoever has the same name.
  ["Purchase Payment Report", { supplierId: "1" }, () => supplierPayments(1)],
  ["Purchase Payment Report", { supplierId: "3" }, () => supplierPayments(3)],
  ["Sales by Cashier", { cashier: "Sana" }, () => EXPECTED["Sales by Cashier"]().filter(([name]) => name === "Sana")],
  ["Sales by Category", { category: "Tea" }, () => EXPECTED["Sales by Category"]().filter(([name]) => name === "Tea")],
  ["Stock Movement", { productId: "41" }, () => EXPECTED["Stock Movement"]().filter(([, id]) => id === 41)],
];

// Runs the same comparison on both ways to read the records. The shop is opened inside the test by
// a function, because `openStored` registers its closing with the running test.
test.each<[string, () => ShopRecords]>([
  ["records at hand", () => atHand],
  ["the shop's database", () => openStored().shop],
])("every report of a made-up year equals separate arithmetic, on %s", (_from, openShop) => {
  const data = openShop().data(PERIOD);
  const whole = Object.entries(EXPECTED).map(([name, expected]) => [name as ReportName, {}, expected] as const);
  expect(whole).toHaveLength(28);
  for (const [name, filters, expected] of [...whole, ...NARROWED]) {
    const rows = buildReport(name, data, filters).rows.slice(1);
    // Two empty lists would be equal and prove nothing, so each report must have rows.
    // `expect.soft` lets the loop go on after a failure and tell of the other reports as well.
    expect.soft(rows.length, name).toBeGreaterThan(0);
    // The methods come in the order in which they come up.
    const order = name === "Payment Methods Report" ? byMethod : (given: readonly Row[]) => given;
    expect.soft(order(rows), `${name} ${JSON.stringify(filters)}`).toEqual(order(expected()));
  }
});

test("the reports, the day close, the sales history and the dashboard tell the same of each day", () => {
  const { database, shop } = openStored();
  const days = new Set([...orders.map(dayOf), ...returns.map(({ businessDate = "" }) => businessDate)]);
  // Makes sure that the loop below has days to check; with an empty year it would pass without
  // comparing anything.
  expect(days.size).toBeGreaterThan(250);
  for (const day of days) {
    const period = { from: day, to: day };
    const close = dayTotalSummary(day, orders, returns);
    const { gross, refunds, transactions, revenue, markup } = summarizeSales(shop.data(period));
    expect([gross, refunds, revenue].map(money)).toEqual([close.total, close.refunded, close.net]);

    const payments = new Map(paymentTotals(shop.data(period)).map((total) => [total.method, total]));
    // The markup isn't part of revenue, yet customers pay it, so the payments of a day exceed its
    // revenue by just that much.
    expect(money(sum([...payments.values()], ({ net }) => net))).toBe(money(revenue + markup));
    const received = (method: string) => payments.get(method)?.received ?? 0;
    expect([received("Cash"), received("Card"), received("Credit account"), received("Exchange credit")]).toEqual([
      close.cash,
      close.card,
      close.credit,
      close.exchangeUsed,
    ]);
    const refunded = (method: string) => payments.get(method)?.refunded ?? 0;
    expect([refunded("Cash"), refunded("Credit account")]).toEqual([
      close.returnedCash,
      money(close.returnedKhata + close.returnedMarkup),
    ]);

    // The history finds no bill that has neither a business date nor a time.
    if (orders.some((order) => dayOf(order) === day && !order.businessDate)) continue;
    const dashboard = dashboardFigures(shop.dashboard(day), day);
    const history = database.salesSums("pos_completed_orders", { businessFrom: day, businessTo: day });
    expect([dashboard.rangeTotal, transactions]).toEqual([history.total, close.bills]);
  }
});

test("nobody is asked to collect from a customer who was deleted by then", () => {
  const listed = (to: string) =>
    buildReport("Outstanding Balances", atHand.data({ from: "", to }), {})
      .rows.slice(1)
      .map(([, , name]) => name);
  const [gone] = year.pos_customers.filter(({ deletedAt }) => deletedAt === "2025-09-01").map(({ name }) => name);
  // The customer is listed up to the day before the deletion and gone from that day on. An empty
  // `to` sets no end, so the deletion counts there too.
  expect(["2025-08-31", "2025-09-01", ""].map((to) => listed(to).includes(gone as string))).toEqual([
    true,
    false,
    false,
  ]);
});

test("a price list tells the colours of a shirt apart", () => {
  const shirt = (id: number, color: string) => ({ id, productId: 1, sku: `S${id}`, attributes: { size: "M", color } });
  const lists: object = {
    pos_products: [{ id: 1, name: "Shirt", status: "Active", attributes: {} }],
    pos_variants: [shirt(1, "White"), shirt(2, "Blue"), shirt(3, "")],
  };
  const shop = shopAtHand(<Key extends ListKey>(key: Key) => (lists as never as Record<Key, never>)[key] ?? [], NOW);
  const [, ...rows] = buildReport("Product Rate List", shop.data({ from: "", to: "" }), {}).rows;
  expect(rows.map(([, variant]) => variant)).toEqual(["M / White", "M / Blue", "M"]);
});

test("a profit is incomplete where nobody knows what the goods had cost, as without a buying price", () => {
  const line = { cartId: "1", productId: null, name: "Tea", sku: "1", quantity: 1 };
  const sold = (cost: number | null, price = 100) => [{ ...line, cost, price }];
  // The first value says whether the cost is expected to be missing. A cost of 0 is believed if
  // the price is 0 as well, but not at a price of 100. A bill without lines is incomplete if it
  // has a total, and complete at 0.
  const bills: [isMissing: boolean, items: SaleOrder["items"], total?: number][] = [
    [false, sold(60)],
    [false, sold(0, 0)],
    [true, sold(0)],
    [true, sold(null)],
    // A list of bills says nothing of the goods.
    [true, []],
    [false, [], 0],
  ];
  const orders = bills.map(([, items, total = 100], index) => {
    const businessDate = `2026-01-0${index + 1}`;
    const amounts = { total, subtotal: total, discount: 0, tax: 0, paymentMethod: "Cash" };
    return { id: `B${index}`, businessDate, time: `${businessDate}T08:00:00Z`, status: "completed", items, ...amounts };
  }) as unknown as SaleOrder[];
  const returns = orders.flatMap(({ id, items }, index) => {
    const back = { id: `R${index}`, originalOrderId: id, type: "full", refundTotal: 100, businessDate: "2026-02-01" };
    // The first three bills come back, on one day a month later, so the bills' own days stay free
    // of returns. The third had a cost of 0 at a price of 100, which makes that day incomplete.
    return items.length > 0 && index < 3 ? [{ ...back, items: [{ ...items[0], returnQty: 1 }] }] : [];
  });
  const lists = { pos_completed_orders: orders, pos_returns: returns };
  const database = openTestShop({ clock: () => NOW });
  database.setMany(Object.fromEntries(Object.entries(lists).map(([key, rows]) => [key, JSON.stringify(rows)])));
  const connection = new SqliteDatabase(database.file, { readonly: true });
  onTestFinished(() => void connection.close());
  const records = shopAtHand(<Key extends ListKey>(key: Key) => (lists as never as Record<Key, never>)[key] ?? [], NOW);
  for (const shop of [records, reportedShop(connection, NOW, atHand.table)]) {
    const isMissing = (day: string) => summarizeSales(shop.data({ from: day, to: day })).missingCost;
    expect(orders.map(({ businessDate = "" }) => isMissing(businessDate))).toEqual(bills.map(([missing]) => missing));
    expect(isMissing("2026-02-01")).toBe(true);
    // The lines have the same code and no product id, so the first entry stands for them together.
    // The bills up to 2 January have believable costs; the one of the 3rd makes the sum
    // incomplete.
    const isGoodsMissing = (to: string) => shop.data({ from: "2026-01-01", to }).goodsSold()[0]?.missingCost;
    expect([isGoodsMissing("2026-01-02"), isGoodsMissing("2026-01-03")]).toEqual([false, true]);
  }
});
