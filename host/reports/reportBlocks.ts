/*
 * Turns the figures of a reported day into titled blocks of ready text. For each chosen section,
 * reportBlocks calls its builder in BLOCKS with the same day, and the builder returns label and
 * value lines, a table, a note or a mix of them. Most figures arrive worked out; discounts, counts
 * and rankings are derived here from the day's lists. The builders keep no state and leave the day
 * as it is, so sections don't depend on each other.
 */
import { momentText } from "../../shared/day/dateText";
import { isolated } from "../../shared/isolated";
import { grouped, howMany } from "../../shared/money/grouped";
import { money, wholeRupees } from "../../shared/money/money";
import { formatQty, isLoose } from "../../shared/money/quantities";
import { rupees } from "../../shared/money/rupees";
import type { SaleOrder } from "../../shared/records/sale";
import { DAILY_EMAIL_SECTIONS, type ReportSection, type ReportSections } from "../../shared/reports/reportSections";
import { isOrderCancellation } from "../../shared/sale/cancellations";
import { soldName } from "../../shared/sale/soldVariant";
import { EVERY_TENDER, TENDERS } from "../../shared/sale/tenders";
import type { ShopDrawers } from "./countedDrawers";
import type { ReportedDay } from "./reportedDay";

/** A section of the report as people read it, whether as a text, on paper or in a picture. */
export interface ReportBlock {
  title: string;
  lines: readonly (readonly [label: string, value: string])[];
  /** The first column names what the row is about; the others are figures. */
  table?: { titles: readonly string[]; rows: readonly (readonly string[])[] };
  /** On paper it needs the whole width. */
  isWide?: true;
  /**
   * Says what the figures alone would leave open, such as why a table is empty or cut short.
   */
  note?: string;
}

/** A long list would bury the rest. */
const LISTED_ALERTS = 15;
const TOP_ITEMS = 5;

/**
 * The amount stays a number until amounts() formats it, so that someAmounts() can still compare it
 * with 0. Counts skip this type and go into the lines as text.
 */
type Line = readonly [label: string, amount: number];

/**
 * Starts from 0, so an empty list gives 0. The sum goes through money() once, after adding, not
 * row by row.
 */
const total = <Row>(rows: readonly Row[], amount: (row: Row) => number): number =>
  money(rows.reduce((sum, row) => sum + amount(row), 0));

const amounts = (...lines: Line[]) => lines.map(([label, amount]) => [label, rupees(amount)] as const);
/** Leaves out what did not happen. */
const someAmounts = (...lines: Line[]) => amounts(...lines.filter(([, amount]) => amount !== 0));

/** Whoever adds up the reports takes this in place of the sum above it. */
export const NEW_PART = "Not in earlier reports";
/**
 * With 1000 now and 800 told before, the line says 200. Without an earlier figure there is no
 * line, but a told 0 does give one, hence the check for undefined.
 */
const newOf = (sum: number, told: number | undefined): Line[] => (told === undefined ? [] : [[NEW_PART, sum - told]]);

/**
 * The title is left out because reportBlocks() sets it.
 */
type Described = Omit<ReportBlock, "title">;

/**
 * The Record type makes the compiler ask for a builder as soon as a section is added. Builders
 * give money that leaves a minus sign where it stands among income, as with returns under sales,
 * but not where the section is about that money itself.
 */
const BLOCKS: Record<ReportSection, (day: ReportedDay) => Described> = {
  sales: ({ summary, figures, told }) => ({
    lines: [
      ["Bills", String(summary.bills)],
      ...amounts(
        ["Total sale", summary.total],
        ...newOf(summary.total, told?.total),
        ["Returns", -summary.refunded],
        ["Net sale", summary.net],
      ),
      ...someAmounts(["Average bill", wholeRupees(figures.average)]),
    ],
  }),

  // Cancelled bills are a part of the returns counted in the line above them, not an addition to
  // them.
  returns({ summary, returns }) {
    const cancelled = returns.filter(isOrderCancellation);
    return {
      lines: [
        ["Returns", String(summary.returns)],
        ["Of these, cancelled bills", String(cancelled.length)],
        ...amounts(["Value returned", summary.refunded]),
        ...someAmounts(
          ["Paid back in cash", summary.returnedCash],
          ["Taken off customer accounts", summary.returnedKhata],
          ["Given as exchange credit", summary.returnedExchange],
          ["Cancelled unpaid", summary.cancelledUnpaid],
          ["Paid back in other ways", summary.returnedOther],
          ["Without a receipt", summary.noReceiptTotal],
          ["Besides, markup no longer owed", summary.returnedMarkup],
        ),
      ],
    };
  },

  billChanges({ sales }) {
    const edited = sales.filter(({ billEdits }) => billEdits?.length);
    const lines = sales.flatMap(({ items = [] }) => items);
    // Discounts are per unit, and an item's discount includes its trade offer. With a discount of
    // 10, 4 of it a trade offer, and a quantity of 3, offers are 12 and item discounts 30 - 12 =
    // 18. Without the subtraction the 12 would be told twice.
    const offers = total(lines, ({ tradeDiscount = 0, quantity }) => tradeDiscount * quantity);
    return {
      lines: [
        ...amounts(
          ["Discounts on bills", total(sales, ({ discount = 0 }) => discount)],
          ["Discounts on items", total(lines, ({ discount = 0, quantity }) => discount * quantity) - offers],
          ["Trade offers", offers],
        ),
        ["Edited bills", String(edited.length)],
      ],
      table: edited.length > 0 ? editedBills(edited) : undefined,
    };
  },

  // Ways of paying that nobody used are left out, so a day without bills can end up with no lines
  // at all; the note then explains the gap.
  payments: ({ summary }) => ({
    lines: someAmounts(
      ...EVERY_TENDER.map((tender): Line => [TENDERS[tender].name, summary[tender]]),
      ["Credit (customer accounts)", summary.credit],
      ["Markup in it, beyond the total sale", summary.markup],
      ["Exchange credit used", summary.exchangeUsed],
    ),
    note: summary.bills === 0 ? "Nothing was sold." : undefined,
  }),

  // The day holds either one drawer or the drawers of several PCs; only the latter has "open", and
  // it becomes a table instead. Cash out includes the supplier payments, so these are taken off
  // it: 300 to suppliers within 500 leaves -200 as other cash out. Until there is a close, the
  // counted cash and its balance are missing rather than 0.
  drawer({ drawer, close, summary }) {
    if ("open" in drawer) return shopDrawers(drawer);
    const { opening, cashSales, cashReceived, cashExpenses, supplierPayments, cashOut, refunds, expected } = drawer;
    const { counted, difference = 0 } = close ?? {};
    return {
      lines: [
        ...amounts(["Opening cash", opening], ["Cash sales", cashSales]),
        ...someAmounts(
          ["Cash received", cashReceived],
          ["Expenses", -cashExpenses],
          ["Supplier payments", -supplierPayments],
          ["Other cash out", money(supplierPayments - cashOut)],
          ["Cash refunds", -refunds],
        ),
        ...amounts(["Expected cash", expected]),
        ...(counted === undefined ? [] : amounts(["Counted cash", counted], [balanceName(difference), difference])),
      ],
      // Whoever counts twice a day has counted part of the date before, which else seems to be missing.
      note:
        cashSales === summary.cash
          ? undefined
          : `Cash sales are those since the last Day Close. Those of the day come to ${rupees(summary.cash)}.`,
    };
  },

  // Tax is taken off the revenue before costs, and markup has a line of its own. The profit is not
  // added up from these lines but comes ready from the figures.
  profit: ({ figures, told }) => ({
    lines: [
      ...amounts(["Net sale without tax", figures.revenue - figures.tax], ["Cost of goods", -figures.cost]),
      ...someAmounts(["Instalment markup", figures.markup]),
      ...amounts(["Expenses", -figures.expenses], ["Profit", figures.profit], ...newOf(figures.profit, told?.profit)),
    ],
    note: figures.missingCost ? "Some goods have no cost, so the profit looks higher than it is." : undefined,
  }),

  credit: ({ summary, credit }) => ({
    lines: [
      ...amounts(["Sold on credit", summary.credit], ["Received from customers", credit.received]),
      [`Owed by ${howMany(credit.debtors, "customer")} now`, rupees(credit.owed)],
    ],
  }),

  // Stock of 0 or below counts as out, the other alerts as low. With 20 alerts, both counts cover
  // all 20, the table shows the first 15 and the note tells of 5 more.
  stock({ stock }) {
    const out = stock.filter((alert) => alert.stock <= 0).length;
    const more = stock.length - LISTED_ALERTS;
    return {
      lines: [
        ["Out of stock", String(out)],
        ["Low stock", String(stock.length - out)],
      ],
      table: stock.length > 0 ? alertRows(stock.slice(0, LISTED_ALERTS)) : undefined,
      note: more > 0 ? `And ${grouped(more)} more. The shop's inventory lists them all.` : undefined,
    };
  },

  topItems({ items }) {
    // The filter makes a new array, which the sort below may then reorder in place without
    // touching the day's items.
    const sold = items.filter((item) => item.sold > 0);
    // Ranks by what stayed sold: 10 sold with 6 returned comes after 5 sold with none returned.
    // Equal quantities give 0, which lets the revenue decide.
    const top = sold.sort((a, b) => b.sold - b.returned - (a.sold - a.returned) || b.revenue - a.revenue);
    return {
      lines: [],
      table: {
        titles: ["Item", "Quantity", "Sale"],
        rows: top
          .slice(0, TOP_ITEMS)
          .map(({ name, unit, ...item }) => [
            isolated(name),
            formatQty(item.sold - item.returned, unit),
            rupees(item.revenue),
          ]),
      },
      note: sold.length === 0 ? "Nothing was sold." : undefined,
    };
  },

  cashiers: ({ cashiers }) => ({
    lines: [],
    table: {
      titles: ["Cashier", "Bills", "Sale", "Returned"],
      rows: cashiers
        .toSorted((a, b) => b.sales - a.sales)
        .map(({ name, invoices, sales, refunds }) => [name, String(invoices), rupees(sales), rupees(-refunds)]),
    },
    note: cashiers.length === 0 ? "Nothing was sold." : undefined,
  }),

  // Lines are joined into one cell per bill. A time or customer that is missing is dropped along
  // with its separator, and a bill without a payment method is shown as cash.
  bills: ({ sales }) => ({
    lines: [],
    isWide: true,
    table: {
      titles: ["Bill", "Items", "Payment", "Total"],
      rows: sales.map((sale) => [
        [sale.id, timeOf(sale), sale.customerName].filter(Boolean).join(" · "),
        (sale.items ?? [])
          .map((line) => `${isolated(soldName(line))} × ${formatQty(line.quantity, line.unit, isLoose(line))}`)
          .join(", "),
        sale.paymentMethod || "Cash",
        rupees(sale.total),
      ]),
    },
  }),
};

/** The sections of a report that somebody gets, in their order. */
export function reportBlocks(day: ReportedDay, sections: ReportSections): ReportBlock[] {
  // The order is that of DAILY_EMAIL_SECTIONS, whatever the order of keys in the choice.
  return DAILY_EMAIL_SECTIONS.filter(({ key }) => sections[key]).map(({ key, label }) => ({
    title: key === "bills" ? "Bills" : label,
    ...BLOCKS[key](day),
  }));
}

/**
 * Counted drawers get a row each, while PCs still open have no count to show and are only named in
 * the note. If none is counted, there is no table.
 */
function shopDrawers({ counted, open }: ShopDrawers): Described {
  const rows = counted.map(({ pc, user, since, closedAt, ...drawer }) => {
    const names = [pc, user].flatMap((name) => (name ? isolated(name) : [])).join(" · ");
    return [
      [names, periodText(since, closedAt)].filter(Boolean).join(", "),
      ...[drawer.expected, drawer.counted, drawer.difference].map((amount) => rupees(amount)),
    ];
  });
  return {
    lines: [],
    table: rows.length > 0 ? { titles: ["PC", "Expected", "Counted", "Difference"], rows } : undefined,
    note: open.length > 0 ? `Not closed yet: ${open.join(", ")}.` : undefined,
  };
}

/** "6 Jan, 2:08 pm to 7 Jan, 2:08 pm": by it a shortage is known again in the next report. */
const periodText = (...times: readonly (string | undefined)[]) =>
  times.flatMap((time) => (Number.isNaN(Date.parse(time ?? "")) ? [] : momentText(time as string))).join(" to ");

/** As on the Day Close screen, nobody is asked about paisa. */
function balanceName(difference: number): string {
  // Comes first, so that a few paisa which make 0 whole rupees are called neither a shortage nor
  // an excess. A difference of -50 goes on to "Shortage".
  if (wholeRupees(difference) === 0) return "Difference";
  return difference < 0 ? "Shortage" : "Excess";
}

const alertRows = (alerts: ReportedDay["stock"]) => ({
  titles: ["Item", "Left"],
  rows: alerts.map(({ name, stock }) => [isolated(name), formatQty(stock)]),
});

/**
 * Gives a row per edit, not per bill: a bill changed twice appears twice, each time with the net
 * before and after that edit.
 */
const editedBills = (sales: readonly SaleOrder[]) => ({
  titles: ["Edited bill", "Before", "After"],
  rows: sales.flatMap(({ id, billEdits = [] }) =>
    billEdits.map(({ user, reason, oldNet, net }) => [
      [id, user, reason].filter(Boolean).join(" · "),
      rupees(oldNet),
      rupees(net),
    ]),
  ),
});

/**
 * No time zone is given, so times are those of the machine that makes the report.
 */
const clock = new Intl.DateTimeFormat("en-US", { hour: "numeric", minute: "2-digit" });

function timeOf({ time }: SaleOrder): string {
  // Formatting an invalid date would throw and cost the whole report, so an unreadable time
  // becomes an empty text, which the bill's cell leaves out.
  const moment = new Date(time);
  return Number.isNaN(moment.getTime()) ? "" : clock.format(moment);
}
