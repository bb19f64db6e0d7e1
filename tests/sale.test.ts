/*
 * Drives the sales counter in a browser, mostly by keyboard and a simulated scanner, and checks
 * what lands in the cart and in the stored bills. Every test calls openCounter before it touches
 * the page, because the helpers read the shared page variable at the moment they are called. Goods
 * go in through scan and press, the screen is read back through cart, and saved data through
 * stored and bills. Carts and bills are written in the same short form, such as "1×1 2×7", so that
 * one can be held against the other. Where screen or storage may lag behind the keys, the tests
 * poll instead of reading once.
 */
import type { Page } from "playwright-core";
import { expect, test } from "vitest";
import type { Role } from "../shared/records/account";
import type { LedgerEntry } from "../shared/records/ledger";
import type { Variant } from "../shared/records/product";
import type { CartLine, SaleOrder } from "../shared/records/sale";
import type { StockMove } from "../shared/records/stock";
import type { StorageKey } from "../shared/records/stored";
import { scan as scanOn } from "./helper/scanner";
import { answerStop, stored as storedAt } from "./helper/screens";
import { openShop, type Shop } from "./helper/shop";

/**
 * The id is added to a thirteen-digit base, so the code keeps its length and ends in the id:
 * variant 7 gets 8961000000007.
 */
const barcode = (id: number) => String(8_961_000_000_000 + id);
const product = (id: number, name: string, attributes = {}) => ({ id, name, status: "Active", image: "", attributes });
/**
 * Whatever stands in `more` is spread last and wins over the defaults, so a test names just the
 * price, stock or attributes it cares about.
 */
const variant = (id: number, productId: number, more = {}) => {
  const sku = `S-${id}`;
  return {
    id,
    productId,
    sku,
    barcode: barcode(id),
    price: 100,
    cost: 60,
    discount: 0,
    stock: 50,
    lowStockLimit: 5,
    ...more,
  };
};

const ITEMS = Array.from({ length: 30 }, (_, place) => place + 1);
const SIZES = ["S", "M", "L", "XL"];
/**
 * Variant n belongs to product 1000 + n, costs 100 and has 50 in stock; most sums and stock
 * figures below rest on these two numbers. The polo has the variants 100 to 103, one for each
 * size, and its second size, M, has none in stock.
 */
const goods = {
  pos_products: [...ITEMS.map((id) => product(1000 + id, `Item ${id}`)), product(2000, "Polo Shirt")],
  pos_variants: [
    ...ITEMS.map((id) => variant(id, 1000 + id)),
    ...SIZES.map((size, place) => variant(100 + place, 2000, { attributes: { size }, stock: place === 1 ? 0 : 9 })),
  ],
  pos_customers: [{ id: 1, name: "Bilal Khan", phone: "03001234567", status: "Active", creditLimit: 0 }],
  pos_tax_enabled: false,
};

/**
 * Both are replaced by openCounter and shared by the whole file, so these tests can't run at the
 * same time as one another.
 */
let page: Page;
let host: Shop["host"];
/**
 * A key in `more` replaces the whole list of that name and isn't merged with it. A test that adds
 * an article therefore spreads goods.pos_products and goods.pos_variants first, or the thirty
 * items are gone, as in the rice test. Waiting for the search box keeps the first scan from
 * arriving before the counter is there.
 */
async function openCounter(role: Role, more: Partial<typeof goods> = {}) {
  ({ page, host } = await openShop({ entries: { ...goods, ...more }, as: role }));
  await page.getByRole("navigation", { name: "Pages" }).getByRole("button", { name: "POS Sales" }).click();
  await page.getByRole("combobox", { name: "Search or scan a product" }).waitFor();
}

/**
 * Chains the presses so that a key goes down after the one before it has been handled by the
 * page's keyboard; started together, their order would not be certain.
 */
const press = (...keys: string[]) =>
  keys.reduce((before, key) => before.then(() => page.keyboard.press(key)), Promise.resolve());
/**
 * One scan is awaited before the next begins, since they share a single keyboard and their digits
 * could otherwise mix.
 */
const scan = async (...ids: number[]) => {
  for (const id of ids) await scanOn(page, barcode(id));
};
/**
 * Drops "Item " from the names to keep expectations short: four of Item 1 become "1×4", while a
 * polo stays "Polo Shirt×1".
 */
const linesOf = (items: readonly Pick<CartLine, "name" | "quantity">[]) =>
  items.map(({ name, quantity }) => `${name.replace("Item ", "")}×${quantity}`).join(" ");

/**
 * Reads the quantity boxes themselves and not the figures behind them, so it gives what the
 * cashier sees, even if that is no number. The label "Quantity of Item 1" is cut down to "1" to
 * match linesOf, and an empty cart gives an empty string.
 */
const cart = () =>
  page
    .locator("[data-cart-quantity]")
    .evaluateAll((fields) =>
      (fields as HTMLInputElement[])
        .map(({ ariaLabel, value }) => `${ariaLabel?.replace(/Quantity of (Item )?/, "")}×${value}`)
        .join(" "),
    );

/**
 * The row type is the caller's word for what lies under the key; nothing checks it at run time.
 */
const stored = <Row>(key: StorageKey) => storedAt<Row[]>(page, key);

/** The saved bills, the newest first. */
const bills = async () => (await stored<SaleOrder>("pos_completed_orders")).map(({ items }) => linesOf(items));

test("what is typed as a quantity is in the total before Enter, and is what is charged", async () => {
  await openCounter("cashier");
  const total = page.getByRole("region", { name: "Order summary" }).locator(".sum-total");
  await scan(1, 2);
  // Tab leads from the scan to the quantity of the article scanned last, here Item 2. Twelve of it
  // and one of Item 1 make 1,200 + 100 = 1,300, with no Enter pressed.
  await press("Tab", "1", "2");
  await expect.poll(() => total.innerText()).toContain("1,300");
  // Leaves a 1 in the box, so the total falls to 100 + 100. The 5 then makes it 15, and F12 has to
  // charge 1,500 + 100 = 1,600.
  await press("Backspace");
  await expect.poll(() => total.innerText()).toContain("200");
  await press("5", "F12");
  await expect
    .poll(async () => (await stored<SaleOrder>("pos_completed_orders")).map((bill) => bill.total))
    .toEqual([1_600]);
});

test("a quantity that was typed too high is corrected by what its box shows already, and by no look at the box", async () => {
  // Two batches of one product, with 6 and 48 in stock. Neither the cart nor the bill names the
  // batch, so both appear as Panadol and differ by quantity alone.
  const batches = [
    variant(201, 2001, { stock: 6, attributes: { batch_no: "B1", expiry_date: "2099-01" } }),
    variant(202, 2001, { stock: 48, attributes: { batch_no: "B2", expiry_date: "2099-02" } }),
  ];
  await openCounter("cashier", {
    pos_products: [...goods.pos_products, product(2001, "Panadol")],
    pos_variants: [...goods.pos_variants, ...batches],
  });
  await scan(201);
  // Forty-four are more than the first batch holds, so it gives its 6 and the second the remaining
  // 38.
  await press("Tab", "4", "4", "Enter");
  await expect.poll(cart).toBe("Panadol×6 Panadol×38");

  // Focus alone must change nothing: the box shows 6, but that is the first batch's share of 44,
  // and taking it for an entry would drop the other 38.
  const first = page.locator("[data-cart-quantity]").first();
  await first.focus();
  await scan(1);
  await expect.poll(cart).toBe("Panadol×6 Panadol×38 1×1");
  await first.focus();
  // Now the same 6 is really typed. It counts as the quantity wanted of the article, though the
  // box shows no other figure than before, and the second batch's line goes.
  await press("6");
  await scan(1);
  await expect.poll(cart).toBe("Panadol×6 1×2");
});

test("2,5 kilos are neither 25 nor the one from before: nothing is sold, held or taken back until it is a number", async () => {
  await openCounter("manager", {
    pos_products: [...goods.pos_products, product(2001, "Sugar", { unit: "Kg" })],
    pos_variants: [...goods.pos_variants, variant(201, 2001, { price: 125 })],
  });
  // Gives label and content of the focused field together, so one comparison proves both that the
  // cursor is back in the right box and that the faulty text is still there to be corrected.
  const focused = () =>
    page.evaluate(() => {
      const field = document.activeElement as HTMLInputElement;
      return `${field.ariaLabel}: ${field.value}`;
    });
  const note = page.getByText("Write it without a comma.", { exact: true });
  await scan(1, 201);
  await press("Tab", "2", ",", "5", "F12");
  // The last argument is the key that answers the stop. Escape goes back to the sale with nothing
  // saved; the tests that answer with F12 expect the bill to be completed.
  await answerStop(page, "Sugar: 2,5 is no number.", "Escape");
  await note.waitFor();
  // Moving on to the product search takes the note away but not the fault, so the next F12 has to
  // stop at the same text again.
  await press("F2", "i", "t", "e", "m");
  await note.waitFor({ state: "detached" });
  await press("F12");
  await answerStop(page, "Sugar: 2,5 is no number.", "Escape");
  await expect.poll(focused).toBe("Quantity of Sugar: 2,5");
  await page.getByRole("button", { name: "Hold", exact: true }).click();
  await expect.poll(focused).toBe("Quantity of Sugar: 2,5");
  // Neither F12 nor Hold may have written anything: completed and held orders are both still empty
  // lists.
  expect([await bills(), await stored("pos_held_orders")]).toEqual([[], []]);
  // The first key replaces the old text, which works because the box is entered with its content
  // selected; otherwise the digits would be added to 2,5.
  await press("2", ".", "5", "F12");
  await expect.poll(bills).toEqual(["1×1 Sugar×2.5"]);

  const [bill] = await stored<SaleOrder>("pos_completed_orders");
  await page.getByRole("dialog", { name: "Sale invoice" }).waitFor();
  // Enter puts the receipt away and the two letters open the suggestions, so that F11 has
  // something to close. A list left open would lie over the return dialog.
  await press("Enter", "s", "u");
  const found = page.locator('[aria-label="Product suggestions"]');
  await found.waitFor();
  await press("F11");
  await page.getByRole("dialog", { name: "Return an item" }).waitFor();
  expect(await found.count()).toBe(0);
  // The bill's own id, read from storage, is scanned to call up the order that is to be returned.
  await scanOn(page, String(bill?.id));
  const quantity = page.getByLabel("Return quantity for Sugar");
  await quantity.focus();
  await press("2", ",", "5");
  await page.getByLabel("Return quantity for Item 1").focus();
  // F12 is pressed from the box of Item 1, which is in order. The cursor must jump to the one that
  // isn't.
  await press("1", "F12");
  await expect.poll(focused).toBe("Return quantity for Sugar: 2,5");
  await press("2", ".", "5", "F12");
  // One Item 1 at 100 and 2.5 kg of sugar at 125 make 412.50, which the button shows as 413.
  await page.getByRole("button", { name: "Confirm return · Rs. 413" }).waitFor();
});

test("a 3* that lands in an amount gives nothing away, and neither does an article without a price", async () => {
  await openCounter("manager", {
    pos_products: [...goods.pos_products, product(2001, "Basket")],
    pos_variants: [...goods.pos_variants, variant(201, 2001, { price: 0 })],
  });
  const discount = page.getByLabel("Order discount in rupees");
  await scan(1);
  await discount.fill("10");
  await discount.press("End");
  // The cursor stands behind the 10, so the field now reads 103*. It must pass neither for a
  // discount of 103 nor for three of the next article.
  await page.keyboard.type("3*", { delay: 80 });
  await scan(2);
  await press("F12");
  await answerStop(page, "Order discount: 103* is no number.", "Escape");
  // The faulty text stays for the cashier to see, Item 2 is in the cart once and not three times,
  // and no bill exists.
  expect([await discount.inputValue(), await cart(), await bills()]).toEqual(["103*", "1×1 2×1", []]);
  await page.getByText("The article scanned next has counted once.").waitFor();
  // The discount is put right first, or the next F12 would stop at it and not at the quantity
  // tested below.
  await discount.fill("10");

  await page.getByLabel("Quantity of Item 1", { exact: true }).focus();
  await page.keyboard.type("3*", { delay: 80 });
  await scan(2);
  await press("F12");
  await answerStop(page, "Item 1: 3* is no number.", "Escape");
  expect(await bills()).toEqual([]);
  // Escape has left the cursor in the box of Item 1, so the 1 lands there. Item 2 has been scanned
  // twice by now, which gives the 2×2 at the end.
  await press("1", "Enter");

  // An article priced at 0 is named on screen as left out, and the cart has to stay as it was.
  await scan(201);
  await page.getByText("Basket has no selling price.").waitFor();
  await page.getByText("Not on this bill: Basket, no selling price.").waitFor();
  expect(await cart()).toBe("1×1 2×2");
});

test("rice for a thousand rupees costs a thousand at every price, on the button and on the bill", async () => {
  // The attributes hold prices as text. With the normal price of 200, a thousand rupees buy 1,000
  // / 200 = 5 kg, at wholesale 1,000 / 160 = 6.25 kg, and on credit 1,000 / 250 = 4 kg.
  const attributes = { wholesale_price: "160", udhaar_price: "250" };
  await openCounter("manager", {
    pos_products: [product(2001, "Rice", { unit: "Kg" })],
    pos_variants: [variant(201, 2001, { price: 200, attributes })],
  });
  const summary = page.getByRole("region", { name: "Order summary" });
  // The button is looked up by its full text, so a wrong weight or a rounded amount fails here,
  // before anything is in the cart.
  const addRice = async (kilos: string) => {
    await page.getByRole("combobox", { name: "Search or scan a product" }).fill("rice");
    await page.getByRole("option", { name: "Rice" }).click();
    await page.getByLabel("Amount (Rs.)").fill("1000");
    await page.getByRole("button", { name: `Add ${kilos} kg — Rs. 1,000`, exact: true }).click();
  };
  const sumIs = (sum: string) => expect.poll(() => summary.locator(".sum-total").innerText()).toContain(sum);

  await addRice("5");
  await sumIs("Rs. 1,000");
  const wholesale = page.getByRole("checkbox", { name: "Wholesale rates" });
  await wholesale.check();
  // The 5 kg already in the cart are priced anew at 160, which makes 800. Another 6.25 kg add
  // exactly 1,000.
  await sumIs("Rs. 800");
  await addRice("6.25");
  await sumIs("Rs. 1,800");
  await wholesale.uncheck();
  await summary.getByRole("button", { name: "Clear" }).click();

  // The customer is chosen before the rice is added, so that the amount is turned into kilos at
  // the credit price from the start.
  await summary.getByRole("button", { name: "Credit", exact: true }).click();
  await page.keyboard.type("bilal");
  await press("Enter");
  await page.getByRole("checkbox", { name: "Credit (on account)" }).waitFor();
  await addRice("4");
  await sumIs("Rs. 1,000");
  await press("F12");
  await expect
    .poll(async () =>
      (await stored<SaleOrder>("pos_completed_orders")).map((bill) => [linesOf(bill.items), bill.total]),
    )
    .toEqual([["Rice×4", 1_000]]);
});

test("customer after customer is served without the mouse", async () => {
  await openCounter("cashier");
  await scan(1, 2, 2);
  // This cashier may give no discount: what is typed for one is no quantity either, and is said to count for nothing.
  await press("Tab", "7", "F4", "5", "F12");
  // F12 as the answer completes the sale without the 5: Item 2 keeps its 7, and the bill isn't
  // reduced.
  await answerStop(page, "Not on this bill: “5”", "F12");
  await expect.poll(bills).toEqual(["1×1 2×7"]);

  // The receipt gives way to the next customer's goods.
  await scan(3);
  await expect.poll(cart).toBe("3×1");
  await page.keyboard.type("polo", { delay: 60 });
  await press("Enter");
  await page.getByRole("dialog", { name: "Choose size for Polo Shirt" }).waitFor();
  await press("3");
  await expect.poll(cart).toBe("3×1 Polo Shirt×1");
  await press("F12");
  // Bills come newest first, so index 0 is this customer's and the earlier one has moved down.
  await expect.poll(async () => (await bills())[0]).toBe("3×1 Polo Shirt×1");
  await press("Enter");
  await page.getByText("Cart is empty").waitFor();
});

test("a scanner that never stops loses nothing and mixes nothing up", async () => {
  await openCounter("cashier");
  // Items 1 to 10, 11 to 20 and 21 to 30. The empty defaults are there for the type checker, as
  // destructuring may yield undefined.
  const [first = [], second = [], third = []] = [ITEMS.slice(0, 10), ITEMS.slice(10, 20), ITEMS.slice(20)];
  await scan(...first);
  // Into the quantity that was typed last, then while the bill is saved and its receipt opens.
  await press("Tab", "4");
  await page.waitForTimeout(100);
  await scan(...second.slice(0, 1));
  await press("F12");
  // Items 12 to 20 arrive after F12 with no wait for the receipt, and belong to the next
  // customer's cart.
  await scan(...second.slice(1));
  await press("F10");
  await scan(...third.slice(0, 1));
  // While a size is being asked for, where a digit alone picks one.
  await page.keyboard.type("polo", { delay: 60 });
  await press("Enter");
  await page.getByRole("dialog", { name: "Choose size for Polo Shirt" }).waitFor();
  // Each barcode is full of digits that could pick a size. The polo must not turn up in the cart,
  // and items 22 to 30 must.
  await scan(...third.slice(1));
  await press("Escape");

  const ones = (ids: number[]) => ids.map((id) => `${id}×1`).join(" ");
  await expect.poll(cart).toBe(ones([...second.slice(1), ...third]));
  // slice(0, -1) leaves out Item 10, which is written separately with its 4.
  await expect.poll(async () => (await bills())[0]).toBe(`${ones(first.slice(0, -1))} 10×4 11×1`);
});

test("a scan without its Enter chooses nothing in a popup, and is sold by the press of the mouse behind it", async () => {
  const eggs = variant(201, 2001, { sku: "566", barcode: "566" });
  await openCounter("cashier", {
    pos_products: [...goods.pos_products, product(2001, "Eggs")],
    pos_variants: [...goods.pos_variants, eggs],
  });
  await page.getByRole("combobox", { name: "Search or scan a product" }).fill("polo");
  await press("Enter");
  const picker = page.getByRole("dialog", { name: "Polo Shirt" });
  await picker.waitFor();
  // With no closing key, the end of the barcode has to be noticed some other way. Its digits must
  // not pick a size in the open dialog.
  await scanOn(page, barcode(1), { end: "nothing" });
  await expect.poll(cart).toBe("1×1");
  await scanOn(page, barcode(2), { end: "Tab" });
  await expect.poll(cart).toBe("1×1 2×1");
  await picker.waitFor();
  await press("1");
  await scanOn(page, barcode(3), { end: "nothing" });
  // The click comes with no wait for the cart, so the scan of Item 3 may still be pending and has
  // to be on the bill all the same.
  await page.getByRole("button", { name: "Complete Sale" }).click();
  await expect.poll(bills).toEqual(["1×1 2×1 Polo Shirt×1 3×1"]);

  // A short label whose scanner ends with Tab, while a quantity is typed.
  await scan(1);
  await page.locator("[data-cart-quantity]").focus();
  // The box receives a 2 and then 566. The 2 must stay as the quantity and 566 be sold as eggs,
  // instead of a quantity of 2566.
  await scanOn(page, eggs.sku, { behind: "2", end: "Tab" });
  await expect.poll(cart).toBe("1×2 Eggs×1");
});

test("the keys are the shop's, and a window with an open sale asks before it closes", async () => {
  await openCounter("cashier");
  await scan(1);
  // Groups the keys by the fate expected of them; the group names are the very words the listener
  // below writes into the title.
  const keys = {
    "held back":
      "F5 Control+r Control+w Control+p Control+f Control+= Control+Shift+Delete Control+Shift+i Alt+ArrowLeft",
    "used by the shop": "F1 F8",
    "the field's own": "Control+c Control+ArrowLeft Shift+ArrowLeft a",
  };
  await page.evaluate(() => {
    // Takes the browser's own getter from the prototype, because a property set on a single event
    // can hide it. An event that reads as not prevented, while this getter says it is, has been
    // held back from the browser without being used by a screen.
    const isStopped = Object.getOwnPropertyDescriptor(Event.prototype, "defaultPrevented")?.get;
    // The shop's screens tell each other by the same sign that a key has been used.
    window.addEventListener("keydown", (event) => {
      document.title = event.defaultPrevented
        ? "used by the shop"
        : isStopped?.call(event)
          ? "held back"
          : "the field's own";
    });
  });
  for (const [fate, each] of Object.entries(keys)) {
    for (const key of each.split(" ")) {
      await press(key);
      // The key is part of both strings, so a failure tells which one went wrong.
      expect(`${key}: ${await page.title()}`).toBe(`${key}: ${fate}`);
    }
  }

  // Undo for an article comes too late, and must not take what was typed elsewhere.
  const filter = page.getByLabel("Find an item in the cart");
  await filter.click();
  await page.keyboard.type("p");
  // F1 moves the cursor out of the filter, so this undo must leave the p alone. The same keys
  // pressed inside the filter take it away.
  await press("F1", "Control+z");
  expect(await filter.inputValue()).toBe("p");
  await filter.click();
  await press("Control+z");
  expect(await filter.inputValue()).toBe("");

  // The wait begins before the close, or the question could be asked with nobody listening.
  // Dismissing it keeps the page open, and the cart can still be read.
  const asked = page.waitForEvent("dialog");
  await page.close({ runBeforeUnload: true });
  const question = await asked;
  expect(question.type()).toBe("beforeunload");
  await question.dismiss();
  expect(await cart()).toBe("1×1");
});

test("an hour at the counter, by the keyboard alone", async () => {
  await openCounter("manager");
  const button = (name: string | RegExp) => page.getByRole("button", { name });
  const dialog = (name: string) => page.getByRole("dialog", { name, exact: true });
  /** Saves what is in the cart, and puts the receipt away. */
  const sold = async (...keys: string[]) => {
    await press(...keys);
    await dialog("Sale invoice").waitFor();
    await press("Enter");
    await page.getByText("Cart is empty").waitFor();
  };

  // Four of one, three of another, and fifty rupees off.
  await scan(1);
  await press("Tab", "4", "F1");
  await page.keyboard.type("3x", { delay: 80 });
  await scan(2);
  // Types 509; the cursor then steps back before the 9 and deletes it, leaving 50. The bill is 4 ×
  // 100 + 3 × 100 - 50 = 650.
  await press("F4", "5", "0", "9");
  // What is deleted is the 9, and no line of the bill.
  await press("ArrowLeft", "Delete");
  await sold("F12");

  // The second customer has forgotten something, and the third pays partly by card.
  await scan(3, 4);
  await button("Hold").press("Enter");
  await page.getByText("Cart is empty").waitFor();
  await scan(5);
  await press("F6", "6", "0", "Enter");
  await sold("Enter");
  await press("F3");
  await dialog("Held orders").waitFor();
  await press("1");
  await expect.poll(cart).toBe("3×1 4×1");
  await sold("F12");

  await scan(6);
  await button(/^Walk-in customer/).press("Enter");
  await page.keyboard.type("bilal");
  await press("Enter");
  await page.getByRole("checkbox", { name: "Credit (on account)" }).press("Space");
  await sold("F12");

  // He comes back for one more, and wants it on the same bill.
  await press("F9");
  await page.getByText("INV-4").waitFor();
  await press("ArrowDown", "Enter");
  await button("Edit Bill").press("Enter");
  await expect.poll(cart).toBe("6×1");
  await scan(6, 7);
  await press("F12");
  // The changed bill has 6×2 and 7×1 for 300 where it had 100, so the account grows by the
  // difference alone.
  await page.getByText("Customer account increases by Rs. 200").waitFor();
  await page.waitForTimeout(750);
  await sold("Enter");

  // The card customer takes something else instead.
  await press("F11");
  await page.keyboard.type("INV-2");
  await press("Enter");
  await dialog("Return order").waitFor();
  await press("ArrowRight");
  await button("Return & Exchange").press("Enter");
  await page.getByText("Add the replacement product to the cart").waitFor();
  // The new goods cost 200 and the returned Item 5 is worth 100, so there is still something for
  // the customer to pay.
  await scan(8, 9);
  await page.getByText("Customer pays").waitFor();
  await sold("F12");

  const sales = await stored<SaleOrder>("pos_completed_orders");
  // Five rows for five customers: the edited bill has replaced its first version in place, and the
  // bill of Item 5 stays on record though its goods came back.
  expect(sales.map(({ items, total, paymentMethod }) => `${linesOf(items)} = ${total} ${paymentMethod}`)).toEqual([
    "8×1 9×1 = 200 Cash",
    "6×2 7×1 = 300 Credit",
    "3×1 4×1 = 200 Cash",
    "5×1 = 100 Split",
    "1×4 2×3 = 650 Cash",
  ]);
  const stocks = (await stored<Variant>("pos_variants")).slice(0, 9).map(({ stock }) => stock);
  // Item 5 is back at 50 through the return, and Item 6 lost two in total, not three, although its
  // bill was saved twice.
  expect(stocks).toEqual([46, 47, 49, 49, 50, 48, 49, 49, 49]);
  const moves = await stored<StockMove>("pos_stock_moves");
  // Nine articles began with 450 and now have 436. The moves must add up to the same -14: fifteen
  // sold and one returned.
  expect(moves.reduce((sum, { qty }) => sum + qty, 0)).toBe(436 - 450);
  const account = await stored<LedgerEntry>("pos_ledger_txns");
  // Bilal's edited bill of 300 is what remains; the first 100 must not be counted on top.
  expect(account.reduce((sum, { debit, credit }) => sum + debit - credit, 0)).toBe(300);
});

test("what goes on an account or comes from it is neither sold for cash nor forgotten", async () => {
  await openCounter("manager");
  // Gives undefined as long as no bill is saved, which is how the test below sees that the second
  // Enter sold nothing.
  const bill = async () => {
    const [newest] = await stored<SaleOrder>("pos_completed_orders");
    return newest && `${linesOf(newest.items)} ${newest.paymentMethod}`;
  };
  const choose = async (way: "Walk-in customer" | "Credit") => {
    await page.getByRole("button", { name: way, exact: true }).press("Enter");
    await page.keyboard.type("bilal");
    // The second press would complete the sale.
    await press("Enter", "Enter");
  };
  const credit = page.getByRole("checkbox", { name: "Credit (on account)" });

  await scan(1);
  await choose("Credit");
  await expect.poll(() => credit.isChecked()).toBe(true);
  expect(await bill()).toBeUndefined();
  await press("F12");
  await expect.poll(bill).toBe("1×1 Credit");

  await page.waitForTimeout(600);
  await scan(2);
  await choose("Walk-in customer");
  await page.getByRole("textbox", { name: "Receive" }).fill("60");
  await press("F12");
  await answerStop(page, 'Rs. 60 stands under "Receive".', "Escape");
  // The newest bill is still the one before, so the 60 typed under "Receive" has not been turned
  // into a cash sale.
  expect(await bill()).toBe("1×1 Credit");
  // Enter takes up the 60, and 100 - 60 = 40 is shown as owed.
  await press("Enter");
  await page.getByText("owes Rs. 40").waitFor();
  await press("F6", "7", "0", "F12");
  await expect.poll(bill).toBe("2×1 Split");
});

test("a customer who is only half typed takes no barcode, and is gone with the sale", async () => {
  await openCounter("manager");
  await page.getByRole("button", { name: "Credit", exact: true }).press("Enter");
  await page.keyboard.type("zaid", { delay: 60 });
  await press("Enter");
  const name = page.getByRole("textbox", { name: "Name" });
  await name.waitFor();
  // Goods that the shop doesn't know.
  await scanOn(page, "8969999999994");
  await page.getByText("Nothing found for 8969999999994.").waitFor();
  expect(await name.inputValue()).toBe("zaid");
  await scan(1);
  await press("F12");
  await answerStop(page, "Choose who buys on credit", "Escape");
  expect(await bills()).toEqual([]);

  await name.press("Escape");
  await press("Escape");
  // includeHidden lets the button be found even while it is hidden from the accessibility tree.
  const walkIn = page.getByRole("button", { name: "Walk-in customer", exact: true, includeHidden: true });
  await walkIn.press("Enter");
  await page.keyboard.type("zaid", { delay: 60 });
  await page.waitForTimeout(600);
  await scan(2);
  await press("F12");
  await answerStop(page, "Not on this bill: 8969999999994, nothing found.", "F12");
  await expect.poll(bills).toEqual(["1×1 2×1"]);
  // With the sale done, the button bears its first name again, so no trace of zaid is carried over
  // to the next customer.
  await walkIn.waitFor();
});

test("what is browsed for next takes the place of the last search", async () => {
  await openCounter("cashier");
  await press("F10");
  await page.keyboard.type("polo");
  await press("F8", "F10");
  const search = page.getByRole("textbox", { name: "Search by name or barcode" });
  await search.waitFor();
  expect(await search.inputValue()).toBe("polo");
  // Typed straight over the polo carried along from the counter; had that text not been selected,
  // the box would read "poloitem 7".
  await page.keyboard.type("item 7", { delay: 60 });
  expect(await search.inputValue()).toBe("item 7");
});

test("however slowly the shop stores, each bill has its own customer", async () => {
  await openCounter("manager");
  // A bill without a customer prints as "undefined", which the cash sale below counts on.
  const newest = async () => {
    const [bill] = await stored<SaleOrder>("pos_completed_orders");
    return bill && `${linesOf(bill.items)} ${bill.paymentMethod} ${bill.customerName}`;
  };
  const credit = page.getByRole("button", { name: "Credit", exact: true });

  await scan(1);
  await credit.press("Enter");
  await page.keyboard.type("zaid", { delay: 60 });
  await press("Enter", "Enter");
  await page.keyboard.type("03007654321", { delay: 60 });
  // SIGSTOP freezes the host process until SIGCONT, so the saving of the customer hangs for as
  // long as the test likes. Stored bills are polled after the host runs again.
  host.kill("SIGSTOP");
  await press("Enter");
  await scan(2);
  await press("F12");
  await page.getByText("The new customer is still being saved.").waitFor();
  await page.keyboard.type("ite", { delay: 60 });
  host.kill("SIGCONT");
  // It needs no answer once he is there.
  await expect.poll(newest).toBe("1×1 2×1 Credit zaid");
  // The letters typed during the wait are still in the search box after the sale has gone through,
  // so the rest completes them to "item 3".
  await page.keyboard.type("m 3", { delay: 60 });
  expect(await page.getByRole("combobox", { name: "Search or scan a product" }).inputValue()).toBe("item 3");
  await press("Escape");

  // While a bill is saved, the next customer is looked for.
  await scan(3);
  await page.waitForTimeout(600);
  host.kill("SIGSTOP");
  await press("F12");
  await scan(4);
  // Credit is chosen for the next customer while Item 3's bill is still on its way. That bill must
  // stay a cash sale without a name, and the half-typed "bil" must survive its completion.
  await credit.press("Enter");
  await page.keyboard.type("bil", { delay: 60 });
  host.kill("SIGCONT");
  await expect.poll(newest).toBe("3×1 Cash undefined");
  await expect.poll(cart).toBe("4×1");
  await page.keyboard.type("al", { delay: 60 });
  await press("Enter");
  await page.getByText("Bilal Khan").waitFor();
  await page.waitForTimeout(600);
  await press("F12");
  await expect.poll(newest).toBe("4×1 Credit Bilal Khan");
});

test("the next receipt is looked up from wherever the last one has left the cursor", async () => {
  await openCounter("manager");
  for (const id of [1, 2]) {
    await scan(id);
    await press("F12");
    await page.getByRole("dialog", { name: "Sale invoice" }).waitFor();
    await press("Enter");
    await page.waitForTimeout(600);
  }
  await press("F9");
  const search = page.getByRole("textbox", { name: "Search orders" });
  await search.waitFor();
  await scanOn(page, "INV-1");
  // The second number replaces the first in the search box; joined together, they would find
  // nothing.
  await scanOn(page, "INV-2");
  expect(await search.inputValue()).toBe("INV-2");
  await expect.poll(() => page.locator("[data-order-row]").allInnerTexts()).toEqual([expect.stringContaining("INV-2")]);
  await press("ArrowDown", "Enter");
  await page.getByRole("dialog").waitFor();
  await press("Escape");
  await page.getByRole("dialog").waitFor({ state: "detached" });
  // Closing the order leaves the cursor outside the search box. The scan must find its way back
  // there, and the Enter behind it must not open an order.
  await scanOn(page, "INV-1");
  await expect.poll(() => page.locator("[data-order-row]").allInnerTexts()).toEqual([expect.stringContaining("INV-1")]);
  expect(await page.getByRole("dialog").count()).toBe(0);
});
