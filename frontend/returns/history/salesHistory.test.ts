/*
 * Checks the sums, the export, the printed page and the row buttons of the sales history on a few
 * made-up bills. The functions are called directly, without a screen or a store; only the buttons
 * are rendered, to static markup. The expected figures follow from the two builders below, so a
 * changed default there changes them in several tests.
 */
import { renderToStaticMarkup } from "react-dom/server";
import { expect, test } from "vitest";
import { NOTHING_GIVEN_BACK, returnsByBill } from "../../../shared/returns/returnsOfBills";
import type { TimedReturn, TimedSale } from "../../core/providers/orders";
import { recentSales } from "./recentSaleRows";
import { recentSalesHtml } from "./recentSalesHtml";
import { salesColumns } from "./salesColumns";
import { salesHistoryCsv } from "./salesHistoryCsv";
import { salesFigures } from "./useSalesHistory";

/**
 * `more` is spread last and so replaces the defaults. The sums agree with one another: 950.5 and
 * 49.5 tax make 1,000. A test that changes only one of them makes a bill that no longer adds up.
 */
const sale = (id: string, more = {}) =>
  ({
    id,
    items: [{ cartId: "1", name: "Shirt", quantity: 3 }],
    subtotal: 950.5,
    discount: 0,
    tax: 49.5,
    total: 1_000,
    status: "completed",
    time: new Date("2026-03-05T09:07:00+05:00"),
    businessDate: "2026-03-05",
    ...more,
  }) as unknown as TimedSale;
/**
 * Returns pieces of the one line that `sale` has; the shared cartId "1" ties the two together.
 */
const takenBack = (originalOrderId: string, refundTotal: number, returnQty: number, returnedTax = 0) =>
  ({ originalOrderId, refundTotal, returnedTax, items: [{ cartId: "1", returnQty }] }) as unknown as TimedReturn;

test("the sums are net of returns, and no bill counts below nothing", () => {
  // A keeps 1,000 - 100.1 = 899.9, B has 1,200 refunded and counts as 0, and C keeps 1,000 because
  // no return is recorded for it. Tax goes the same way: 39.5, then 0 instead of -10.5, then 49.5,
  // together 89. Two bills count as returned by their status; A is still "completed" in spite of
  // its return.
  const sales = [sale("A"), sale("B", { status: "fully_returned", discount: 20 }), sale("C", { status: "returned" })];
  const returns = [takenBack("A", 100.1, 1, 10), takenBack("B", 700, 2, 40), takenBack("B", 500, 1, 20)];
  expect(salesFigures(sales, returns, returnsByBill(returns))).toEqual({
    total: 1_899.9,
    tax: 89,
    discounts: 20,
    returned: 2,
  });
});

test("the export has two more columns where the shop brought bills along", async () => {
  // Each sale comes as a piece of its own, so the columns must also be right when the imported
  // bill arrives after others.
  const rows = async (sales: TimedSale[]) => (await salesHistoryCsv(sales.map((each) => [each]))).split("\r\n");
  const [heading, row] = await rows([sale("A", { discount: undefined })]);
  expect(heading).toBe('"Invoice","Date","Time","Items","Subtotal","Discount","Tax","Total","Payment","Status"');
  expect(row).toMatch(/^"A","[^"]+","[^"]+","3","950.50","0.00","49.50","1000.00","Cash","completed"$/);
  // Subtotal and tax make 1,000 but the bill says 990, which gives the adjustment of -10.00. Its
  // presence gives A the two columns as well, with 0.00 and an empty number.
  const imported = sale("B", { externalId: "candela:tblSales:1", invoiceNo: 77, total: 990 });
  expect((await rows([sale("A"), imported])).map((text) => text.split(",").slice(7))).toEqual([
    ['"Adjustment"', '"Total"', '"Payment"', '"Status"', '"Old Invoice No"'],
    ['"0.00"', '"1000.00"', '"Cash"', '"completed"', '""'],
    ['"-10.00"', '"990.00"', '"Cash"', '"completed"', '"77"'],
  ]);
});

test("the business day's sales stand newest first, returned ones at nothing", () => {
  const sales = [
    sale("A"),
    // Made after midnight, before the day was closed.
    sale("B", { time: new Date("2026-03-06T01:00:00+05:00"), customerName: "<b>Ali</b>" }),
    sale("C", { businessDate: "2026-03-04" }),
    sale("D", { businessDate: undefined, time: new Date("2026-03-05T08:00:00+05:00"), status: "fully_returned" }),
  ];
  // A has 3 - 1 = 2 items and 1,000 - 265.5 = 734.5 left. D has no business date and is placed by
  // its time; C belongs to the day before and drops out.
  const { rows, total } = recentSales(sales, [takenBack("A", 265.5, 1), takenBack("D", 1_000, 3)], "2026-03-05");
  expect(rows.map(({ sale: { id }, itemCount, netTotal }) => [id, itemCount, netTotal])).toEqual([
    ["B", 3, 1_000],
    ["A", 2, 734.5],
    ["D", 0, 0],
  ]);
  const page = recentSalesHtml({ shopName: "A & B", day: "Thursday", rows, total });
  expect(page).toContain("<td>B</td><td>&lt;b&gt;Ali&lt;/b&gt;</td><td>01:00 AM</td><td>Rs. 1,000</td>");
  expect(page).toContain("Net total: Rs. 1,734.5");
});

test("only a role that takes returns is led to them", () => {
  const buttons = (onReturn?: () => void) => {
    const open = () => undefined;
    // The buttons are looked for in the last column, so the actions must stay at the end.
    const columns = salesColumns({ givenBackOf: () => NOTHING_GIVEN_BACK, onView: open, onPrint: open, onReturn });
    return renderToStaticMarkup(columns.at(-1)?.cell(sale("A"))).match(/aria-label="[^"]+"/g);
  };
  expect(buttons()).toHaveLength(2);
  expect(buttons(() => undefined)).toContain('aria-label="Return A"');
});
