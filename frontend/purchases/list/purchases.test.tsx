// @vitest-environment jsdom
import { expect, test, vi } from "vitest";
import type { Purchase } from "../../../shared/records/purchase";
import { openScreen } from "../../core/testing/openScreen";
import { Purchases } from "./Purchases";
import { purchasePrintHtml } from "./purchasePrintHtml";

const purchase = (id: string, date: string, qty: number, changes: Partial<Purchase> = {}): Purchase => ({
  ...{ id, date, invoice: id, supplierId: 7, supplier: "Madina Traders", supplierInvoice: "", paymentMode: "Credit" },
  ...{ status: "Received", items: [{ productId: 1, name: "Soap", sku: "A", qty, cost: 40 }], totalCost: qty * 40 },
  ...changes,
});

test("the list says what was bought this month and in all, and the printed purchase what it has cost", async () => {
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
  const figures = ["4Total Purchases", "Rs. 440This Month", "1Pending", "Rs. 640Total Value"];
  await until(() => expect(texts(".stat-card")).toEqual(figures));
  vi.useRealTimers();

  const paper = new DOMParser().parseFromString(
    purchasePrintHtml(bought, { name: "", address: "", phone: "" }),
    "text/html",
  );
  const cells = [...paper.querySelectorAll("tbody td")].map(({ textContent }) => textContent);
  expect(cells).toEqual(["1", "Soap", "A", "10", "Rs. 40", "Rs. 400"]);
  expect(paper.querySelector(".total")?.textContent).toBe("Total Cost Rs. 400");
});
