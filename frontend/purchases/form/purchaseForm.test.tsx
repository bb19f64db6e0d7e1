// @vitest-environment jsdom
import { act } from "react";
import { expect, test, vi } from "vitest";
import type { Variant } from "../../../shared/records/product";
import type { Purchase } from "../../../shared/records/purchase";
import { currentBusinessDay } from "../../core/providers/businessDayClient";
import { openScreen } from "../../core/testing/openScreen";
import { SCANNER_GAP_MS } from "../../kit/scanner/keyBurst";
import { typeInto } from "../../kit/scanner/typeInto";
import { usePurchaseWork } from "../usePurchaseWork";
import { PurchaseForm } from "./PurchaseForm";
import { emptyLine, newEntry, type PurchaseEntry } from "./purchaseEntry";

/**
 * The id is that of a variant in pos_variants, not of the product header 1001. The cost of 30
 * differs on purpose from the 28 that `medicine` has in the catalogue, so a test can tell a typed
 * price from one that the catalogue brought.
 */
const line = (productId: number, qty: number) => ({ productId, name: "Panadol", sku: `P${productId}`, qty, cost: 30 });
/**
 * Here `productId` is the header in pos_products and `id` is what a purchase line names. The stock
 * of 5 is the base for later sums: ten more received into it make 15.
 */
const medicine = (id: number, attributes: Record<string, string>, productId = 1001) => {
  return { id, productId, sku: `P${id}`, price: 35, cost: 28, stock: 5, status: "Active", attributes };
};
/**
 * Variant 1 is a batch and variant 2 a single unit with the number S0, both under one header.
 * Variants that a test adds by receiving goods therefore get ids from 3 on.
 */
const STORED = {
  biz_type: "pharmacy",
  pos_products: [{ id: 1001, name: "Panadol", status: "Active" }],
  pos_variants: [medicine(1, { batch_no: "B1", expiry_date: "2027-01-31" }), medicine(2, { serial_imei: "S0" })],
  pos_suppliers: [{ id: 7, name: "GSK" }],
};

/**
 * `usePurchaseWork` is a hook and has to run while a component renders, hence this small wrapper.
 * The form gets `isNew` here even in tests that open a purchase which is stored already.
 */
function Screen({ opened, onClose }: { opened: PurchaseEntry; onClose(): void }) {
  return <PurchaseForm opened={opened} isNew work={usePurchaseWork()} backLabel="Back" onClose={onClose} />;
}

/**
 * Opens the form on an entry that could be saved as it is: supplier 7 exists, and `newEntry` gives
 * it the status Received and payment in cash. `closed` is called once a save has gone through, so
 * tests wait for it before they read what was stored.
 */
async function openForm(items: PurchaseEntry["items"], stored = STORED, more: Partial<PurchaseEntry> = {}) {
  const closed = vi.fn();
  // `more` is spread last, so a test can replace the status, the date, the supplier or the id.
  // `items` takes the place of the one empty line that `newEntry` brings.
  const opened = { ...newEntry("2026-03-10", "1"), supplierId: 7, supplier: "GSK", items, ...more };
  const screen = await openScreen(<Screen opened={opened} onClose={closed} />, { stored });
  return { ...screen, closed, save: () => screen.press("Save Purchase") };
}

// The batch lacks its expiry, so the first save must stop before anything is written. The second
// one has to make the batch and both units along with the purchase, in one go.
test("a new batch and units that are typed but not added come with the purchase all the same", async () => {
  const { shop, page, save, closed, notices, until } = await openForm([
    { ...line(1, 10), key: "a", batch: { batchNo: "B2", expiry: "" } },
    { ...line(2, 2), key: "b", serials: "S1 S2" },
  ]);
  // The batch field shows that the form is drawn with its rows. Without this wait, the save could
  // be pressed too early.
  await until(() => expect(page.querySelector('[name="batch"]')).not.toBeNull());

  await save();
  // The whole list is compared, not just its last entry, so a second message for the same save
  // would fail here.
  await until(() => expect(notices).toEqual(["Enter the batch no and expiry"]));
  expect(document.activeElement).toBe(page.querySelector('[name="batch"]'));
  expect(shop.value("pos_purchases")).toBeNull();

  // React remembers the last value that was set on the input itself. The setter of the prototype
  // goes round that memory, so the input event counts as a change and reaches the form's handler.
  await act(async () => {
    const expiry = page.querySelector<HTMLInputElement>('tbody input[type="date"]');
    Object.getOwnPropertyDescriptor(HTMLInputElement.prototype, "value")?.set?.call(expiry, "2028-06-30");
    expiry?.dispatchEvent(new Event("input", { bubbles: true }));
  });
  await save();
  await until(() => expect(closed).toHaveBeenCalledOnce());
  const variants = shop.value("pos_variants") as Variant[];
  // Ten pieces go into the new B2, though the row names variant 1: B1 keeps its 5. The row with
  // two numbers becomes two variants with a stock of 1 each, and S0 is left as it was.
  expect(variants.map(({ stock, attributes }) => [stock, attributes?.batch_no ?? attributes?.serial_imei])).toEqual([
    [5, "B1"],
    [5, "S0"],
    [10, "B2"],
    [1, "S1"],
    [1, "S2"],
  ]);
  // The lines now name the new variants 3, 4 and 5 instead of those that were entered. The sku of
  // the batch is made while saving, so it is read back from the stored variant. The cost stays at
  // the 30 of the row.
  expect((shop.value("pos_purchases") as Purchase[])[0]?.items).toEqual([
    { ...line(3, 10), sku: variants[2]?.sku },
    { ...line(4, 1), sku: "S1" },
    { ...line(5, 1), sku: "S2" },
  ]);
});

test("goods whose batch has expired aren't saved without a new one, unless somebody keeps it", async () => {
  // This is the empty batch that `receivedLine` gives a row when the goods found need a new one.
  // `isNeeded` tells it from a batch that somebody began to type of his own accord.
  const needed = { batchNo: "", expiry: "", isNeeded: true };
  const form = await openForm([{ ...line(1, 10), key: "a", batch: needed }]);
  const { shop, page, type, save, notices, press, closed, until } = form;
  await until(() => expect(page.textContent).toContain("This batch has expired."));
  // A day in the past is questioned at the field at once. It is emptied again so that the save
  // below fails for the missing batch and not for this date.
  await type("Expiry date", "31/01/2020");
  expect(page.textContent).toContain("This day is past.");
  await type("Expiry date", "");
  await save();
  await until(() => expect(notices).toEqual(["Enter the batch no and expiry"]));
  expect(document.activeElement).toBe(page.querySelector('[name="batch"]'));
  expect(shop.value("pos_purchases")).toBeNull();

  // Keeping it lifts the demand for a new batch: the ten pieces join variant 1, 5 + 10 = 15, and
  // no third variant appears.
  await press("Keep it");
  await save();
  await until(() => expect(closed).toHaveBeenCalledOnce());
  expect((shop.value("pos_variants") as Variant[]).map(({ stock }) => stock)).toEqual([15, 5]);
});

// Follows one line from Pending to Received and back. `asArrived` looks the item up again and can
// bring a batch that is needed, and `asOrdered` takes such a batch off again, since an order names
// no batch.
test("goods whose batch has expired since they were ordered need a new one when they come, and not before", async () => {
  // The expiry lies far enough back that the test doesn't depend on the day on which it runs.
  const stored = { ...STORED, pos_variants: [medicine(1, { batch_no: "B1", expiry_date: "2020-01-31" })] };
  const form = await openForm([{ ...line(1, 10), key: "a" }], stored, { status: "Pending" });
  const { shop, page, choose, save, closed, notices, until } = form;
  await until(() => expect(page.textContent).toContain("Into batch B1"));
  await choose("Status", "Received");
  expect(page.textContent).toContain("This batch has expired.");
  await save();
  await until(() => expect(notices).toEqual(["Enter the batch no and expiry"]));

  // Going back must also take away the demand for a batch, or an order could not be saved until
  // its goods were there.
  await choose("Status", "Pending");
  expect(page.textContent).not.toContain("This batch has expired.");
  await save();
  await until(() => expect(closed).toHaveBeenCalledOnce());
  expect(shop.value("pos_purchases")).toMatchObject([{ status: "Pending", items: [line(1, 10)] }]);
});

test("two and a half of a size are received neither as two nor at all", async () => {
  const shirt = { ...medicine(1, { size: "M" }), attributes: { size: "M" } };
  // The cast lets variants of another shape stand where the type of STORED is expected. Several
  // tests below do the same.
  const stored = { ...STORED, biz_type: "garments", pos_variants: [shirt] as never[] };
  const { page, press, type, find, until } = await openForm([emptyLine()], stored);
  await until(() => expect(page.textContent).toContain("Add by Size"));
  await press("Add by Size");
  await type("Search article by name or barcode", "Panadol");
  await press("Panadol");
  // "2.5" must neither be cut to 2 nor be dropped in silence. The alert names the mistake, and the
  // button counts 0 pieces and stays disabled until a whole number stands there.
  await type("No Color, M", "2.5");
  expect(document.querySelector("[role=alert]")?.textContent).toBe("Write a whole number.");
  expect(find("button", "Add 0 to purchase")).toHaveProperty("disabled", true);
});

/**
 * A phone with a stock of 0 still stands for its model in the catalogue. New ones that are entered
 * by the model's name take their cost of 45,000 from it.
 */
const SOLD = { id: 1, productId: 1001, sku: "S0", price: 50_000, cost: 45_000, stock: 0, status: "Active" };
const PHONES = {
  ...STORED,
  biz_type: "electronics",
  pos_products: [{ id: 1001, name: "Galaxy A15", status: "Active" }],
  pos_variants: [{ ...SOLD, attributes: { serial_imei: "S0" } }] as never[],
};
/**
 * Sku and stock in stored order, so one comparison shows which units are new, which have changed
 * and that no others were added.
 */
const stocks = (variants: unknown) => (variants as Variant[]).map(({ sku, stock }) => `${sku}: ${stock}`);

// Three saves are tried: without numbers, with the number of a phone that was sold, and with two
// new ones. Only the last may write anything, and S0 must keep its stock of 0.
test("phones that are entered by their name come in with numbers of their own, and none that was sold comes back", async () => {
  // The `productId` of a bill line is the id of the variant, 1, and not that of the header 1001.
  // That is what ties the sale to S0.
  const bill = { id: "INV-1", time: "2026-03-01T10:00:00Z", items: [{ productId: SOLD.id, quantity: 1 }] };
  const stored = { ...PHONES, pos_completed_orders: [bill] };
  const { shop, page, type, save, notices, closed, until } = await openForm([emptyLine()], stored);
  await type("Item name", "Galaxy A15");
  expect(page.querySelector('[name="serials"]')).not.toBeNull();
  await save();
  await until(() => expect(notices).toEqual(["Enter the IMEI or serial number of each Galaxy A15"]));
  expect(document.activeElement).toBe(page.querySelector('[name="serials"]'));
  // S0 belongs to a phone that was sold. Among the numbers of new phones it is refused, and the
  // message says how to take back this very one: by entering its number as the item.
  await type("IMEI / serial numbers", "S0 S1");
  await save();
  await until(() => expect(notices.at(-1)).toContain("To receive this very one, enter its number as the item"));
  await type("IMEI / serial numbers", "S1 S2");
  // The row began with a quantity of 1. `asCounted` raises it to the two numbers typed, so the
  // cash entry is 2 × 45,000 = 90,000.
  expect(page.textContent).toContain("a cash-book entry for Rs. 90,000.");
  await save();
  await until(() => expect(closed).toHaveBeenCalledOnce());
  expect(stocks(shop.value("pos_variants"))).toEqual(["S0: 0", "S1: 1", "S2: 1"]);
});

// The second scan of the barcode stands for another box, and its number doesn't follow. The first
// save says so and stops; the next one goes through without that box, so S100 alone comes in.
test("a box whose number was never scanned is named once", async () => {
  const barcode = "8806095360010";
  const stored = { ...PHONES, pos_variants: [{ ...SOLD, barcode, attributes: { serial_imei: "S0" } }] as never[] };
  const { shop, page, save, notices, closed, until } = await openForm([emptyLine()], stored);
  await until(() => expect(page.querySelector('[name="item"]')).not.toBeNull());
  // Each code ends with Enter, as a scanner sends it. The keys go to the page and not to a field,
  // and follow each other without a pause, which is what marks them as a scan.
  for (const key of [barcode, "S100", barcode].flatMap((code) => [...code, "Enter"])) {
    await act(async () => page.dispatchEvent(new KeyboardEvent("keydown", { key, bubbles: true, cancelable: true })));
  }
  expect(page.textContent).toContain("Scan one IMEI or serial number of this box.");
  await save();
  expect(notices.at(-1)).toContain("The last Galaxy A15 has no number yet");
  await save();
  await until(() => expect(closed).toHaveBeenCalledOnce());
  expect(stocks(shop.value("pos_variants"))).toEqual(["S0: 0", "S100: 1"]);
});

// Numbers can raise a quantity but not lower it: with 3 typed and 2 numbers, `asCounted` leaves 3.
// One is then missing, and the form asks instead of guessing which of the two is right.
test("a number that is missing among those of a delivery is asked for", async () => {
  const lines = [{ ...line(1, 3), name: "Galaxy A15", key: "a", serials: "S1 S2" }];
  const { shop, type, save, notices, closed, until } = await openForm(lines, PHONES);
  await save();
  await until(() => expect(notices).toEqual(["3 × Galaxy A15, but 2 numbers: correct the numbers or the quantity."]));
  // A refused save must not have created S1 and S2 already, or they would be in stock when the
  // numbers are typed again.
  expect(stocks(shop.value("pos_variants"))).toEqual(["S0: 0"]);
  await type("IMEI / serial numbers", "S1 S2 S3");
  await save();
  await until(() => expect(closed).toHaveBeenCalledOnce());
  expect(stocks(shop.value("pos_variants"))).toEqual(["S0: 0", "S1: 1", "S2: 1", "S3: 1"]);
});

// Taken for a scan, the name could add to the row that has this item already and make its 5 a 6,
// as `withGoods` merges goods. Typed by hand, it has to stay in the row where it was typed.
test("a name that is typed by hand is no scan, however soon Enter follows", async () => {
  const stored = { ...STORED, pos_products: [{ id: 1001, name: "Panadol Extra", status: "Active" }] };
  const { page, until } = await openForm([{ ...line(1, 5), key: "a" }], {
    ...stored,
    pos_variants: [STORED.pos_variants[0]] as never[],
  });
  // The second item field is that of the empty row which the form adds below the one it was opened
  // with.
  const item = await until(() => [...page.querySelectorAll<HTMLInputElement>('[name="item"]')][1] as HTMLInputElement);
  item.focus();
  const press = (key: string) =>
    act(async () => item.dispatchEvent(new KeyboardEvent("keydown", { key, bubbles: true, cancelable: true })));
  // A keydown that is dispatched in jsdom inserts no text, so the value is set by hand after each
  // key. The pause is a little longer than the gap that a scanner keeps, so the keys can't count
  // as one burst.
  for (const key of "Panadol Extra") {
    await press(key);
    await act(async () => {
      Object.getOwnPropertyDescriptor(HTMLInputElement.prototype, "value")?.set?.call(item, item.value + key);
      item.dispatchEvent(new Event("input", { bubbles: true }));
      await new Promise((resolve) => setTimeout(resolve, SCANNER_GAP_MS + 10));
    });
  }
  await press("Enter");
  // The first row keeps its 5, and the new one has the 1 that an empty line begins with.
  expect([...page.querySelectorAll<HTMLInputElement>('[name="qty"]')].map(({ value }) => value)).toEqual(["5", "1"]);
});

// Four numbers stand beside a quantity of 3 with one free. `asPaid` counts first and shares
// afterwards: 4 − 1 = 3 are paid, 3 × 33,333.33 = 99,999.99. The other way round, just two would
// be paid.
test("phones are paid as the row says, also if more have come than was typed beside the free one", async () => {
  const phones = { ...line(1, 3), name: "Galaxy A15", key: "a", cost: 33_333.33, free: 1, serials: "S1 S2 S3 S4" };
  const { shop, page, save, closed, until } = await openForm([phones], PHONES);
  await until(() => expect(page.textContent).toContain("a cash-book entry for Rs. 99,999.99."));
  await save();
  await until(() => expect(closed).toHaveBeenCalledOnce());
  // Split over four phones, the share is 25,000.00 when rounded. Three of them have that, and the
  // first one gets what remains, 24,999.99. The total thus stays what the row said, to the paisa.
  expect(shop.value("pos_purchases")).toMatchObject([{ totalCost: 99_999.99 }]);
});

// The keys of a scanner land in whatever field has the cursor. Each of the four fields must get
// back what it had, while the code still counts as goods.
test("a code that is scanned while the cursor stands in a row, or in the supplier, leaves that as it was", async () => {
  // So long that a busy PC doesn't matter.
  const code = "350000000000001";
  // Batch and expiry are both filled in, so `isOfOwnBatch` holds for this row and later goods
  // aren't merged into it.
  const medicines = { ...line(1, 10), key: "a", batch: { batchNo: "B2", expiry: "2041-06-30" } };
  const phones = { ...line(3, 1), name: "Galaxy A15", key: "b", serials: "S100 " };
  const stored = {
    ...STORED,
    pos_products: [
      // Ten are no whole carton.
      { id: 1001, name: "Panadol", status: "Active", attributes: { carton_qty: "12" } },
      { id: 1002, name: "Galaxy A15", status: "Active" },
    ],
    pos_variants: [
      ...[STORED.pos_variants[0], medicine(2, {}, 1003)],
      { ...SOLD, id: 3, productId: 1002, sku: code, attributes: { serial_imei: code } },
    ],
  };
  const { page, until } = await openForm([medicines, phones], stored as never);
  // Queried afresh at each call, because a scan can add a row and the elements found before may
  // then be out of date.
  const fields = (name: string) => [...page.querySelectorAll<HTMLInputElement>(`[name="${name}"]`)];
  const values = (name: string) => fields(name).map(({ value }) => value);
  await until(() => expect(values("serials")).toEqual(["S100 "]));
  const supplier = page.querySelector("[role=combobox]") as HTMLInputElement;
  // The same phone is scanned once with the cursor in each of these fields. The second item row
  // already has a phone of this model, with a number of its own.
  for (const [name, place] of [
    ["supplier", 0],
    ["item", 0],
    ["item", 1],
    ["cartons", 0],
  ] as const) {
    const field = name === "supplier" ? supplier : (fields(name)[place] as HTMLInputElement);
    // A click opens the list of an item, and empties it.
    await act(async () => field.click());
    for (const key of [...code, "Enter"]) {
      const options = { key, bubbles: true, cancelable: true };
      await act(async () => field.dispatchEvent(new KeyboardEvent("keydown", options)));
      // The character really goes into the field after its keydown, as in a browser. Without this
      // there would be nothing for the form to put back. Enter is left out since it adds no text.
      if (key !== "Enter") await act(async () => typeInto(field, field.value + key));
    }
  }
  // Leaving the field belongs to the test: a rest of the code in it could be taken for a
  // supplier's name at that moment.
  await act(async () => supplier.blur());
  expect(supplier.value).toBe("GSK");
  // Four scans of one phone give one new row with a quantity of 1 and the catalogue's cost of
  // 45,000. The typed batch, the number S100 and the price of 30 stay with their rows.
  expect(["batch", "serials", "qty", "cost"].map(values)).toEqual([
    ["B2"],
    ["S100 "],
    ["10", "1", "1"],
    ["30", "30", "45000"],
  ]);
});

// Entered by its number, the item is this very unit, so `receivedLine` gives the row no field for
// numbers. The stock of variant 1 goes from 0 to 1, and no second S0 is made.
test("a phone is bought back by its IMEI", async () => {
  const { shop, type, save, closed, until } = await openForm([emptyLine()], PHONES);
  await type("Item name", "S0");
  await save();
  await until(() => expect(closed).toHaveBeenCalledOnce());
  expect(stocks(shop.value("pos_variants"))).toEqual(["S0: 1"]);
});

// The same phone is tried in two ways. As the item, its row says at once that it is in stock. As a
// number under its model, it is refused when the purchase is saved.
test("a phone that is in stock already can't come in again, and its row says so", async () => {
  const stored = { ...PHONES, pos_variants: [{ ...SOLD, stock: 1, attributes: { serial_imei: "S0" } }] as never[] };
  const { page, type, save, notices, until } = await openForm([emptyLine()], stored);
  await type("Item name", "S0");
  await until(() => expect(page.textContent).toContain("This one is in stock already: take the row out."));
  // By the model's name, the row stands for a new phone and no longer for S0, so the remark about
  // S0 must go.
  await type("Item name", "Galaxy A15");
  expect(page.textContent).not.toContain("in stock already");
  await type("IMEI / serial numbers", "S0");
  await save();
  await until(() => expect(notices).toEqual(["S0 is in stock already: take it out."]));
});

// The numbers were read before anybody knew what the goods were. `selectPurchaseProduct` keeps
// them whatever item is chosen, so a wrong choice shows by numbers that look like those of another
// model.
test("phones in the row of a charger are called in question, and in that of their own model they aren't", async () => {
  // The two differ in the last digit alone. The sold one is what ties such numbers to the Galaxy
  // A15.
  const [sold, bought] = ["351234510000001", "351234510000002"];
  const stored = {
    ...PHONES,
    pos_products: [...PHONES.pos_products, { id: 1002, name: "Charger", status: "Active" }],
    pos_variants: [
      { ...SOLD, attributes: { serial_imei: sold } },
      { ...SOLD, id: 2, productId: 1002, sku: "C-25" },
    ] as never[],
  };
  // The row starts with a barcode that the catalogue doesn't have, and with the number of the box
  // already in place.
  const { page, type, until } = await openForm([{ ...emptyLine(), name: "6901443999990", serials: bought }], stored);
  const question = "Phones of Galaxy A15 have such IMEIs.";
  await type("Item name", "Charger");
  await until(() => expect(page.textContent).toContain(question));
  await type("Item name", "Galaxy A15");
  await until(() => expect(page.textContent).not.toContain(question));
});

// S0 has a stock of 1 because this very purchase brought it. The row loses `isStored` as soon as
// another item is typed, and still the phone must not be refused as being in stock when it comes
// back.
test("a phone that was taken out of its saved purchase by mistake comes back into it by its number", async () => {
  const stored = { ...PHONES, pos_variants: [{ ...SOLD, stock: 1, attributes: { serial_imei: "S0" } }] as never[] };
  const bought = { ...line(SOLD.id, 1), key: "a", isStored: true as const };
  const { page, type, until } = await openForm([bought], stored);
  await type("Item name", "Galaxy A15");
  await type("Item name", "S0");
  // Without a field for numbers, the row stands for the one phone again and not for a new one of
  // its model.
  await until(() => expect(page.querySelector("textarea")).toBeNull());
  expect(page.textContent).not.toContain("in stock already");
});

// The row of S1 is turned into the other model, and the unit itself has to move there, with its
// stock counted once. Numbers of other purchases may join it only if those were cancelled.
test("a phone that came in under a wrong model gets the right one in its saved purchase, or when it is entered anew", async () => {
  // The id also makes the number, so phone 2 is S2. The cost is 6,000 below the price: 44,000 for
  // a Galaxy A15 and 64,000 for a Galaxy A25.
  const phone = (id: number, productId: number, stock: number, price: number) => {
    const serial = `S${id}`;
    return {
      ...SOLD,
      id,
      productId,
      sku: serial,
      stock,
      price,
      cost: price - 6_000,
      attributes: { serial_imei: serial },
    };
  };
  // The stocks must fit the purchases below: S2 has 0 because its purchase is cancelled, S3 has 1
  // from purchase # 2. S4 is the Galaxy A25 whose price and cost the others take on.
  const stored = {
    ...PHONES,
    pos_products: [...PHONES.pos_products, { id: 1002, name: "Galaxy A25", status: "Active" }],
    // The purchase of the second one was cancelled, and the third one has come with another.
    pos_variants: [
      phone(1, 1001, 1, 50_000),
      phone(2, 1001, 0, 50_000),
      phone(3, 1001, 1, 50_000),
      phone(4, 1002, 1, 70_000),
    ],
  };
  const bought = { ...line(1, 1), name: "Galaxy A15", sku: "S1", cost: 44_000 };
  // `newEntry` makes a random id each time. This one is handed to `openForm` as well, or the form
  // would hold another purchase than the stored one.
  const saved = { ...newEntry("2026-03-10", "1"), supplierId: 7, supplier: "GSK" };
  const form = await openForm(
    [{ ...bought, key: "a", isStored: true }],
    {
      ...stored,
      pos_purchases: [
        { ...saved, items: [bought], totalCost: 44_000 },
        { ...saved, id: "p-2", invoice: "2", items: [{ ...bought, productId: 3 }] },
        { ...saved, id: "p-3", invoice: "3", items: [{ ...bought, productId: 2 }], status: "Cancelled" },
      ],
    } as never,
    { id: saved.id },
  );
  const { shop, page, type, save, notices, closed, until } = form;
  // `selectPurchaseProduct` remembers the number of the stored phone in `last` and puts it into
  // the row of the new model. The space behind "S1 " lets the next number follow directly.
  await type("Item name", "Galaxy A25");
  const numbers = () => page.querySelector<HTMLTextAreaElement>('[name="serials"]')?.value;
  await until(() => expect(numbers()).toBe("S1 "));
  expect(page.textContent).toContain("S1 came in as Galaxy A15");
  // S3 came with purchase # 2, which stands, so it is refused. S2 came with one that was cancelled
  // and may be received here.
  await type("IMEI / serial numbers", "S1 S2 S3");
  await save();
  await until(() => expect(notices.at(-1)).toContain("S3 has come with purchase # 2: take it out here."));
  await type("IMEI / serial numbers", "S1 S2");
  await save();
  await until(() => expect(closed).toHaveBeenCalledOnce());
  const units = shop.value("pos_variants") as Variant[];
  // S1 and S2 have changed their model and with it price and cost. S1 stays at a stock of 1 and
  // isn't counted twice, S2 goes from 0 to 1, and S3 and S4 are as before.
  expect(units.map(({ sku, productId, stock, price, cost }) => [sku, productId, stock, price, cost])).toEqual([
    ["S1", 1002, 1, 70_000, 64_000],
    ["S2", 1002, 1, 70_000, 64_000],
    ["S3", 1001, 1, 50_000, 44_000],
    ["S4", 1002, 1, 70_000, 64_000],
  ]);
  const unit = { name: "Galaxy A25", qty: 1, cost: 64_000 };
  const [{ items, totalCost }] = shop.value("pos_purchases") as [Purchase];
  // The 44,000 of the row was also the catalogue's cost of S1, so it doesn't count as typed and
  // gives way to 64,000. Two phones make 2 × 64,000 = 128,000.
  expect(totalCost).toBe(128_000);
  expect(items).toEqual([
    { ...unit, productId: 1, sku: "S1" },
    { ...unit, productId: 2, sku: "S2" },
  ]);
});

// S0 was bought with this purchase and sold since. Typed again beside S1, it must neither return
// to stock nor be paid a second time.
test("a phone that is sold stays so, and is owed once, when its number is typed again in its saved purchase", async () => {
  const bought = { ...line(1, 1), name: "Galaxy A15", sku: "S0" };
  const saved = { ...newEntry("2026-03-10", "1"), supplierId: 7, supplier: "GSK" };
  // Row "a" is the stored one, and row "b" repeats its number next to a new one.
  const items: PurchaseEntry["items"] = [
    { ...bought, key: "a", isStored: true },
    { ...bought, key: "b", serials: "S0 S1" },
  ];
  const stored = { ...PHONES, pos_purchases: [{ ...saved, items: [bought], totalCost: 30 }] };
  const { shop, save, closed, until } = await openForm(items, stored, { id: saved.id });
  await save();
  await until(() => expect(closed).toHaveBeenCalledOnce());
  expect(stocks(shop.value("pos_variants"))).toEqual(["S0: 0", "S1: 1"]);
  // Two phones at 30 make 60. Had the repeated S0 been counted, the total would be 90 and there
  // would be three lines.
  expect(shop.value("pos_purchases")).toMatchObject([{ totalCost: 60, items: [{ sku: "S0" }, { sku: "S1" }] }]);
});

// The advice depends on how the purchase is paid: on credit it points to an adjustment in the
// supplier's ledger, for cash to lowering a price. It has to change along with the payment mode.
test("a discount at the bottom of the supplier's bill has its way, on credit and for cash", async () => {
  const { page, choose, until } = await openForm([{ ...line(1, 10), key: "a" }]);
  await choose("Payment Mode", "Credit");
  await until(() => expect(page.textContent).toContain("in the supplier's ledger with the type Adjustment"));
  await choose("Payment Mode", "Cash");
  await until(() => expect(page.textContent).toContain("Lower a price until the total is what you paid"));
});

// Runs in two halves: an order is saved without numbers, then its lines are opened again as an
// order that arrives, and from then on the numbers are required.
test("an order of phones needs no numbers until they have come", async () => {
  const ordered = await openForm([emptyLine()], PHONES, { status: "Pending" });
  await ordered.type("Item name", "Galaxy A15");
  await ordered.save();
  await ordered.until(() => expect(ordered.closed).toHaveBeenCalledOnce());
  const [order] = ordered.shop.value("pos_purchases") as Purchase[];
  expect(order?.items).toEqual([{ productId: 1, name: "Galaxy A15", sku: "S0", qty: 1, cost: 45_000 }]);

  // Stored lines have no `key`, which each row on the screen needs.
  const items = (order?.items ?? []).map((each) => ({ ...each, key: "a" }));
  // This is a second screen with its own store, filled from PHONES again. The order saved above
  // isn't in it; its lines alone are carried over.
  const arrived = await openForm(items, PHONES, { status: "Pending" });
  await arrived.choose("Status", "Received");
  await arrived.save();
  await arrived.until(() => expect(arrived.notices.at(-1)).toContain("Enter the IMEI"));
  await arrived.type("IMEI / serial numbers", "S1");
  await arrived.save();
  await arrived.until(() => expect(arrived.closed).toHaveBeenCalledOnce());
  expect(stocks(arrived.shop.value("pos_variants"))).toEqual(["S0: 0", "S1: 1"]);
});

// The unit in the header's attributes changes the wording: quantity and price are both per kilo.
// The 7000 is therefore compared with the 35 for which one kilo sells.
test("a grocer reads that loose sugar is entered by the kilo, and what a kilo sells for", async () => {
  const header = { id: 1001, name: "Sugar", status: "Active", attributes: { unit: "Kg" } };
  const { page, type, until } = await openForm([{ ...line(2, 10), key: "a" }], { ...STORED, pos_products: [header] });
  await until(() => expect(page.textContent).toContain("Enter how many kg have come, and the price of one kg."));
  await type("Price, row 1", "7000");
  expect(page.textContent).toContain("Costs more than it sells for: Rs. 35/kg");
});

// The carton of 10 comes from the header, and its price from the row: 10 × 30 = 300. Three cartons
// fill in a quantity of 30.
test("a chemist reads that a carton is a strip, and sees a price with a zero too many before anything is sold at it", async () => {
  const header = { id: 1001, name: "Panadol", status: "Active", attributes: { carton_qty: "10" } };
  const stored = { ...STORED, pos_products: [header] };
  const { page, field, type, until } = await openForm([{ ...line(2, 10), key: "a" }], stored);
  await until(() =>
    expect(page.textContent).toContain("carton × 10 pcs · Rs. 300/carton · a carton here is one strip"),
  );
  await type("Cartons", "3");
  expect(field("Qty, row 1").value).toBe("30");
  expect(page.textContent).not.toContain("Costs more");
  // Three steps against the selling price of 35: 30 is below it and brings no remark, 300 is above
  // it, and 35 is equal and has a wording of its own.
  await type("Price, row 1", "300");
  expect(page.textContent).toContain("Costs more than it sells for: Rs. 35");
  await type("Price, row 1", "35");
  expect(page.textContent).toContain("Costs as much as it sells for: Rs. 35");
  expect(page.textContent).not.toContain("No selling price");
});

// A price of 0 means that nobody has set one yet. A price of 1 with a discount of 1 also sells for
// nothing, but somebody has entered it so, and the remark would be out of place.
test("who buys goods that have no selling price reads so, but not of gifts, which have a discount as high", async () => {
  const priced = (price: number, discount: number) => ({
    ...STORED,
    pos_variants: [{ ...medicine(1, {}), price, discount }],
  });
  const rows = () => [{ ...line(1, 10), key: "a" }];
  const { page, until } = await openForm(rows(), priced(0, 0));
  await until(() => expect(page.textContent).toContain("No selling price yet"));
  const given = await openForm(rows(), priced(1, 1));
  // Waits for the filled row first. Otherwise the check that a text is absent would also pass on a
  // form that isn't drawn yet.
  await given.until(() => expect(given.field("Qty, row 1").value).toBe("10"));
  expect(given.page.textContent).not.toContain("No selling price");
});

// From the price, Tab leads to the quantity of the next row and skips its item. After the last
// filled row it leads to the item of the empty one, where new goods are entered.
test("who has corrected a row goes on in the next one, without its article under his fingers", async () => {
  const { page, field, until } = await openForm(
    [
      { ...line(1, 10), key: "a" },
      { ...line(1, 5), key: "b" },
    ],
    {
      ...STORED,
      ...{ biz_type: "grocery" },
    },
  );
  await until(() => expect(field("Price, row 2").value).toBe("30"));
  for (const [from, to] of [
    ["Price, row 1", '[data-line="b"] [name="qty"]'],
    ["Price, row 2", 'tr:last-child [name="item"]'],
  ] as const) {
    // A dispatched Tab doesn't move the focus in jsdom, so if it moves, the form has done it.
    const options = { key: "Tab", bubbles: true, cancelable: true };
    await act(async () => field(from).dispatchEvent(new KeyboardEvent("keydown", options)));
    expect(document.activeElement).toBe(page.querySelector(`tbody ${to}`));
  }
});

// The value must neither be turned into 30 nor be cleared without a word: it stays to be seen,
// with the cursor in it, and nothing is stored.
test("a price with a minus stays in its row and is not saved", async () => {
  const { shop, field, type, save, closed, until } = await openForm([{ ...line(1, 10), key: "a" }]);
  await type("Price, row 1", "-30");
  const price = field("Price, row 1");
  // React listens to focusout for its onBlur, so this is how the form learns that the field was
  // left.
  await act(async () => price.dispatchEvent(new FocusEvent("focusout", { bubbles: true })));
  await save();
  // The field shows a true minus sign where a hyphen was typed, so the two strings differ.
  expect([price.value, document.activeElement === price]).toEqual(["−30", true]);
  expect(shop.value("pos_purchases")).toBeNull();

  await type("Price, row 1", "30");
  await save();
  await until(() => expect(closed).toHaveBeenCalledOnce());
  expect((shop.value("pos_purchases") as Purchase[])[0]?.items[0]).toMatchObject({ qty: 10, cost: 30 });
});

// The catalogue changes while the form is open. The row has to find its item then without being
// typed again, and keep the quantity of 5.
test("an item that the catalogue doesn't have is said at its line, and found once it was added", async () => {
  const unknown = { ...emptyLine(), name: "Vitamin Z", qty: 5 };
  const { shop, page, save, closed, until } = await openForm([{ ...line(1, 10), key: "a" }, unknown]);
  await until(() => expect(page.textContent).toContain("Choose it from the list or"));
  await save();
  expect(page.textContent).toContain(
    "Vitamin Z: choose it from the list or, if it isn't there, add it to Products first.",
  );
  // The save puts the cursor into the row at fault, the second one, and not into the first item
  // field.
  expect(document.activeElement).toBe(page.querySelector(`[data-line="${unknown.key}"] [name="item"]`));

  shop.changeOutside({
    pos_products: [...STORED.pos_products, { id: 1002, name: "Vitamin Z", status: "Active" }],
    pos_variants: [...STORED.pos_variants, medicine(3, {}, 1002)],
  });
  // The first letter is left out so that both "Choose it" beside the row and "choose it" in the
  // message of the save are covered.
  await until(() => expect(page.textContent).not.toContain("hoose it from the list"));
  await save();
  await until(() => expect(closed).toHaveBeenCalledOnce());
  const [purchase] = shop.value("pos_purchases") as Purchase[];
  // The row had a cost of 0, so the 28 of the catalogue comes in along with the id and the sku.
  expect(purchase?.items[1]).toEqual({ productId: 3, name: "Vitamin Z", sku: "P3", qty: 5, cost: 28 });
});

// The remark is a question and no refusal: the purchase is saved with this date all the same.
test("the date of goods that have come is called in question while it is still to come", async () => {
  const { page, type, save, closed, until } = await openForm([{ ...line(1, 10), key: "a" }]);
  expect(page.textContent).not.toContain("still to come");
  await type("Date", "2099-03-10");
  expect(page.textContent).toContain("This day is still to come.");
  await save();
  await until(() => expect(closed).toHaveBeenCalledOnce());
});

// The two bills are MP-0, received as purchase # 3, and MP-1, cancelled. The second may be entered
// anew; the first is found although it is typed in small letters.
test("a supplier's bill that is entered already is called in question, unless that purchase was cancelled", async () => {
  const bills = ["Received", "Cancelled"].map((status, place) => {
    return {
      id: `p${place}`,
      supplierId: 7,
      supplierInvoice: `MP-${place}`,
      invoice: `${place + 3}`,
      status,
      items: [],
    };
  });
  const { page, type } = await openForm([{ ...line(1, 10), key: "a" }], { ...STORED, ...{ pos_purchases: bills } });
  await type("Supplier invoice number", "MP-1");
  expect(page.textContent).not.toContain("has this bill already");
  await type("Supplier invoice number", "mp-0");
  expect(page.textContent).toContain("Purchase # 3 has this bill already.");
});

// `dateWith` replaces a date only while it is the one that the status itself has set. So the day
// changes with each status at first, and the typed 25th then stays through two more changes.
test("an order that arrives gets the day on which it did, unless another one is typed", async () => {
  const ordered = { status: "Pending", date: "2026-02-20" } as const;
  const { choose, type, field } = await openForm([{ ...line(1, 10), key: "a" }], STORED, ordered);
  const day = () => field("Date").value;
  await choose("Status", "Received");
  // The business day comes as year, month, day; the field shows day, month, year.
  expect(day()).toBe(currentBusinessDay().split("-").toReversed().join("/"));
  await choose("Status", "Pending");
  expect(day()).toBe("20/02/2026");
  await choose("Status", "Received");
  await type("Date", "25/02/2026");
  await choose("Status", "Pending");
  await choose("Status", "Received");
  expect(day()).toBe("25/02/2026");
});

// The row's 30 differs from the catalogue's 28, so it counts as typed. The other item brings its
// own 28, and the 30 is kept in `typedCost`, from where the button fetches it.
test("the price that was typed comes back to the item that was meant", async () => {
  const { press, type, field } = await openForm([{ ...line(2, 10), key: "a" }]);
  await type("Item name", "P1");
  expect(field("Price, row 1").value).toBe("28");
  await press("Back to the typed price: Rs. 30");
  expect(field("Price, row 1").value).toBe("30");
});

// A name without an id isn't enough to save. Once the supplier is in the store, the form has to
// match the typed name to him by itself, and the purchase is saved with the id 8.
test("who has typed a delivery of a new supplier adds him beside it, and it has him then", async () => {
  const typed = { supplierId: null, supplier: "Hashim Traders" };
  const { page, shop, save, until } = await openForm([{ ...line(1, 10), key: "a" }], STORED, typed);
  await save();
  await until(() => expect(page.textContent).toContain("add them in Suppliers first"));
  const suppliers = [...STORED.pos_suppliers, { id: 8, name: "Hashim Traders" }];
  await act(async () => shop.changeOutside({ pos_suppliers: suppliers }));
  await until(() => expect(page.textContent).not.toContain("add them in Suppliers first"));
  await save();
  await until(() => expect(shop.value("pos_purchases")).toMatchObject([{ supplierId: 8 }]));
});
