// @vitest-environment jsdom
import { expect, test, vi } from "vitest";
import { catalogueItem } from "../../../shared/catalogue/catalogueItem";
import type { Variant } from "../../../shared/records/product";
import type { Purchase } from "../../../shared/records/purchase";
import { openScreen } from "../../core/testing/openScreen";
import { Purchases } from "./Purchases";
import { purchasePrintHtml } from "./purchasePrintHtml";
import { withTitles } from "./withTitles";

/**
 * One line of soap at a cost of 40, so the total follows from the quantity: 10 pieces make 400.
 * `changes` is spread last and overrides the rest, but a changed `items` does not recompute the
 * total.
 */
const purchase = (id: string, date: string, qty: number, changes: Partial<Purchase> = {}): Purchase => ({
  ...{ id, date, invoice: id, supplierId: 7, supplier: "Madina Traders", supplierInvoice: "", paymentMode: "Credit" },
  ...{ status: "Received", items: [{ productId: 1, name: "Soap", sku: "A", qty, cost: 40 }], totalCost: qty * 40 },
  ...changes,
});

test("the list says what was bought this month and in all, and the printed purchase what it has cost", async () => {
  // Fakes only the date, which makes March 2026 the current month. Real timers keep running for
  // whatever waits on them.
  vi.useFakeTimers({ now: new Date("2026-03-10T12:00:00"), toFake: ["Date"] });
  const bought = purchase("1", "2026-03-02", 10);
  const { texts, until } = await openScreen(<Purchases />, {
    stored: {
      pos_purchases: [
        bought,
        purchase("2", "2026-02-02", 5),
        purchase("3", "2026-03-03", 1, { status: "Pending" }),
        purchase("4", "2026-03-03", 100, { status: "Cancelled" }),
      ],
    },
  });
  // The month has 400 from purchase 1 and 40 from the pending one, 440 together; the 200 of
  // February bring the total to 640. The cancelled 4,000 adds no money, yet that purchase is among
  // the 4 counted.
  const figures = ["4Total Purchases", "Rs. 440This Month", "1Pending", "Rs. 640Total Value"];
  await until(() => expect(texts(".stat-card")).toEqual(figures));
  vi.useRealTimers();

  // Scripts in a document made by DOMParser do not run, so the page can be read here without
  // printing.
  const paper = new DOMParser().parseFromString(
    purchasePrintHtml(bought, { name: "", address: "", phone: "" }),
    "text/html",
  );
  const cells = [...paper.querySelectorAll("tbody td")].map(({ textContent }) => textContent);
  expect(cells).toEqual(["1", "Soap", "A", "10", "Rs. 40", "Rs. 400"]);
  expect(paper.querySelector(".total")?.textContent).toBe("Total Cost Rs. 400");
});

// The same goods are named by their size alone while pending, and with batch and expiry once
// received.
test.each([
  ["Pending", "Soap (10 ml)"],
  ["Received", "Soap (10 ml · Batch B1 · Exp 01/2040)"],
] as const)("a purchase that is %s names its goods as %s", (status, name) => {
  const attributes = { pack_size: "10 ml", batch_no: "B1", expiry_date: "2040-01-31" };
  const item = catalogueItem(
    { id: 1001, name: "Soap" } as never,
    { id: 1, productId: 1001, sku: "A", attributes } as unknown as Variant,
    { packName: "strip" },
  );
  // The line's productId of 1 is the id of the variant, not the 1001 of its product. That is how
  // withTitles finds the item.
  expect(withTitles(purchase("1", "2026-03-02", 1, { status }), [item]).items).toMatchObject([{ name }]);
});

test("phones of a purchase that was set back to Pending come in again by the numbers that they have", async () => {
  // Each phone is a variant of its own with a stock of 1, told apart by its serial number.
  const phone = (id: number, imei: string) => ({
    ...{ id, productId: 1001, sku: imei, price: 52_000, cost: 45_000, stock: 1, status: "Active" },
    attributes: { serial_imei: imei },
  });
  const line = (productId: number, sku: string) => ({ productId, name: "Galaxy A15", sku, qty: 1, cost: 45_000 });
  const items = [line(1, "S1"), line(2, "S2")];
  // The address names the purchase, so its details open without a click. They do so even when its
  // date is outside the range that the list shows at first.
  const { shop, press, choose, page, until } = await openScreen(<Purchases />, {
    address: "/purchases?purchase=1",
    stored: {
      biz_type: "electronics",
      pos_products: [{ id: 1001, name: "Galaxy A15", status: "Active" }],
      pos_variants: [phone(1, "S1"), phone(2, "S2")],
      pos_suppliers: [{ id: 7, name: "Madina Traders" }],
      pos_purchases: [purchase("1", "2026-03-02", 1, { items, totalCost: 90_000 })],
    },
  });
  const stocks = () => (shop.value("pos_variants") as Variant[]).map(({ sku, stock }) => `${sku}: ${stock}`);
  await until(() => expect(page.textContent).toContain("Edit purchase"));
  // Setting it to Pending takes both phones out, from 1 to 0, and Received brings them back to 1.
  // The whole stock list is compared, so a phone that came in as a new variant would show as an
  // extra entry.
  for (const [status, stock] of [
    ["Pending", 0],
    ["Received", 1],
  ] as const) {
    await press("Edit purchase");
    // The form opens only after the units have been read, so its fields are not there right after
    // the press.
    await until(() => expect(page.querySelector('[name="qty"]')).not.toBeNull());
    await choose("Status", status);
    await press("Save Purchase");
    await until(() => expect(stocks()).toEqual([`S1: ${stock}`, `S2: ${stock}`]));
    await until(() => expect(page.textContent).toContain("Edit purchase"));
  }
});
