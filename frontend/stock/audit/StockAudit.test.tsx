// @vitest-environment jsdom
import { expect, test } from "vitest";
import { ean13CheckDigit } from "../../../shared/catalogue/ean13CheckDigit";
import type { AuditCount, StockAuditSession } from "../../../shared/records/stock";
import { type Goods, stockOf } from "../../catalogue/testing/goods";
import { openScreen } from "../../core/testing/openScreen";
import type { StoredForTest } from "../../core/testing/realShop";
import { scan } from "../testing/scan";
import { StockAudit } from "./StockAudit";

const SOAP = "8961000000006";

/** An audit that has just begun: none of these goods is counted. */
async function startAudit(goods: Goods[], countedBy?: "Scanner", settings: StoredForTest = {}) {
  // Products and variants are taken as rows, so that the variants can be regrouped before the
  // screen opens on them.
  const { pos_products, pos_variants } = stockOf(...goods).stored;
  // What is called alike are the sizes of one product.
  const productOf = (place: number) => pos_products[goods.findIndex(({ name }) => name && name === goods[place]?.name)];
  // The first article of a name lends its product to the others of that name. Goods without a name
  // find no such product and keep their own.
  const sizes = pos_variants.map((row, place) => ({ ...row, productId: productOf(place)?.id ?? row.productId }));
  const screen = await openScreen(<StockAudit />, { stored: { pos_products, pos_variants: sizes, ...settings } });
  await screen.press("New Audit");
  await screen.type("Audit Name *", "June");
  if (countedBy) await screen.press(countedBy);
  await screen.press("Start counting");
  // Only when the progress shows are the count boxes there to type into, so each test starts from
  // this point.
  await screen.until(() => expect(screen.page.textContent).toContain("0 of "));
  return screen;
}

test("nobody leaves counts behind without being asked", async () => {
  const { shop, page, press, type, until, texts } = await startAudit([{ id: 1, stock: 3 }]);
  // The box is looked up by its own label, because this article was given no name to build the
  // label from.
  await type(page.querySelector(".count-box")?.getAttribute("aria-label") ?? "", "2");

  await press("Back to audits");
  expect(texts('[role="dialog"]')[0]).toContain("What you have counted is not saved yet.");
  await press("Save changes and continue");
  await until(() => expect(page.querySelector("tbody")?.textContent).toContain("Resume"));
  // The count is kept among the unsaved counts, marked as saved: it outlives leaving the screen,
  // but is not yet the stock.
  expect(shop.value("pos_unsaved_counts")).toMatchObject([{ entry: { shopCount: 2 }, saved: true }]);
  expect(page.querySelector('[aria-label="Delete audit June"]')).toBeNull();

  await press("Resume");
  await until(() => expect(page.textContent).toContain("1 of 1 counted"));
  // After resuming nothing new was typed, so this time the list appears without a question.
  await press("Back to audits");
  expect(page.querySelector("tbody")?.textContent).toContain("Resume");
});

test("a scan that only finds an item says that it counts nothing", async () => {
  const { notices, texts } = await startAudit([{ id: 1, name: "Soap", sku: SOAP, barcode: SOAP }, { id: 2 }]);
  // The audit is counted by hand, so the scan works as a search: one of the two rows is left, and
  // its count stays empty.
  await scan(SOAP);
  expect(notices.at(-1)).toContain("Nothing counted: enter the count below.");
  expect(texts("tbody tr")).toHaveLength(1);
});

test("what another window has saved of an audit is counted here too", async () => {
  const { shop, page, until } = await startAudit([
    { id: 1, stock: 3 },
    { id: 2, stock: 3 },
  ]);
  // The audit got its id when it was started, so the test has to read it from the store.
  const [audit] = shop.value("pos_stock_audits") as StockAuditSession[];
  const entry = { productId: 2, systemStock: 3, physicalCount: 1, shopCount: 1, baseShop: 3 };
  // The row is written past this screen, as another window would do it. Its id joins audit and
  // product, and only the second article is counted by it.
  shop.changeOutside({ pos_unsaved_counts: [{ id: `${audit?.id}:2`, auditId: audit?.id, entry, saved: true }] });
  await until(() => expect(page.textContent).toContain("1 of 2 counted"));
});

test("a count of 2,5 is saved neither as 25 nor as nothing, also while its item is out of sight", async () => {
  const { shop, page, press, type, until } = await startAudit([
    { id: 1, stock: 3, name: "Rice" },
    { id: 2, stock: 3, name: "Soap" },
  ]);
  // Read anew at each call, since a search changes which boxes are on the page.
  const boxes = () => [...page.querySelectorAll<HTMLInputElement>(".count-box")];
  const labels = boxes().map(({ ariaLabel }) => ariaLabel ?? "");
  await type(labels[0] ?? "", "2,5");
  await type(labels[1] ?? "", "4");
  // This hides Rice, whose box holds the text that can't be read as a number.
  await type("Search by name, barcode, brand, category...", "Soap");
  await until(() => expect(boxes()).toHaveLength(1));

  await press("Save");
  // Saving brings the hidden row back and puts the cursor into its box, with the text unchanged.
  await until(() => expect((document.activeElement as HTMLInputElement).value).toBe("2,5"));
  const saved = () => (shop.value("pos_unsaved_counts") as AuditCount[]).filter((count) => count.saved);
  // The good count of 4 waits as well: nothing is saved until each typed count can be read.
  expect(saved()).toEqual([]);
  await type(labels[0] ?? "", "2.5");
  await press("Save");
  await until(() => expect(saved()).toMatchObject([{ entry: { shopCount: 2.5 } }, { entry: { shopCount: 4 } }]));
});

test("of a rack that was counted, what the books have and nobody has found is named, and stands first", async () => {
  // The shared name makes these three the sizes of one product, through the grouping in
  // startAudit.
  const sherwani = (id: number, size: string, stock: number) => ({ id, name: "Sherwani", stock, attributes: { size } });
  const phone = (id: number, stock: number) => ({
    ...{ id, name: "Galaxy", stock },
    attributes: { serial_imei: `35693803564380${id}` },
  });
  // These are 57 articles, but only 56 are to be counted: a phone with its own serial number and
  // no stock is a sold unit. The size L without stock still counts, since more of it could turn
  // up.
  const { page, press, type, texts, until } = await startAudit([
    { id: 1, stock: 9, name: "Belt" },
    ...[sherwani(2, "S", 4), sherwani(3, "M", 5), sherwani(4, "L", 0)],
    ...[phone(5, 1), phone(6, 1), phone(7, 0)],
    ...Array.from({ length: 50 }, (_, place) => ({ id: 100 + place, stock: 2, name: `Scarf ${place}` })),
  ]);
  expect(page.textContent).toContain("0 of 56 counted");
  const boxes = () => [...page.querySelectorAll(".count-box")].map(({ ariaLabel }) => ariaLabel ?? "");
  // The boxes follow the order of the goods: belt, S, M, L, then the first phone.
  const [, small = "", , , firstPhone = ""] = boxes();
  await type(small, "4");
  await type(firstPhone, "1");
  // The filter and the second page put the missing articles out of view, so that "Show them" has
  // to bring them back.
  await press("Remaining");
  await press("Next");
  await press("Review & Complete");
  // Named is what has stock and belongs to a product of which something was counted. Size L has no
  // stock, and of the belt and the scarves nothing was counted.
  expect(texts('[role="dialog"] li')).toEqual(["Sherwani (M)", "Galaxy (IMEI 356938035643806)"]);
  await press("Show them");
  await until(() => expect(document.activeElement).toBe(page.querySelector(".count-box")));
  // The two that nobody found stand before the belt, which otherwise opens the list.
  expect(texts("tbody td:first-child").slice(0, 4)).toEqual([
    expect.stringMatching(/^Sherwani/),
    expect.stringMatching(/^Galaxy/),
    expect.stringMatching(/^Belt/),
    expect.stringMatching(/^Sherwani/),
  ]);
});

test("nobody counts a deleted article: it would get stock that no screen shows", async () => {
  const { type, field, key, notices } = await startAudit(
    [
      { id: 1, stock: 3 },
      { id: 2, name: "Soap", deletedAt: "2026-03-14T10:00:00Z", stock: 0 },
    ],
    "Scanner",
  );
  // The code belongs to the deleted soap, which is recognised and refused by name.
  await type("Scan barcode", "1002");
  await key("Enter", field("Scan barcode"));
  expect(notices.at(-1)).toContain("Soap was deleted from Products.");
});

test("of a scale's label that doesn't say how much it is, the count asks, and the next scan takes what stands there", async () => {
  // Prefix 21, article 00011, value 01000; the check digit is added below. The value is read as a
  // price or as a weight, depending on the settings.
  const digits = "210001101000";
  const almonds = digits + ean13CheckDigit(digits);
  /** Counts a packet of almonds and a soap; answers what was asked. */
  const countAll = async (value: "price" | "weight", unit: string) => {
    const goods = [
      { id: 1, name: "Almonds", sku: "11", barcode: "11", price: 2_750, about: { unit, loose: "Yes" } },
      { id: 2, name: "Soap", sku: SOAP, barcode: SOAP },
    ];
    const settings = { scale_barcode: { enabled: true, prefix: "21", value } };
    const { field, page, type } = await startAudit(goods, "Scanner", settings);
    await scan(almonds);
    // Without a dialog this is "", which is how the last case proves that nothing was asked.
    const question = document.querySelector('[role="dialog"]')?.textContent ?? "";
    // Nobody confirms the question: this scan accepts the quantity that stands there, and then
    // counts the soap.
    await scan(SOAP);
    const counts = ["Almonds", "Soap"].map((name) => field(`Shop count: ${name}`).value);
    await type("Search by name, barcode, brand, category...", almonds);
    expect([...page.querySelectorAll(".count-box")].map(({ ariaLabel }) => ariaLabel)).toEqual(["Shop count: Almonds"]);
    return [question, ...counts];
  };
  // A price of 1,000 at 2,750 per kg is 0.3636 kg, rounded to 0.364.
  expect(await countAll("price", "Kg")).toEqual([
    expect.stringContaining("today's price of Rs. 2,750/kg"),
    "0.364",
    "1",
  ]);
  // A weight in grams is not turned into this unit, so the count asks, and the 1 that stands there
  // is taken.
  expect(await countAll("weight", "Pao")).toEqual([expect.stringContaining("Sold by Pao"), "1", "1"]);
  // 1,000 g are 1 kg, so there is nothing to ask.
  expect(await countAll("weight", "Kg")).toEqual(["", "1", "1"]);
});
