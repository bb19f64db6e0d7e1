/*
 * Answers each question about figures by its name: a table holds one function per name, and
 * answerFigures looks it up and hands over the shop's records with what was asked. Questions that
 * are answered a page at a time get their rows through shop.table, under a key made of whatever
 * shapes those rows, and pageOf cuts the page. Named reports go through askedTable, which also
 * applies a search; wholeTable uses the same route for files.
 */
import type {
  FigureAnswer,
  FigureAsked,
  FigureName,
  FileAsked,
  FilePiece,
  PageAsked,
  ReportAsked,
  RowsPage,
} from "../bridge/figureMethods";
import { money } from "../money/money";
import { dashboardFigures } from "./dashboard/dashboardFigures";
import { reportDay, reportInRange, sumOf } from "./figures/reportRecords";
import type { LongTable } from "./longTable";
import { stockMovement } from "./movements/stockMovement";
import { namedTable, tableTitle } from "./namedTable";
import { analysis, claims, movedStock, samples, soldIn, soldPesticides, traceBatch } from "./registers";
import type { ReportCell, ReportPeriod } from "./reportFile";
import type { ShopRecords } from "./shopRecords";
import { categoryShares, overview } from "./tabs/overview";
import { prescriptions } from "./tabs/prescriptions";
import { purchaseFigures } from "./tabs/purchaseFigures";
import { reportChoices } from "./tabs/reportChoices";
import { sizeFigures } from "./tabs/sizeFigures";
import { stockFigures } from "./tabs/stockFigures";

/**
 * Ties each name to its own question and answer, so a name in FigureName without an entry here
 * fails to compile.
 */
type Answers = {
  readonly [Name in FigureName]: (shop: ShopRecords, asked: FigureAsked<Name>) => FigureAnswer<Name>;
};

/** Everything that the figures can be asked. */
const ANSWERS: Answers = {
  overview: (shop, period) => overview(shop.data(period), shop.today),
  categories: (shop, period) => categoryShares(shop.data(period)),
  expenses: expenseFigures,
  inventory: (shop) => stockFigures(shop.data({ from: "", to: "" }).products, shop.today),
  purchases: (shop, period) => purchaseFigures(shop.data(period).purchases, period),
  sizes: (shop, period) => sizeFigures(shop.data(period), shop.sizes),
  // The page and its size are taken out first, so that the key holds the period alone and is the
  // same for every page.
  prescriptions(shop, { page, pageSize, ...period }) {
    const { rows } = shop.table(["prescriptions", period], () => ({
      head: null,
      rows: prescriptions(shop.data(period)),
    }));
    return pageOf(rows, { page, pageSize });
  },
  report(shop, { page, pageSize, ...asked }) {
    const { head, rows } = askedTable(shop, asked);
    // The count from pageOf is of the rows that the search leaves, the total of those before it:
    // with 12 matches among 200 rows, 12 and 200.
    const total = asked.search ? askedTable(shop, { ...asked, search: "" }).rows.length : rows.length;
    return { ...pageOf(rows, { page, pageSize }), columns: head, total };
  },
  reportChoices(shop, period) {
    const data = shop.data(period);
    const cashiers = new Set<string>();
    for (const { cashier } of data.sales(["cashier"])) cashiers.add(cashier ?? "");
    return reportChoices(data, [...cashiers]);
  },
  dashboard: (shop, { today }) => dashboardFigures(shop.dashboard(today), today),
  pesticideRegister(shop, { page, pageSize, ...period }) {
    const { rows } = shop.table(["pesticides", period], () => ({
      head: null,
      rows: soldPesticides(shop.data(period)),
    }));
    return pageOf(rows, { page, pageSize });
  },
  stockRegister: movedStock,
  batchTrace(shop, { page, pageSize, batch }) {
    // Everything but the rows is kept as the head, which is spread into the answer beside the
    // page.
    const { head, rows } = shop.table(["batch", batch], () => {
      const { rows, ...head } = traceBatch(shop, batch);
      return { head, rows };
    });
    return { ...head, ...pageOf(rows, { page, pageSize }) };
  },
  companyClaims: (shop, period) => claims(shop.data(period)),
  inspectorSamples: (shop, period) => samples(shop.data(period)),
  stockMovement,
  stockMovementFile: stockMovement,
  soldArticles: (shop, { periods }) => periods.map((period) => soldIn(shop.data(period))),
  salesAnalysis: (shop, { dimension, ...period }) => analysis(shop.data(period), dimension),
};

export const answerFigures = <Name extends FigureName>(
  shop: ShopRecords,
  name: Name,
  asked: FigureAsked<Name>,
): FigureAnswer<Name> => ANSWERS[name](shop, asked);

/** A named table with the rows that its search leaves. */
export function askedTable(
  shop: ShopRecords,
  asked: FileAsked,
): { head: readonly string[]; rows: LongTable<ReportCell[]> } {
  // A question without a search counts as an empty one. What remains in whole must carry no
  // search, or the call further down would never end.
  const { search = "", ...whole } = asked as ReportAsked;
  return shop.table([whole, search], () => {
    if (!search) {
      const { columns, rows } = namedTable(shop, asked);
      return { head: columns, rows };
    }
    // Goes one level deep only. Its key is the one that the total in report also comes to: the
    // same question with an empty search.
    const { head, rows } = askedTable(shop, whole);
    return { head, rows: matchingRows(rows, search) };
  });
}

/** The same table for a file, all of it at once. */
export function wholeTable(shop: ShopRecords, asked: FileAsked): FilePiece {
  const { head, rows } = askedTable(shop, asked);
  return { ...tableTitle(asked, shop.today), columns: head, rows: [...rows] };
}

/** The rows that have a text in one of their cells; numbers are compared as plain digits. */
function* matchingRows(rows: Iterable<ReportCell[]>, search: string): Generator<ReportCell[]> {
  // Case is ignored on both sides. A cell of 1500 is found by "1500" or "50", not by "1,500".
  const wanted = search.toLocaleLowerCase();
  for (const row of rows) if (row.some((cell) => String(cell).toLocaleLowerCase().includes(wanted))) yield row;
}

function pageOf<Row>(rows: LongTable<Row>, { page, pageSize }: PageAsked): RowsPage<Row> {
  // An empty table still has one page, and a page past the end becomes the last: of 45 rows at 20
  // a page, page 9 becomes page 3 and gives the five rows from index 40.
  const last = Math.max(1, Math.ceil(rows.length / pageSize));
  const start = (Math.min(page, last) - 1) * pageSize;
  return { rows: rows.slice(start, start + pageSize), count: rows.length };
}

function expenseFigures(shop: ShopRecords, period: ReportPeriod): FigureAnswer<"expenses"> {
  const expenses = shop.data(period).expenses.filter((expense) => reportInRange(reportDay(expense), period));
  const total = money(sumOf(expenses, ({ amount }) => amount));
  // Without expenses the average is 0, where the division would give NaN. It is not rounded,
  // unlike the total.
  return { total, average: expenses.length > 0 ? total / expenses.length : 0, expenses };
}
