/*
 * Drives the sale screen as a cashier through cases where a scan or a typed name doesn't settle
 * which article is meant, so a dialog asks for a serial number, a size or a quantity. Each test
 * opens a shop of its own on the same goods, answers by scanner, keyboard or mouse, and then
 * mostly reads the stored bill instead of the screen. The expected bills are lists of short texts
 * whose order is the order in which the articles were taken. Answers are polled or waited for,
 * because keys are sent without waiting for the page to catch up.
 */
import type { Page } from "playwright-core";
import { expect, test } from "vitest";
import type { SaleOrder } from "../shared/records/sale";
import { scan } from "./helper/scanner";
import { stored } from "./helper/screens";
import { openShop } from "./helper/shop";

const BOX = "8806095467801";
const SOAP = "8961000000017";
/**
 * The endings matter: "7703" fits FIRST alone, and the last six digits of SECOND are "640015". A
 * new serial must keep its ending distinct, or the typed answers below no longer name one phone.
 */
const [SOLD, FIRST, SECOND] = ["356938035643809", "356938035647703", "356938035640015"] as const;
const product = (id: number, name: string) => ({ id, name, status: "Active", image: "", attributes: {} });
/**
 * What is passed in more wins over the defaults, because it is spread last. The sku and barcode
 * follow from the id, so ids must not repeat.
 */
const variant = (id: number, productId: number, more: object) => ({
  ...{
    id,
    productId,
    sku: `S-${id}`,
    barcode: `S-${id}`,
    price: 100,
    cost: 60,
    discount: 0,
    stock: 9,
    lowStockLimit: 0,
  },
  ...more,
});
/**
 * Each phone is a variant with a stock of one, and its serial is sku, barcode and attribute at
 * once. The sold phone below replaces its barcode with BOX, so the box code stands on a variant
 * with no stock while the two others can still be sold.
 */
const phone = (id: number, serial_imei: string, more = {}) =>
  variant(id, 1, {
    sku: serial_imei,
    barcode: serial_imei,
    stock: 1,
    price: 45_000,
    attributes: { serial_imei },
    ...more,
  });
/**
 * Size 34 comes in one colour and size 32 in two, which is what the size test needs: the first is
 * settled by the size alone, the second is not.
 */
const trousers = [
  ["30", "Black"],
  ["32", "Black"],
  ["32", "Blue"],
  ["34", "Blue"],
].map(([size, color], place) => variant(20 + place, 2, { attributes: { size, color } }));

/**
 * Five colours by eight sizes make 40 variants with ids 50 to 89. The last has row 4 and place 7,
 * so its id is 50 + 32 + 7 = 89 and its size 20 + 14 = 34, in Maroon.
 */
const tShirts = ["White", "Black", "Navy Blue", "Sky Blue", "Maroon"].flatMap((color, row) =>
  Array.from({ length: 8 }, (_, place) =>
    variant(50 + row * 8 + place, 5, { attributes: { size: String(20 + 2 * place), color } }),
  ),
);

const goods = {
  pos_products: [
    ...["Galaxy A15", "Men Chino", "Soap", "Ponstan Forte", "Kids T-Shirt"].map((name, place) =>
      product(place + 1, name),
    ),
    { ...product(6, "Basmati"), attributes: { unit: "Kg", loose: "Yes" } },
  ],
  pos_variants: [
    phone(10, SOLD, { barcode: BOX, stock: 0 }),
    phone(11, FIRST),
    phone(12, SECOND),
    ...trousers,
    ...tShirts,
    variant(30, 3, { barcode: SOAP }),
    variant(40, 4, { sku: "14-PON", stock: 90 }),
    variant(99, 6, {}),
  ],
  pos_tax_enabled: false,
};

async function openCounter() {
  const { page } = await openShop({ entries: goods, as: "cashier" });
  await page.getByRole("navigation", { name: "Pages" }).getByRole("button", { name: "POS Sales" }).click();
  await page.getByRole("combobox", { name: "Search or scan a product" }).waitFor();
  // The pause of 80 ms between keys gives a typist's pace, not one burst of text.
  const type = (text: string) => page.keyboard.type(text, { delay: 80 });
  const press = async (...keys: string[]) => {
    for (const key of keys) await page.keyboard.press(key);
  };
  const question = page.getByRole("dialog", { name: /^Choose/ });
  // Counts the cards that aren't pale, which are those the typed text still fits. It returns a
  // number at once, so callers poll it.
  const bright = () => question.locator("[data-size-card]:not(.size-card-pale)").count();
  return { page, type, press, question, bright };
}

/**
 * Gives texts such as "Men Chino 34 Blue". A serial takes precedence over a size, and parts that
 * are absent are dropped, so an article with neither is just "Soap".
 */
const linesOf = (items: SaleOrder["items"]) =>
  items.map(({ name, size, colors, serial }) => [name, serial || size, colors?.[0]?.name].filter(Boolean).join(" "));
/**
 * Reads the order at index 0, where the later of two sales is expected too. With no order stored
 * it gives an empty list, so it can be polled before the bill is saved.
 */
const lastBill = async (page: Page) =>
  linesOf((await stored<SaleOrder[]>(page, "pos_completed_orders"))[0]?.items ?? []);

test("the barcode of a phone asks for its number, and the next scan answers", async () => {
  const { page, type, press, question } = await openCounter();
  const isMissing = page.getByText("Galaxy A15, its own number wasn't scanned");
  await scan(page, BOX);
  await question.waitFor();
  // The sold one has no card, and Enter takes none that nobody has marked.
  expect(await question.locator("[data-size-card]").count()).toBe(2);
  await press("Enter");
  // The barcode of another article is no answer: the soap goes on the bill, where it ends up as
  // the first line, and the question must still be open for the serial that follows.
  await scan(page, SOAP);
  await question.waitFor();
  await scan(page, SECOND);
  await question.waitFor({ state: "hidden" });
  expect(await isMissing.count()).toBe(0);

  await scan(page, BOX);
  await question.waitFor();
  await type("7703");
  await press("Enter");
  await question.waitFor({ state: "hidden" });
  await press("F12");
  await expect.poll(() => lastBill(page)).toEqual(["Soap", `Galaxy A15 ${SECOND}`, `Galaxy A15 ${FIRST}`]);
});

test("a phone's number that is scanned or typed while the bill before is being saved answers, and nothing typed since is lost", async () => {
  const { page, type, press, question } = await openCounter();
  // The promise runs its function at once, so letSave is already the real resolver when the first
  // request arrives. The empty function only gives the variable a value until then.
  let letSave = () => {};
  const saving = new Promise<void>((resolve) => (letSave = resolve));
  await page.route("**/bridge/posData/**", async (route) => {
    // Holds back just the requests that carry completed orders. Once letSave has run, the awaited
    // promise stays resolved, so the second bill passes without a wait.
    if (route.request().postData()?.includes("pos_completed_orders")) await saving;
    await route.continue();
  });
  await scan(page, SOAP);
  await page.getByLabel("Cart item Soap").waitFor();
  await press("F12");
  await type("galaxy");
  await press("Enter");
  await question.waitFor();
  await scan(page, FIRST);
  await question.waitFor({ state: "hidden" });
  await scan(page, BOX);
  await type(SECOND.slice(-6));
  await press("Enter");
  // The word is split around the end of the save: "soa" before it and "p" after it. Soap gets on
  // the second bill only if the first three letters outlive the change to the new bill.
  await type("soa");
  letSave();
  await expect.poll(() => page.getByLabel("Cart item Galaxy A15").count()).toBe(2);
  await type("p");
  await press("Enter", "F12");
  await expect.poll(() => lastBill(page)).toEqual([`Galaxy A15 ${FIRST}`, `Galaxy A15 ${SECOND}`, "Soap"]);
});

test.each([
  ["chino", "Choose size for Men Chino", "Men Chino, no size was chosen"],
  ["basmati", "Quantity of Basmati", "Basmati, no quantity was entered"],
])("Complete Sale closes the question that %s has opened, and says what is missing", async (typed, name, missing) => {
  const { page, type, press } = await openCounter();
  const question = page.getByRole("dialog", { name });
  await scan(page, SOAP);
  await page.getByLabel("Cart item Soap").waitFor();
  await type(typed);
  await press("Enter");
  await question.waitFor();
  await press("F12");
  await question.waitFor({ state: "hidden" });
  // Its name still stands in the search, and is missing once.
  await page.getByRole("dialog", { name: `Not on this bill: ${missing}.`, exact: true }).waitFor();
  // The soap was already in the cart, yet no order may be stored: an open question stops the whole
  // sale, not just its own line.
  expect(await lastBill(page)).toEqual([]);
});

test("a size is sold by what it is called, in one colour and in two", async () => {
  const { page, type, press, question, bright } = await openCounter();
  const ask = async () => {
    await type("chino");
    await press("Enter");
    await question.waitFor();
  };
  await ask();
  await type("34");
  await expect.poll(bright).toBe(1);
  await press("Enter");
  await question.waitFor({ state: "hidden" });
  await ask();
  await type("32");
  await press("Enter");
  // Two cards are still bright after Enter, so the size alone has chosen nothing. The letters
  // "blu" then narrow the two to one, without 32 being typed again.
  await expect.poll(bright).toBe(2);
  await type("blu");
  await press("Enter");
  await question.waitFor({ state: "hidden" });
  await ask();
  await type("32");
  // The other way to settle two colours: the arrow key marks a card and Enter takes it, here the
  // black one.
  await press("ArrowRight", "Enter");
  await question.waitFor({ state: "hidden" });
  await press("F12");
  await expect.poll(() => lastBill(page)).toEqual(["Men Chino 34 Blue", "Men Chino 32 Blue", "Men Chino 32 Black"]);
});

test("of forty cards, those that a typed text fits are in view", async () => {
  const { page, type, press, question } = await openCounter();
  await type("kids");
  await press("Enter");
  await question.waitFor();
  await type("maroon");
  const last = question.getByRole("button", { name: "34 Maroon" });
  // Adds 80 pixels to the top edge of the card, so that more than its upper rim has to be in view.
  // A card without a box counts as infinitely low, which keeps the poll going until it is laid
  // out.
  const bottom = async () => ((await last.boundingBox())?.y ?? Number.POSITIVE_INFINITY) + 80;
  await expect.poll(bottom).toBeLessThan(page.viewportSize()?.height ?? 0);
});

test("a quantity in front of a name counts by the mouse, too, and no number behind it is sold as one piece", async () => {
  const { page, type, press } = await openCounter();
  await type("14*ponstan");
  await page.getByRole("option", { name: /Ponstan/ }).click();
  const quantity = page.getByRole("spinbutton", { name: "Quantity of Ponstan Forte" });
  await expect.poll(() => quantity.inputValue()).toBe("14");
  await type("ponstan 14");
  await press("Enter");
  await page.getByText("To sell 14 of it, type 14*ponstan.").waitFor();
  // Still 14: had the second entry been sold as one piece, it would be 15, and as fourteen pieces
  // 28.
  expect(await quantity.inputValue()).toBe("14");
});
