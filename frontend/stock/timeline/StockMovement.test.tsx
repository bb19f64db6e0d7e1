// @vitest-environment jsdom
import { afterEach, expect, test, vi } from "vitest";
import { stockOf } from "../../catalogue/testing/goods";
import { openScreen } from "../../core/testing/openScreen";
import { StockMovement } from "./StockMovement";

afterEach(() => {
  vi.useRealTimers();
});

/**
 * The comma and the quotes in the name are there for the CSV, which has to quote the one and
 * double the others.
 */
const line = { cartId: "1", productId: 1, name: 'Rice, "Super"', sku: "1001", quantity: 2, price: 50 };
const bill = { id: "INV-1", items: [line], total: 100, status: "completed", customerName: "Bilal" };
/**
 * The stock of 8 agrees with the records below: 10 at the opening less the 2 sold.
 */
const { stored } = stockOf({ id: 1, name: 'Rice, "Super"', stock: 8 }, { id: 2, name: "Soap", stock: 5 });
const opening = { id: "O-1", date: "2026-02-01", productId: 1, type: "opening", qty: 10, reason: "Opening stock" };
const records = {
  ...stored,
  pos_completed_orders: [{ ...bill, time: "2026-03-10T09:05:00Z", businessDate: "2026-03-10" }],
  pos_stock_moves: [opening],
};

async function openMovements(may = true) {
  // Only Date is faked, so real timers still run for whatever waits on them. The chosen day puts
  // the bill of 10 March into the current month and the opening of 1 February outside it.
  vi.useFakeTimers({ toFake: ["Date"], now: new Date("2026-03-14T10:00:00+05:00") });
  const files: Blob[] = [];
  // Keeps the exported blobs for the test to read. `push` answers the new length, so the first
  // file gets the address "1".
  const saving = { createObjectURL: (blob: Blob) => String(files.push(blob)), revokeObjectURL: () => undefined };
  Object.assign(URL, saving);
  // Keeps a click on a download link from doing anything.
  vi.spyOn(HTMLAnchorElement.prototype, "click").mockReturnValue();
  const screen = await openScreen(<StockMovement />, { stored: records, may: () => may, address: "/?sku=1001" });
  return { ...screen, files };
}

test("what was there of a product follows from all that ever happened to it, whatever the days", async () => {
  const { texts, until, press, notices, files } = await openMovements();
  // The address names the product, and this month has its sale alone.
  await until(() => expect(texts("tbody tr td:last-child")).toEqual(["8"]));
  // The totals cover the chosen days alone, 2 out and nothing in, whereas the running 8 above also
  // counts the opening of February.
  expect(texts('[aria-label="Totals"]')).toEqual(["0Total In2Total Out-2Net Change"]);
  await press("All Time");
  // The latest movement comes first: 8 after the sale, then 10 after the opening.
  await until(() => expect(texts("tbody tr td:last-child")).toEqual(["8", "10"]));

  await press("Export");
  await press("CSV");
  await until(() => expect(files).toHaveLength(1));
  const [header, sale, first] = (await files[0]?.text())?.split("\n") ?? [];
  expect(header).toBe('"Date","Time","Product","Barcode","Type","Ref","Party","In","Out"');
  expect(sale).toContain('"Rice, ""Super""","1001","Sale","INV-1","Bilal","","2"');
  expect(first).toContain('"Opening","Opening stock","—","10",""');
  expect(notices).toEqual([]);
});

test("nothing leaves the shop without the right to export", async () => {
  const { until, texts, press, notices, files } = await openMovements(false);
  await until(() => expect(texts("tbody tr")).toHaveLength(1));
  await press("Export");
  await press("CSV");
  // The refusal must be told to the user, and no file may have been made.
  expect(notices.at(-1)).toContain("Your role cannot export on Stock Movement.");
  expect(files).toEqual([]);
});
