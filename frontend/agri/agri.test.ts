/*
 * Checks the rules for selling farm supplies: prices above a notified one, doses per acre,
 * identity card numbers, the daily bag limit per farmer and batches due back before they expire.
 * The cases build plain cart lines and sales from small helpers, changing only the fields that
 * matter, and compare the answers, often down to the exact sentence. The current day is passed in
 * where a rule depends on it, so the clock plays no part.
 */
import { expect, test } from "vitest";
import type { CartLine, SaleOrder } from "../../shared/records/sale";
import type { SaleReturn } from "../../shared/records/saleReturn";
import {
  aboveNotifiedPrice,
  agriReturnWindow,
  bagLimitProblem,
  doseQuantity,
  formatCnic,
  limitedBags,
  limitedCategories,
  notifiedMessage,
  notifiedSaleRows,
} from ".";

const line = (fields: Partial<CartLine>) =>
  ({
    cartId: "1-",
    name: "Urea",
    price: 900,
    quantity: 4,
    category: "Urea",
    agri: { kind: "Khaad" },
    ...fields,
  }) as CartLine;

test("only a whole paisa above the notified price counts", () => {
  const notified = { kind: "Khaad", notifiedPrice: 4_000 };
  // 4,000.004 is above by less than a paisa and doesn't count, nor does the line without a
  // notified price, whatever it costs.
  const above = aboveNotifiedPrice([
    line({ agri: notified, price: 4_000 }),
    line({ agri: notified, price: 4_000.004 }),
    line({ agri: notified, price: 4_250.5 }),
    line({ price: 9_000 }),
  ]);
  expect(notifiedMessage(above)).toBe("Urea: Rs.4,250.5 (notified Rs.4,000)");
});

test("sales above the notified price are listed with their excess, old ones by the quantity of their item", () => {
  const sold = { name: "Urea", price: 110.1, notified: 100 };
  const sale = {
    id: "INV-1",
    time: "2025-03-10",
    items: [line({ price: 110.1, quantity: 3 })],
    notifiedOverride: { by: "Ali", lines: [sold, { ...sold, quantity: 2 }, { ...sold, name: "DAP" }] },
  } as unknown as SaleOrder;
  // The first line takes quantity 3 from the item of the same name, giving 3 × 10.1 = 30.3; the
  // second has its own 2. No item is called DAP, so that line counts as 1. The excess is rounded,
  // as 110.1 − 100 isn't exactly 10.1 in floating point.
  expect(notifiedSaleRows([sale]).map(({ quantity, excess }) => [quantity, excess])).toEqual([
    [3, 30.3],
    [2, 20.2],
    [1, 10.1],
  ]);
});

const FIELD = { acres: 3, unit: "", loose: false };
// Packs are rounded up: 600 ml in 500 ml packs is 1.2, so 2. A mann is 40 kg, so 80 kg needs 2
// bags of 50. Loose goods keep the fraction. A bare pack size takes the product's unit and is
// refused without one. Quantity 0 marks an expected error.
test.each([
  [{ dose: "200 ml", packSize: "500 ml" }, 2, "3 acre × 200 ml = 0.6 L → 2 × 500 ml"],
  [{ dose: "200 ml", packSize: "500", unit: "ml" }, 2, "3 acre × 200 ml = 0.6 L → 2 × 500 ml"],
  [{ dose: "1 bag", acres: 2.5 }, 3, "2.5 acre × 1 bag = 3"],
  [{ dose: "1 mann", acres: 2, packSize: "50 kg" }, 2, "2 acre × 1 mann = 80 kg → 2 × 50 kg"],
  [{ dose: "200 g", unit: "Kg", loose: true }, 0.6, "3 acre × 200 g = 0.6 Kg"],
  [
    { dose: "200 ml", packSize: "50 kg" },
    0,
    "Dose 200 ml and pack size 50 kg use different units. Enter the quantity yourself.",
  ],
  [
    { dose: "200 ml", packSize: "500" },
    0,
    "Dose 200 ml and pack size 500 use different units. Enter the quantity yourself.",
  ],
  [{ dose: "200 ml" }, 0, "Dose 200 ml and pack size not set use different units. Enter the quantity yourself."],
  [{ dose: "200 ml", loose: true }, 0, "Dose 200 ml cannot be converted to the sale unit."],
  [{ dose: "some" }, 0, "Set the dose per acre on this product, for example 200 ml or 1 bag."],
  [{ dose: "1 bag", acres: 0 }, 0, "Enter the number of acres."],
  [{ dose: "1 bag", acres: 100_001 }, 0, "Enter the number of acres."],
])("a field needs %j", (field, quantity, text) => {
  expect(doseQuantity({ ...FIELD, ...field })).toEqual(quantity ? { quantity, explanation: text } : { error: text });
});

test.each([
  ["35202 1234567 1", "35202-1234567-1"],
  ["none", ""],
  ["352021234567", null],
  ["0000000000000", null],
])("the identity card number %j is %j", (typed, written) => {
  expect(formatCnic(typed)).toBe(written);
});

test("loose goods, other categories and pesticides don't count as bags", () => {
  const lines = [
    line({ category: "urea " }),
    line({ loose: true }),
    line({ category: "SOP" }),
    line({ agri: { kind: "Spray" } }),
  ];
  // Each line holds 4. Only "urea " is on the list, despite its case and space; a blank list takes
  // the SOP line as well, which makes 8.
  expect(limitedBags(lines, limitedCategories("Urea, , DAP"))).toBe(4);
  expect(limitedBags(lines, limitedCategories(" "))).toBe(8);
});

const CNIC = "35202-1234567-1";
const sale = (id: string, quantity: number, fields: Partial<SaleOrder> = {}) =>
  ({
    id,
    time: "2025-03-10T09:00:00+05:00",
    status: "completed",
    customerCnic: CNIC,
    items: [line({ quantity })],
    ...fields,
  }) as SaleOrder;

test.each<[string, number, SaleOrder[], Partial<Parameters<typeof bagLimitProblem>[0]>, string | null]>([
  ["no limit", 50, [], { limit: 0 }, null],
  [
    "nobody named",
    1,
    [],
    { cnic: undefined },
    "Urea is limited to 10 bags per CNIC per day. Choose the farmer (with CNIC) as the customer, or use Kissan Card.",
  ],
  ["up to the limit", 2, [sale("1", 8)], {}, null],
  [
    "beyond it",
    3,
    [sale("1", 8)],
    {},
    `CNIC ${CNIC} has bought 8 of 10 Urea bags today; this bill has 3. Only 2 more allowed today.`,
  ],
  ["after a part came back", 5, [sale("1", 8, { status: "partially_returned" })], {}, null],
  ["after all came back", 10, [sale("1", 8, { status: "fully_returned" })], {}, null],
  ["yesterday's bags", 10, [sale("1", 8, { time: "2025-03-09T23:30:00+05:00" })], {}, null],
  [
    "by Kissan Card",
    3,
    [sale("1", 8, { customerCnic: undefined, kissanCard: { name: "", cnic: CNIC } })],
    { categories: "" },
    expect.stringContaining("8 of 10 Fertilizer bags"),
  ],
  ["at other counters", 3, [sale("1", 6)], { otherBags: 2 }, expect.stringContaining("has bought 8 of 10")],
])("bags: %s", (_name, quantity, sales, request, problem) => {
  // Order 1 gets 3 bags back, but they count only where its status says so: completed stays at 8,
  // partially returned falls to 5 and leaves room for 5 more, fully returned falls to 0.
  const returns = [{ originalOrderId: "1", items: [{ ...line({}), returnQty: 3 }] }] as SaleReturn[];
  const today = new Date("2025-03-10T20:00:00+05:00");
  const usual = { cnic: CNIC, limit: 10, categories: "Urea, DAP", returns: () => returns, today };
  expect(bagLimitProblem({ ...usual, cart: [line({ quantity })], sales, ...request })).toEqual(problem);
});

test("batches in stock that expire within the days of the shop go back to their company", () => {
  const batch = (expiry: string, more = {}) => ({ agri: { kind: "Spray" }, stock: 4, expiry, ...more });
  // Both ends count: 90 days from 14 March is 12 June. A month without a day is still due on the
  // 14th, so it isn't read as its first day.
  const due = [batch("2026-03-14"), batch("2026-03"), batch("2026-06-12")];
  const others = [
    ...[batch("2026-03-13"), batch("2026-06-13"), batch("soon"), batch("2026-04-01", { stock: 0 })],
    ...[batch("2026-04-01", { deletedAt: "2026-03-01" }), batch("2026-04-01", { agri: undefined })],
  ];
  expect(agriReturnWindow([...due, ...others], 90, "2026-03-14")).toEqual({ count: 3, days: 90 });
  // Zero days switches the window off, even for the batch that expires today.
  expect(agriReturnWindow(due, 0, "2026-03-14")).toEqual({ count: 0, days: 0 });
});
