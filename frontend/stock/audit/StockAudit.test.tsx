// @vitest-environment jsdom
import { expect, test } from "vitest";
import type { AuditCount, StockAuditSession } from "../../../shared/records/stock";
import { stockOf } from "../../catalogue/testing/goods";
import { openScreen } from "../../core/testing/openScreen";
import { StockAudit } from "./StockAudit";

test("nobody leaves counts behind without being asked", async () => {
  const { stored } = stockOf({ id: 1, stock: 3 });
  const { shop, page, press, type, until, texts } = await openScreen(<StockAudit />, { stored });
  await press("New Audit");
  await type("Audit Name *", "June");
  await press("Start counting");
  await until(() => expect(page.textContent).toContain("0 of 1 counted"));
  await type(page.querySelector(".count-box")?.getAttribute("aria-label") ?? "", "2");

  await press("Back to audits");
  expect(texts('[role="dialog"]')[0]).toContain("What you have counted is not saved yet.");
  await press("Save changes and continue");
  await until(() => expect(page.querySelector("tbody")?.textContent).toContain("Resume"));
  expect(shop.value("pos_unsaved_counts")).toMatchObject([{ entry: { shopCount: 2 }, saved: true }]);
  expect(page.querySelector('[aria-label="Delete audit June"]')).toBeNull();

  await press("Resume");
  await until(() => expect(page.textContent).toContain("1 of 1 counted"));
  await press("Back to audits");
  expect(page.querySelector("tbody")?.textContent).toContain("Resume");
});

test("what another window has saved of an audit is counted here too", async () => {
  const { stored } = stockOf({ id: 1, stock: 3 }, { id: 2, stock: 3 });
  const { shop, page, press, type, until } = await openScreen(<StockAudit />, { stored });
  await press("New Audit");
  await type("Audit Name *", "June");
  await press("Start counting");
  await until(() => expect(page.textContent).toContain("0 of 2 counted"));
  const [audit] = shop.value("pos_stock_audits") as StockAuditSession[];
  const entry = { productId: 2, systemStock: 3, physicalCount: 1, shopCount: 1, baseShop: 3 };
  shop.changeOutside({ pos_unsaved_counts: [{ id: `${audit?.id}:2`, auditId: audit?.id, entry, saved: true }] });
  await until(() => expect(page.textContent).toContain("1 of 2 counted"));
});

test("a count of 2,5 is saved neither as 25 nor as nothing, also while its item is out of sight", async () => {
  const { stored } = stockOf({ id: 1, stock: 3, name: "Rice" }, { id: 2, stock: 3, name: "Soap" });
  const { shop, page, press, type, until } = await openScreen(<StockAudit />, { stored });
  await press("New Audit");
  await type("Audit Name *", "June");
  await press("Start counting");
  await until(() => expect(page.textContent).toContain("0 of 2 counted"));
  const boxes = () => [...page.querySelectorAll<HTMLInputElement>(".count-box")];
  const labels = boxes().map(({ ariaLabel }) => ariaLabel ?? "");
  await type(labels[0] ?? "", "2,5");
  await type(labels[1] ?? "", "4");
  await type("Search by name, barcode, brand, category...", "Soap");
  await until(() => expect(boxes()).toHaveLength(1));

  await press("Save");
  await until(() => expect((document.activeElement as HTMLInputElement).value).toBe("2,5"));
  const saved = () => (shop.value("pos_unsaved_counts") as AuditCount[]).filter((count) => count.saved);
  expect(saved()).toEqual([]);
  await type(labels[0] ?? "", "2.5");
  await press("Save");
  await until(() => expect(saved()).toMatchObject([{ entry: { shopCount: 2.5 } }, { entry: { shopCount: 4 } }]));
});

test("nobody counts a deleted article: it would get stock that no screen shows", async () => {
  const { stored } = stockOf({ id: 1, stock: 3 }, { id: 2, name: "Soap", deletedAt: "2026-03-14T10:00:00Z", stock: 0 });
  const { page, press, type, field, key, notices, until } = await openScreen(<StockAudit />, { stored });
  await press("New Audit");
  await type("Audit Name *", "June");
  await press("Scanner");
  await press("Start counting");
  await until(() => expect(page.textContent).toContain("0 of 1 counted"));
  await type("Scan barcode", "1002");
  await key("Enter", field("Scan barcode"));
  expect(notices.at(-1)).toContain("Soap was deleted from Products.");
});
