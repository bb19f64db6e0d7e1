// @vitest-environment jsdom
import { expect, onTestFinished, test, vi } from "vitest";
import { useProducts } from "../../catalogue";
import { useOrders } from "../../core/providers/orders";
import { openScreen } from "../../core/testing/openScreen";
import { ReturnModal } from "./ReturnModal";

/**
 * Three pieces at 900 make the bill of 2,700; the tests that give back two expect 1,800.
 */
const shirt = { cartId: "1-M", productId: 1, name: "Shirt", sku: "S-1", quantity: 3, price: 900 };
/**
 * The bill is dated now, so it counts as a recent sale. The stock of 5 is the base for the stock
 * checks below.
 */
const stored = {
  pos_completed_orders: [
    {
      id: "INV-1",
      items: [shirt],
      subtotal: 2_700,
      total: 2_700,
      paymentMethod: "Cash",
      status: "completed",
      time: new Date().toISOString(),
    },
  ],
  pos_variants: [{ id: 1, productId: 1, sku: "S-1", price: 900, cost: 1, stock: 5 }],
};

/** The till's return, which looks for the bill first. */
function ReturnAtTill() {
  // No `initialOrder` is passed, so the modal begins with its search. The products are real ones,
  // which a return without a bill needs.
  const { products } = useProducts();
  const data = { ...useOrders(), products };
  return <ReturnModal {...data} userName="Ali" onClose={() => undefined} />;
}

/**
 * Skips the search by handing over the first stored bill, and draws nothing until the orders have
 * arrived.
 */
function Returns() {
  const { completedOrders, returns } = useOrders();
  const [bill] = completedOrders;
  if (!bill) return null;
  const data = { initialOrder: bill, completedOrders, returns, products: [] };
  return <ReturnModal {...data} userName="Ali" onClose={() => undefined} />;
}

test("the quantity that is typed after a scan means the scanned goods", async () => {
  // jsdom has no `CSS.escape`; this one hands the text back as it is.
  vi.stubGlobal("CSS", { escape: (text: string) => text });
  // In this data the line's `productId` is the id of the variant, 2, and not that of the product,
  // 1002.
  const scarf = { cartId: "2-", productId: 2, name: "Scarf", sku: "8961014001278", quantity: 3, price: 500 };
  const [bill] = stored.pos_completed_orders;
  const { key, field, until } = await openScreen(<Returns />, {
    stored: {
      pos_completed_orders: [{ ...bill, items: [shirt, scarf], subtotal: 4_200, total: 4_200 }],
      pos_products: [{ id: 1002, name: "Scarf" }],
      pos_variants: [{ id: 2, productId: 1002, sku: scarf.sku, price: 500, cost: 1, stock: 5 }],
    },
  });
  // The cursor has to stand in the first line before the scan, or the test would not show that it
  // moves.
  expect(document.activeElement).toBe(field("Return quantity for Shirt"));
  // Thirteen digits and Enter come 5 ms apart, from 1,000 to 1,065, as fast as a scanner sends
  // them.
  for (const [place, pressed] of [...scarf.sku, "Enter"].entries()) {
    await key(pressed, undefined, { at: 1_000 + place * 5 });
  }
  await until(() => expect(document.activeElement).toBe(field("Return quantity for Scarf")));
  // Shirt still at 0 proves that none of the digits landed in the field that had the cursor.
  expect([field("Return quantity for Shirt").value, field("Return quantity for Scarf").value]).toEqual(["0", "1"]);
});

test("half of what is sold whole can't come back, and the return says so", async () => {
  const { type, field, notices } = await openScreen(<Returns />, { stored });
  await type("Return quantity for Shirt", "0.5");
  expect(notices).toEqual(["Shirt is sold whole: 0, not 0.5. Part of a piece can't come back."]);
  // The field keeps the typed text, although the notice says that 0 is taken.
  expect(field("Return quantity for Shirt").value).toBe("0.5");
});

test("a return that may have been saved is not followed by a second one", async () => {
  const { shop, press, type, field, until, notices, texts } = await openScreen(<Returns />, { stored });
  // Runs both steps from the quantities to the saved return, and is used for the first try and the
  // second.
  const giveBack = async () => {
    await press("Review Return");
    await press("Confirm return");
  };
  await type("Return quantity for Shirt", "2");

  const posData = window.posData as NonNullable<typeof window.posData>;
  const { requestAsync } = posData;
  let isDown = false;
  posData.requestAsync = async (input) => {
    // Until the break, requests really reach the store. Afterwards they fail without being passed
    // on.
    const answer = isDown || (await requestAsync(input));
    // The first patch sets this only after it was carried out, so the return is stored while its
    // answer is lost.
    isDown ||= input.op === "patch";
    if (isDown) throw new Error("The connection was closed.");
    return answer as Awaited<ReturnType<typeof requestAsync>>;
  };
  await giveBack();
  await until(() => expect(notices.at(-1)).toContain("This may have been saved"));
  // The connection works again from here on, so a second return could be saved if the screen let
  // it through.
  posData.requestAsync = requestAsync;
  // Announces the stored bills and returns unchanged, so the screen learns of the return that it
  // got no answer for.
  shop.changeOutside({
    pos_completed_orders: shop.value("pos_completed_orders"),
    pos_returns: shop.value("pos_returns"),
  });
  // The screen offers only what is left by now.
  await until(() => expect(field("Return quantity for Shirt").value).toBe("1"));
  await giveBack();
  await until(() => expect(texts("[role=dialog]").join()).toContain("Return value: Rs. 1,800"));
  // `toMatchObject` also compares the length of an array, so a second return would fail here.
  expect(shop.value("pos_returns")).toMatchObject([{ refundTotal: 1_800 }]);
  // 5 in stock and 2 taken back make 7; a return saved twice would give more.
  expect(shop.value("pos_variants")).toMatchObject([{ stock: 7 }]);
});

test("whoever takes back goods of a deleted product reads that they are in no stock", async () => {
  const sentence =
    "Shirt was deleted from Products, so 2 pieces are not back in stock. Add it there again to sell them.";
  // The variant is still stored but marked as deleted, with nothing in stock.
  const pos_variants = stored.pos_variants.map((variant) => ({ ...variant, stock: 0, deletedAt: "2026-01-05" }));
  const { shop, press, type, until, texts } = await openScreen(<Returns />, { stored: { ...stored, pos_variants } });
  await type("Return quantity for Shirt", "2");
  await press("Review Return");
  // The first check is made before saving, on the review; the same sentence must appear again once
  // the return is saved.
  expect(texts("[role=dialog]").join()).toContain(sentence);
  await press("Confirm return");
  await until(() => expect(texts("[role=dialog]").join()).toContain("Return value: Rs. 1,800"));
  expect(texts("[role=dialog]").join()).toContain(sentence);
  expect(shop.value("pos_returns")).toMatchObject([{ refundTotal: 1_800, unstocked: [{ name: "Shirt", qty: 2 }] }]);
  // The stock stays at 0 and no stock move is written. The fallback to an empty list covers a
  // table that was never stored.
  expect([shop.value("pos_variants"), shop.value("pos_stock_moves") ?? []]).toMatchObject([[{ stock: 0 }], []]);
});

test("whoever takes a broken one back reads that it is counted as one to sell", async () => {
  const { page, find, key, texts } = await openScreen(<Returns />, { stored });
  // Looks through the page and the dialogs, so it does not matter where the note is drawn.
  const said = () => [page.textContent, ...texts("[role=dialog]")].join().includes("write it off in Inventory");
  const reasons = find("button", "Return reason: Customer Return");
  // Without this check the test would also pass if the note were always there.
  expect(said()).toBe(false);
  // Enter opens the reasons, Down goes to another one and Enter takes it.
  for (const pressed of ["Enter", "ArrowDown", "Enter"]) await key(pressed, reasons);
  expect(said()).toBe(true);
});

test("a phone comes back with its bill, however old it is, so that the debt goes first", async () => {
  const IMEI = "356938035643809";
  // Sold at 40,000, while the variants below now cost 42,000, so the refund shows which price
  // counts.
  const phone = { cartId: "1-", productId: 1, name: "Galaxy A15", sku: IMEI, quantity: 1, price: 40_000, serial: IMEI };
  // Shared by two variants with the same IMEI: the first is deleted, the second is still for sale
  // and has a barcode too.
  const row = {
    id: 1,
    productId: 1001,
    sku: IMEI,
    price: 42_000,
    cost: 1,
    stock: 0,
    attributes: { serial_imei: IMEI },
  };
  // The whole amount is still owed on the customer's account, and the sale is old, so the bill has
  // to be looked up.
  const bill = {
    ...{ id: "INV-7", items: [phone], subtotal: 40_000, total: 40_000, status: "completed", paymentMethod: "Credit" },
    ...{ customerId: "5", khata: { paid: 0, onKhata: 40_000, balance: 40_000 }, time: "2025-02-03T10:00:00.000Z" },
  };
  const { shop, press, type, key, field, until, texts, notices } = await openScreen(<ReturnAtTill />, {
    stored: {
      pos_completed_orders: [bill],
      pos_products: [
        { id: 1001, name: "Galaxy A15" },
        { id: 1002, name: "Charger" },
      ],
      pos_variants: [
        { ...row, deletedAt: "2026-02-01" },
        { ...row, id: 2, barcode: "8806095467801" },
        { id: 3, productId: 1002, sku: "C-1", price: 900, cost: 1, stock: 5 },
      ],
    },
    posPermissions: { canProcessReturn: true, canReturnWithoutReceipt: true },
  });
  const enter = async (code: string) => {
    await type("Scan or search an item to return", code);
    await key("Enter", field("Scan or search an item to return"));
  };
  // Begins without a bill on purpose, to see that the phone is sent back to the one it was sold
  // on.
  await press("No bill? Return without receipt");
  await enter("C-1");
  await enter(IMEI);
  const sentence = "Galaxy A15 was sold on INV-7. Take it back with that bill.";
  // The full list is compared, so the charger before it must have been taken without a notice.
  await until(() => expect(notices).toEqual([sentence]));
  // Another phone of the model can be in the box.
  await enter("8806095467801");
  expect(notices.at(-1)).toContain("scan the IMEI or serial number");
  // The one row is the charger; neither code of the phone has added anything.
  expect(texts("[role=dialog] tbody tr")).toHaveLength(1);

  // With the list empty again, the same IMEI opens the bill itself, with the phone already chosen.
  await press("Remove Charger");
  await enter(IMEI);
  await until(() => expect(field("Return quantity for Galaxy A15").value).toBe("1"));
  await press("Review Return");
  expect(texts("[role=dialog]").join()).toContain("Credit to customer accountRs. 40,000");
  await press("Confirm return");
  // All 40,000 goes against the debt and no cash is handed out.
  await until(() => expect(shop.value("pos_returns")).toMatchObject([{ khataRefund: 40_000, cashRefund: 0 }]));
  // In the order of the stored variants: the deleted one stays at 0, the one still for sale goes
  // from 0 to 1, and the charger keeps its 5.
  expect(shop.value("pos_variants")).toMatchObject([{ stock: 0 }, { stock: 1 }, { stock: 5 }]);
});

test("of several colours that came back without a bill, Enter takes none before one is marked, and the row names it", async () => {
  // The variants differ only in id, SKU and colour, so the search text "kurta" fits them equally.
  const kurta = (id: number, color: string) => ({
    ...{ id, productId: 1001, sku: `K-${id}`, price: 3_800, cost: 1, stock: 5 },
    attributes: { size: "M", color },
  });
  const { press, type, key, field, texts, notices } = await openScreen(<ReturnAtTill />, {
    stored: { pos_products: [{ id: 1001, name: "Kurta" }], pos_variants: [kurta(1, "White"), kurta(2, "Navy")] },
    posPermissions: { canProcessReturn: true, canReturnWithoutReceipt: true },
  });
  const label = "Scan or search an item to return";
  await press("No bill? Return without receipt");
  await type(label, "kurta");
  await key("Enter", field(label));
  // Enter with nothing marked adds no row and gives one notice.
  expect([texts("[role=dialog] tbody tr"), notices.length]).toEqual([[], 1]);
  // Two steps down reach the second variant, Navy, so a row with White would show that the mark
  // was ignored.
  for (const pressed of ["ArrowDown", "ArrowDown", "Enter"]) await key(pressed, field(label));
  expect(texts("[role=dialog] tbody tr").join()).toContain("M / Navy");
});

test("a phone that comes back after a year is found by its IMEI, though nobody asks for older sales", async () => {
  const phone = { cartId: "1-", productId: 1, name: "Galaxy A15", sku: "356938035643809", quantity: 1, price: 40_000 };
  const [recent] = stored.pos_completed_orders;
  // The total is 2,700 for the shirts and 40,000 for the phone. The shirts come first, so that the
  // cursor has a line to pass over.
  const old = { ...recent, id: "INV-7", items: [shirt, phone], total: 42_700, time: "2025-02-03T10:00:00.000Z" };
  const { type, key, field, until, texts } = await openScreen(<ReturnAtTill />, {
    stored: { ...stored, pos_completed_orders: [recent, old] },
    posPermissions: { canProcessReturn: true },
  });
  // Reads the bill numbers in the order in which the list shows them.
  const bills = () => texts("[role=dialog] .bill-button strong:first-child");
  // At first only the recent bill is listed; the old one has to be found by searching.
  await until(() => expect(bills()).toEqual(["INV-1"]));
  // A part from the middle of "Galaxy" is enough for a name.
  await type("Search orders for return", "laxy");
  await until(() => expect(bills()).toEqual(["INV-7"]));
  // Of a number that is typed wrongly, Enter must open no other bill.
  await type("Search orders for return", phone.sku.slice(1));
  // The IMEI without its first digit finds nothing, although a part of a name does.
  await until(() => expect(texts("[role=dialog]").join()).toContain("No orders found"));
  await type("Search orders for return", phone.sku);
  await key("Enter", field("Search orders for return"));
  await until(() => expect(bills()).toEqual(["INV-7"]));
  // The first Enter leaves the found bill in the list, and this one opens it.
  await key("Enter", field("Search orders for return"));
  // What is typed next means the phone, and not the shirts above it.
  await until(() => expect(document.activeElement).toBe(field("Return quantity for Galaxy A15")));
});

test("of two bills whose papers carry the same number, somebody chooses the one that is meant", async () => {
  const [bill] = stored.pos_completed_orders;
  // Its own id differs, but its paper carries the id of the first bill.
  const second = { ...bill, id: "INV-1B", numberOnPaper: "INV-1" };
  const { type, key, field, until, texts, notices } = await openScreen(<ReturnAtTill />, {
    stored: { ...stored, pos_completed_orders: [bill, second] },
    posPermissions: { canProcessReturn: true },
  });
  // Typed in small letters, so the case must not matter either.
  await type("Search orders for return", "inv-1");
  await key("Enter", field("Search orders for return"));
  await until(() => expect(notices).toEqual([expect.stringContaining("Choose the correct bill from the list.")]));
  // Both bills remain in the list and neither has been opened.
  expect(texts("[role=dialog] .bill-button strong:first-child")).toEqual(["INV-1", "INV-1B"]);
});

test("a bill whose number was stored as a number knows what came back of it", async () => {
  const [bill] = stored.pos_completed_orders;
  // The return names its bill as the text "7" while the bill's id is the number 7; a strict
  // comparison of the two would find no return.
  const pos_returns = [{ id: "RTN-1", originalOrderId: "7", items: [{ ...shirt, returnQty: 1 }], refundTotal: 900 }];
  const { until, texts } = await openScreen(<Returns />, {
    stored: { ...stored, pos_completed_orders: [{ ...bill, id: 7 }], pos_returns },
  });
  await until(() => expect(texts("[role=dialog]").join()).toContain("1 of 3 Returned"));
});

test("a return that the shop server has saved without an answer is shown once it is recovered", async () => {
  let pending: object | null = null;
  const saleReturn = { returnId: "RTN-1", orderId: "INV-1", amount: 1_800 };
  const asked: string[] = [];
  // Plays the shop server: `submit` leaves a pending return and fails, `retry` clears it and
  // answers with the saved return, and other requests report what is pending.
  window.posCounter = {
    async customer({ op }: { op: string }) {
      asked.push(op);
      // Does not return, so the next line still runs for the same request and gives the error.
      if (op === "submit") pending = { kind: "return" };
      if (op === "submit") return { ok: false, error: "The shop server did not answer." };
      if (op === "retry") pending = null;
      return { ok: true, data: op === "retry" ? { saleReturn } : { pending } };
    },
  } as unknown as typeof window.posCounter;
  // The object is set on the window by hand, so it has to be taken off again for the tests that
  // follow.
  onTestFinished(() => void delete window.posCounter);
  const { shop, press, type, until, texts } = await openScreen(<Returns />, { stored, user: { multiCounter: true } });
  await type("Return quantity for Shirt", "2");
  // The till must have asked for the state of the server before the return is sent.
  await until(() => expect(asked).toContain("refresh"));
  await press("Review Return");
  await until(() => expect(texts("[role=dialog]").join()).toContain("use the shared shop server"));
  await press("Confirm return");
  await until(() => expect(asked).toContain("submit"));

  // The counter hears of the return before anybody asks again: nothing of the bill is left to review.
  const bills = stored.pos_completed_orders.map((bill) => ({ ...bill, status: "fully_returned" }));
  // Only the bills change here. The review must go, but the offer to recover has to survive that.
  shop.changeOutside({ pos_completed_orders: bills });
  await until(() => expect(texts("[role=dialog]").join()).toContain("Recover change"));
  await until(() => expect(texts("[role=dialog]").join()).not.toContain("Review Return"));
  await press("Recover change");
  await until(() => expect(texts("[role=dialog]").join()).toContain("Return value: Rs. 1,800"));
  // Recovering goes through `retry`; a second `submit` could save the return twice.
  expect(asked.filter((op) => op === "submit")).toHaveLength(1);
});

// Each row gives the words for the test's name, the fields laid over the stored bill and the end
// of the notice. The empty object keeps the bill paid in cash.
test.each([
  ["for cash", {}, "Refund Rs. 1,800."],
  [
    "on credit",
    { paymentMethod: "Credit", customerId: "1", khata: { previous: 0, paid: 0, onKhata: 2_700, balance: 2_700 } },
    "Rs. 1,800 went to the customer's account.",
  ],
])("who has taken back goods that were sold %s reads what to give for them", async (_how, sold, text) => {
  const saleReturn = { returnId: "RTN-1", orderId: "INV-1", amount: 1_800 };
  // Only `submit` answers with a saved return; every other request succeeds with empty data, so
  // nothing is pending.
  const customer = async ({ op }: { op: string }) => ({ ok: true, data: op === "submit" ? { saleReturn } : {} });
  vi.stubGlobal("posCounter", { customer });
  onTestFinished(() => void vi.stubGlobal("posCounter", undefined));
  const pos_completed_orders = stored.pos_completed_orders.map((bill) => ({ ...bill, ...sold }));
  const { press, type, until, texts, notices } = await openScreen(<Returns />, {
    stored: { ...stored, pos_completed_orders },
    user: { multiCounter: true },
  });
  await type("Return quantity for Shirt", "2");
  // Waits until the quantity has reached the summary before going on to the review.
  await until(() => expect(texts("[role=dialog]").join()).toContain("Refund total"));
  await press("Review Return");
  await until(() => expect(texts("[role=dialog]").join()).toContain("use the shared shop server"));
  await press("Confirm return");
  // Two pieces at 900 make the 1,800. The list must hold this single notice, so nothing else may
  // be announced.
  await until(() => expect(notices).toEqual([`Return saved on the shop server. ${text}`]));
});
