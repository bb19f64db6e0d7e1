/*
 * Drives the store's write guards through real patches and checks the refusal texts and what the
 * shop holds afterwards. A test usually seeds its starting state with `stored`, which goes round
 * the guards, then sends the write under test with `save`, which goes through them. The shop and
 * the clock value are shared and renewed before each test, with 10 March 2024 as the open day. The
 * bill edit tests build their patches with the shared edit rules from what is stored, then send
 * them as they are or spoiled in one place.
 */
import { beforeEach, describe, expect, test } from "vitest";
import type { RowChange } from "../../../shared/bridge/storeChannel";
import type { StoredRecord } from "../../../shared/records/common";
import type { ProductHeader, Variant } from "../../../shared/records/product";
import type { SaleOrder } from "../../../shared/records/sale";
import { buildBillEdit, editSnapshot } from "../../../shared/sale/billEdits";
import type { ShopDatabase } from "../engine/types";
import { openTestShop, readList } from "../testShop";

const DAY = "2024-03-10";

let shop: ShopDatabase;
let now: number;

beforeEach(() => {
  // 15:00 at +05:00 is 10:00 UTC, so the sample bill (07:00Z) and the sample close (09:00Z) both
  // lie in the past of this clock.
  now = Date.parse("2024-03-10T15:00:00+05:00");
  // The clock reads `now` at each call, so a test can move the time on after the shop is open.
  shop = openTestShop({ clock: () => now });
  stored("pos_business_day", DAY);
});

/** Whole keys are written without the guards. */
const stored = (key: string, value: unknown) => shop.set(key, JSON.stringify(value));

type Rows = Record<string, object[]>;

/** Saves records and whole keys as the screens do. */
function save(rows: Rows, sets: Record<string, unknown> = {}) {
  // Each record travels as its own JSON text. `JSON.stringify` drops fields that are undefined, so
  // a test removes a field by setting it to undefined.
  const changes = Object.entries(rows).map(([key, list]): [string, RowChange] => [
    key,
    { upsert: list.map((row) => JSON.stringify(row)) },
  ]);
  // Whole keys go into the same patch as the records, so a day close and the new open day are
  // judged together and stored or refused together.
  const texts = Object.entries(sets).map(([key, value]) => [key, JSON.stringify(value)]);
  return shop.patch(Object.fromEntries(changes), Object.fromEntries(texts));
}

/**
 * The amounts agree with each other: 5 units at 100 make 500. Lowering the line to 2 units
 * therefore has to give a total of 200, a refund of 300 and 3 units back.
 */
const bill: SaleOrder = {
  id: "INV-1",
  cashier: "Ali",
  items: [{ cartId: "a", productId: 1, name: "Rice", sku: "R-1", price: 100, quantity: 5 }],
  subtotal: 500,
  discount: 0,
  tax: 0,
  total: 500,
  paymentMethod: "Cash",
  time: "2024-03-10T07:00:00.000Z",
  businessDate: DAY,
  status: "completed",
};

describe("business day", () => {
  const sell = (values: StoredRecord) => save({ pos_completed_orders: [{ ...bill, ...values }] });
  // Valid as it stands: it closes the open day, names the following date as next, and was made two
  // hours after the sample bill. The refusal cases below each spoil part of it.
  const close = { id: "close-1", date: DAY, closedAt: "2024-03-10T09:00:00.000Z", nextBusinessDate: "2024-03-11" };
  // `next` is the open day that is written, apart from the close's own `nextBusinessDate`. A case
  // that moves the next day has to change both, or the two would disagree.
  const closeDay = (values: StoredRecord = {}, next = "2024-03-11") =>
    save({}, { pos_day_closes: [{ ...close, ...values }], pos_business_day: next });

  test("a new bill counts on the open day", () => {
    // The day before, the day after, and a date that no calendar has are refused alike while the
    // clock stands at the afternoon of the 10th.
    for (const businessDate of ["2024-03-09", "2024-03-11", "2024-02-30"]) {
      expect(() => sell({ businessDate }), businessDate).toThrow("The counter business date changed.");
    }
    // What the shop server's bills are marked with opens no closed day here.
    for (const mark of [{ mirrored: true }, { serverCreditRequestId: "r-1" }]) {
      expect(() => sell({ businessDate: "2024-03-09", ...mark })).toThrow("The counter business date changed.");
    }
    sell({});
    // At 03:50 on the 11th a bill for the 11th is accepted although this test has closed no day:
    // the date that counts follows the clock as well as the stored open day. The bill has a new id
    // because INV-1 is already stored under the 10th.
    now = Date.parse("2024-03-11T03:50:00+05:00");
    sell({ id: "INV-3", businessDate: "2024-03-11" });
  });

  test("a day close opens the next day", () => {
    closeDay();
    expect(readList(shop, "pos_business_day")).toBe("2024-03-11");
  });

  test("a bill made while the clock was ahead does not keep the day open", () => {
    // The bill's time is two months after `closedAt`. Compared by time alone it would look like a
    // sale made during the close, and the day could not be closed until May. The test passes when
    // `closeDay` doesn't throw.
    stored("pos_completed_orders", [{ ...bill, time: "2024-05-10T07:00:00.000Z" }]);
    closeDay();
  });

  test("one close can cover several days", () => {
    // The close runs from its `firstDate`, which has to be the open day, to its `date`: here the
    // 8th, 9th and 10th, with the 11th as the next day.
    stored("pos_business_day", "2024-03-08");
    closeDay({ firstDate: "2024-03-08" });
  });

  // Each case breaks one rule of a close. The close of tomorrow fits together in itself, from the
  // 10th to the 11th with the 12th next, and is refused while the clock is still on the 10th. The
  // last case closes at 06:59Z, one minute before the stored bill's 07:00Z.
  test.each<[string, () => void, string]>([
    [
      "two closes",
      () => save({}, { pos_day_closes: [close, { ...close, id: "2" }] }),
      "Close one business day at a time.",
    ],
    ["a close that starts elsewhere", () => closeDay({ firstDate: "2024-03-09" }), "Business date changed."],
    [
      "a close of tomorrow",
      () => closeDay({ date: "2024-03-11", firstDate: DAY }, "2024-03-12"),
      "Business date changed.",
    ],
    [
      "a close that skips a day",
      () => closeDay({ nextBusinessDate: "2024-03-12" }, "2024-03-12"),
      "Business date changed.",
    ],
    ["a new day without a close", () => save({}, { pos_business_day: "2024-03-11" }), "only with Day Close"],
    [
      "a close older than the last bill",
      () => closeDay({ closedAt: "2024-03-10T06:59:00Z" }),
      "A sale was completed while closing.",
    ],
  ])("refuses %s", (_what, write, refusal) => {
    stored("pos_completed_orders", [bill]);
    expect(write).toThrow(refusal);
    // The open day is read back because a refused patch must leave nothing behind, not even the
    // key that was fine by itself.
    expect(readList(shop, "pos_business_day")).toBe(DAY);
  });

  test("the first open day may be any date", () => {
    // Without an open day there is nothing to close, so the first date may be set without a Day
    // Close, even one months before the clock. It still has to be a date: "soon" gets the same
    // refusal as a day changed without a close.
    shop.remove("pos_business_day");
    expect(() => save({}, { pos_business_day: "soon" })).toThrow("only with Day Close");
    save({}, { pos_business_day: "2024-01-01" });
  });
});

describe("cancellation", () => {
  const cancellation = {
    id: "R1",
    originalOrderId: "INV-1",
    type: "full",
    businessDate: DAY,
    orderCancellation: true,
    items: [],
  };
  // Without values this sends the very same record again, which is how the next test repeats a
  // cancellation.
  const cancel = (values: StoredRecord = {}) => save({ pos_returns: [{ ...cancellation, ...values }] });

  // The second `cancel()` changes nothing and passes, so a screen that sends its patch twice gets
  // no error. A cancellation under another id is a second one for the same bill and is refused.
  test("today's whole bill can be cancelled, once, and the same cancellation sent again", () => {
    stored("pos_completed_orders", [bill]);
    cancel();
    cancel();
    expect(() => cancel({ id: "R2" })).toThrow("Partially returned bills cannot be cancelled.");
  });

  // The first object changes the stored bill and the second the cancellation. The last case shows
  // that the shop server's mark doesn't lift the rule about the business day.
  test.each<[string, StoredRecord, StoredRecord, string]>([
    ["a bill that is gone", {}, { originalOrderId: "INV-2" }, "Original cancellation bill is missing."],
    ["yesterday's bill", { businessDate: "2024-03-09" }, {}, "active business-day unreturned bills"],
    ["a part of a bill", {}, { type: "partial" }, "Cancel all remaining items"],
    ["a bill for an exchange", {}, { exchangeCredit: 10 }, "Cancel all remaining items"],
    [
      "yesterday's bill with the shop server's mark",
      { businessDate: "2024-03-09" },
      { serverReturnRequestId: "r-1" },
      "active business-day unreturned bills",
    ],
  ])("refuses %s", (_what, billValues, values, refusal) => {
    stored("pos_completed_orders", [{ ...bill, ...billValues }]);
    expect(() => cancel(values)).toThrow(refusal);
  });

  // No bill with the id "old" is stored here. The return passes because `orderCancellation` is
  // dropped from the JSON, so the rules for cancelling don't apply.
  test("a normal return of an old bill passes", () => {
    cancel({ orderCancellation: undefined, originalOrderId: "old", type: "partial" });
  });
});

describe("a saved return", () => {
  const given = { id: "R1", originalOrderId: "", noReceipt: true, type: "partial", items: [], refundTotal: 500 };
  // Lays the values over the return as it is stored now, so a call without values writes it back
  // unchanged. Without a sale, the spread of undefined adds no key, and the patch holds the return
  // alone.
  const change = (values: StoredRecord, sales: object[] = []) =>
    save({
      pos_returns: [{ ...readList(shop, "pos_returns")[0], ...values }],
      ...(sales[0] && { pos_completed_orders: sales }),
    });
  // The guard takes these two fields over from the written record before it compares, so the real
  // time of the test run does no harm.
  const settled = { exchangeSettledAt: new Date().toISOString(), exchangeSettledDate: DAY };
  const paidBack = { ...settled, exchangeSettled: "cash-refund", exchangeSaleTotal: 0, cashRefund: 500 };

  test("keeps what was paid out for it", () => {
    stored("pos_returns", [{ ...given, cashRefund: 500 }]);
    change({});
    // This return has no exchange credit, so there is nothing left to settle. Even `paidBack`,
    // which is right for a pending credit, is refused here.
    for (const values of [{ cashRefund: 0 }, { refundTotal: 1 }, { exchangeCredit: 500 }, paidBack]) {
      expect(() => change(values), JSON.stringify(values)).toThrow("A saved return cannot be changed.");
    }
  });

  test("has its exchange credit used or paid back once, for what it is worth", () => {
    const pending = { ...given, cashRefund: 0, exchangeCredit: 500 };
    // A credit of 500 used for a sale of 300 leaves 200 to pay out in cash. The guard works this
    // out again with the shared rules and compares the whole record.
    const used = { ...settled, exchangeSettled: "INV-1", exchangeSaleTotal: 300, cashRefund: 200 };
    const sale = { ...bill, total: 300, subtotal: 300 };
    stored("pos_returns", [pending]);
    // The last one, `used`, has the right amounts, but its patch carries no sale INV-1. The guard
    // then settles against a sale total of 0, and the result differs from what was written.
    for (const values of [{ ...paidBack, cashRefund: 5_000 }, { ...paidBack, refundTotal: 5_000 }, used]) {
      expect(() => change(values), JSON.stringify(values)).toThrow("A saved return cannot be changed.");
    }
    expect(() => change({ ...used, cashRefund: 500 }, [sale])).toThrow("A saved return cannot be changed.");
    change(used, [sale]);
    // The credit is settled by now, so even a correct payout is refused. Otherwise the same 500
    // could be spent and paid back too.
    expect(() => change(paidBack)).toThrow("A saved return cannot be changed.");
    stored("pos_returns", [pending]);
    change(paidBack);
    expect(readList(shop, "pos_returns")).toMatchObject([{ cashRefund: 500, exchangeSettled: "cash-refund" }]);
  });
});

test("a barcode belongs to one live variant, named by its product", () => {
  const variant = (id: number, sku: string, values = {}) => ({ id, productId: 1, sku, barcode: "", ...values });
  stored("pos_products", [{ id: 1, name: "Shirt" }]);
  // Two live variants already share one code, apart from upper and lower case, and "old" belongs
  // to a deleted variant.
  stored("pos_variants", [variant(11, "AB 12"), variant(12, "old", { deletedAt: "2024-01-01" }), variant(13, "ab 12")]);
  // The new barcode clashes with a stored `sku`, whatever the case and the number of spaces. The
  // message repeats the code as it was typed.
  expect(() => save({ pos_variants: [variant(14, "x", { barcode: "ab  12" })] })).toThrow(
    'Barcode "ab  12" already belongs to "Shirt". Use a different barcode.',
  );
  // "OLD" is free because its holder is deleted. Variant 11 still clashes with 13, yet its stock
  // can be saved: a clash that is already stored must not stop sales from counting stock.
  save({ pos_variants: [variant(14, "OLD"), variant(11, "AB 12", { stock: 3 })] });
});

describe("bill edit", () => {
  const rice: Variant = {
    id: 1,
    productId: 1,
    sku: "R-1",
    barcode: "",
    price: 100,
    cost: 0,
    discount: 0,
    stock: 10,
    lowStockLimit: 0,
  };

  beforeEach(() => stored("pos_variants", [rice]));

  /** What the sale screen sends to lower the bill to two units, from what it reads. */
  function lowered(customerBalance = 0): Rows {
    const [order] = JSON.parse(shop.get("pos_completed_orders", true) ?? "[]") as [SaleOrder];
    // The id counts the edits so far, edit-00 and then edit-01, so a second edit of the bill isn't
    // taken for the first one. `expected` is a snapshot of the bill that the edit starts from.
    const request = {
      id: `edit-0${order.billEdits?.length ?? 0}`,
      expected: editSnapshot(order, []),
      items: order.items.map((line) => ({ ...line, quantity: 2 })),
      reason: "Too many",
      user: "Ali",
      time: "2024-03-10T08:00:00.000Z",
    };
    const variants = readList(shop, "pos_variants") as Variant[];
    const products = (readList(shop, "pos_products") ?? []) as ProductHeader[];
    // The balance comes from the caller and not from the ledger, so a test can send an edit that
    // was worked out from a wrong account.
    const edit = buildBillEdit(order, request, {
      day: DAY,
      closes: [],
      returns: [],
      variants,
      products,
      customerBalance,
    });
    const rows: Rows = { pos_completed_orders: [edit.order], pos_variants: edit.stock, pos_stock_moves: edit.moves };
    // Bill, stock and moves go in one patch, since the guard refuses an edit whose parts don't
    // belong together. The ledger key is added only when the edit has entries for it.
    return edit.ledger.length > 0 ? { ...rows, pos_ledger_txns: edit.ledger } : rows;
  }

  // From 5 units to 2, 300 is paid back and the stock rises from 10 to 13. The second edit leaves
  // the quantity at 2 and still adds an entry to the history.
  test("an edited bill is stored with its stock, and edited again", () => {
    stored("pos_completed_orders", [bill]);
    save(lowered());
    expect(readList(shop, "pos_completed_orders")).toMatchObject([{ total: 200, billEdits: [{ cashRefund: 300 }] }]);
    expect(readList(shop, "pos_variants")).toMatchObject([{ stock: 13 }]);
    save(lowered());
    expect(readList(shop, "pos_completed_orders")[0].billEdits).toHaveLength(2);
  });

  test("goods of a deleted pack go to the live one of the same article, or into no stock", () => {
    stored("pos_products", [{ id: 1, name: "Rice" }]);
    // The sold variant is deleted and another one of the same product is live. The 3 units go to
    // the live one, 10 + 3 = 13, and the deleted one keeps its 10.
    stored("pos_variants", [
      { ...rice, deletedAt: "2024-03-09" },
      { ...rice, id: 2, sku: "R-2" },
    ]);
    stored("pos_completed_orders", [bill]);
    save(lowered());
    expect(readList(shop, "pos_variants")).toMatchObject([{ stock: 10 }, { stock: 13 }]);

    // Now no live variant is left. The stock stays at 10, and the edit itself records the 3 units
    // as `unstocked`, so they aren't lost from sight.
    stored("pos_variants", [{ ...rice, deletedAt: "2024-03-09" }]);
    stored("pos_completed_orders", [bill]);
    save(lowered());
    expect(readList(shop, "pos_variants")).toMatchObject([{ stock: 10 }]);
    expect(readList(shop, "pos_completed_orders")).toMatchObject([{ billEdits: [{ unstocked: [{ qty: 3 }] }] }]);
  });

  test("a bill that came back from a backup can be edited, and returned afterwards", () => {
    // The lines carry a field that the sample bill doesn't have, as records from a backup may. It
    // must not make the bill look changed when it is edited.
    const items = bill.items.map((line) => ({ ...line, legacy: { old: 1 } }));
    shop.restore({ pos_completed_orders: JSON.stringify([{ ...bill, items }]) });
    save(lowered());
    // Puts the shop's own entries back, so the edited bill has gone through a restore before its
    // status changes.
    shop.restore(shop.entries());
    const [edited] = JSON.parse(shop.get("pos_completed_orders", true) ?? "[]");
    save({ pos_completed_orders: [{ ...edited, status: "partially_returned" }] });
    expect(readList(shop, "pos_completed_orders")).toMatchObject([{ status: "partially_returned", total: 200 }]);
  });

  test("the account of a credit bill is worked out from the stored ledger", () => {
    const khata = { previous: 0, paid: 0, onKhata: 500, balance: 500 };
    stored("pos_completed_orders", [{ ...bill, paymentMethod: "Credit", customerId: "7", khata }]);
    // The ledger says 500.1 where the bill says 500. An edit worked out from a balance of 400 is
    // refused. From 500.1, taking 300 off leaves 200 for the bill and 200.1 on the account.
    stored("pos_ledger_txns", [{ id: "L1", party: "customer", partyId: "7", type: "sale", debit: 500.1, credit: 0 }]);
    expect(() => save(lowered(400))).toThrow("Bill changed while editing.");
    save(lowered(500.1));
    expect(readList(shop, "pos_completed_orders")).toMatchObject([{ khata: { onKhata: 200, balance: 200.1 } }]);
  });

  // Each function takes a correct edit and spoils one thing in it, so the refusal comes from that
  // change alone.
  test.each<[string, (rows: Rows) => Rows, string]>([
    ["another total", (rows) => changed(rows, "pos_completed_orders", { total: 1 }), "Bill changed while editing."],
    ["other stock", (rows) => changed(rows, "pos_variants", { stock: 99 }), "stock, payment or history changed"],
    ["a missing move", (rows) => ({ ...rows, pos_stock_moves: [] }), "stock, payment or history changed"],
    ["a customer", (rows) => ({ ...rows, pos_customers: [{ id: 1 }] }), "separately from other changes"],
    [
      "another bill",
      (rows) => ({ pos_completed_orders: [...(rows.pos_completed_orders ?? []), { ...bill, id: "INV-2" }] }),
      "separately from other changes",
    ],
  ])("refuses an edit with %s", (_what, change, refusal) => {
    stored("pos_completed_orders", [bill]);
    expect(() => save(change(lowered()))).toThrow(refusal);
    // The stock is still 10 and not 13, so no part of the refused edit was stored.
    expect(readList(shop, "pos_variants")).toMatchObject([{ stock: 10 }]);
  });

  // Declared after the table that uses it, which works because the table's functions run only when
  // the tests do. A direct call while the table is built would fail.
  const changed = (rows: Rows, key: string, values: StoredRecord): Rows => ({
    ...rows,
    [key]: (rows[key] ?? []).map((row) => ({ ...row, ...values })),
  });

  test("the amounts and the history of a saved bill stay, edited or not, whatever the shop server has marked", () => {
    // Returns a function so that `expect` can catch what it throws. A write that should succeed
    // has to be called at once, as with the status below.
    const write = (values: StoredRecord) => () =>
      save({ pos_completed_orders: [{ ...readList(shop, "pos_completed_orders")[0], ...values }] });
    const marked = { ...bill, mirrored: true, serverCreditRequestId: "r-1", serverBillEditRequestId: "r-2" };
    stored("pos_completed_orders", [marked]);
    const exchange = { returnId: "R1", orderId: "INV-0", amount: 500 };
    const kissanCard = { name: "Ali", cnic: "1" };
    for (const values of [
      { total: 1 },
      { businessDate: "2024-03-11" },
      { cashier: "Sana" },
      { exchange },
      { kissanCard },
    ]) {
      expect(write(values), JSON.stringify(values)).toThrow("Save bill changes through Edit Bill");
    }
    // The status may change without an edit, for a return has to mark its bill.
    write({ status: "partially_returned" })();

    stored("pos_completed_orders", [bill]);
    save(lowered());
    expect(write({ total: 100 })).toThrow("Save bill changes through Edit Bill");
    expect(write({ billEdits: undefined })).toThrow("history cannot be removed or replaced");
    const [{ billEdits }] = readList(shop, "pos_completed_orders");
    // A history that grows by a copied entry, with a total to match nothing and a server mark,
    // must not pass for an edit. The refusal's text is left open, and the stored total of 200 is
    // what counts.
    const invented = {
      total: 1,
      billEdits: [...billEdits, { ...billEdits[0], id: "edit-99" }],
      serverBillEditRequestId: "r-3",
    };
    expect(write(invented)).toThrow();
    expect(readList(shop, "pos_completed_orders")).toMatchObject([{ total: 200 }]);
  });

  test("a bill of another day stays as it is", () => {
    stored("pos_completed_orders", [bill]);
    const edit = lowered();
    // The edit was correct when it was built. The open day moves on before it is saved, so the
    // guard has to check the day at the time of writing.
    stored("pos_business_day", "2024-03-11");
    expect(() => save(edit)).toThrow("another or closed business day");
  });
});
