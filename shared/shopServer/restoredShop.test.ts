/*
 * Pins down what a counter relies on after its shop server came back from an older copy: which
 * bills it may resend by itself, when a number still means the same article, what people are told
 * is lost, and which mark is the latest. The cases are mostly one valid record with a single field
 * changed, so a wrong result points at one rule. Records are cast from partial objects, so they
 * hold only the fields that matter.
 */
import { expect, test } from "vitest";
import type { LedgerEntry } from "../records/ledger";
import type { ProductHeader, Variant } from "../records/product";
import type { CartLine, SaleOrder } from "../records/sale";
import { canSendAgain, isLater, isSameArticle, lostRecordOf, newMark } from "./restoredShop";

const cash = { id: "INV-2-7", status: "completed", total: 140.5, time: "2026-03-14T05:00:00.000Z" } as SaleOrder;

test.each<[string, Partial<SaleOrder>, boolean?]>([
  ["on credit", { khata: { paid: 100, onKhata: 40, balance: 40 } }],
  ["in instalments", { installment: {} as SaleOrder["installment"] }],
  ["of another counter", { mirrored: true }],
  ["that was edited", { billEdits: [{}] as unknown as SaleOrder["billEdits"] }],
  ["of which something came back", { status: "partially_returned" }],
  ["of which something came back, as only its return says", {}, true],
])("a bill %s waits for a person", (_name, changes, hasReturn = false) => {
  // Without this check, a rule that refused every bill would pass all the rows.
  expect(canSendAgain(cash, false)).toBe(true);
  expect(canSendAgain({ ...cash, ...changes }, hasReturn)).toBe(false);
});

test("an article is the same by its name and code, or by its maker's barcode alone, whatever else has changed", () => {
  const line = { productId: 7, name: "Lux Soap", sku: "L", barcode: "896" } as CartLine;
  const variant = { id: 7, productId: 1, sku: "L", barcode: "896", price: 200 } as Variant;
  const product = { id: 1, name: "Lux Soap" } as ProductHeader;
  expect(isSameArticle(line, variant, product)).toBe(true);
  // With no barcodes the comparison falls back to `sku`, and "L" equals "L".
  expect(isSameArticle({ ...line, barcode: "" }, { ...variant, barcode: "" }, product)).toBe(true);
  // The barcode goes before the `sku`, so the equal "L" on both sides doesn't help.
  expect(isSameArticle(line, { ...variant, barcode: "897" }, product)).toBe(false);
  // The codes still agree, but "896" must not count as a maker's code here, so the changed name
  // decides.
  expect(isSameArticle(line, variant, { ...product, name: "Lux Soap 3 pcs" })).toBe(false);
  expect(isSameArticle(line, undefined, undefined)).toBe(false);
  const barcode = "8961014001230";
  expect(isSameArticle({ ...line, barcode }, { ...variant, barcode }, { ...product, name: "Lux 100 g" })).toBe(true);
});

test("what is lost is told once, with its sum, however little of it is stored", () => {
  const entry = { party: "customer", partyId: "5", type: "receipt", date: "2026-03-14", debit: 0 } as LedgerEntry;
  const told = (changes: Partial<LedgerEntry>) =>
    lostRecordOf("pos_ledger_txns", { ...entry, refNo: "", description: "", credit: 500, ...changes }, () => "Aslam");
  // `refNo` is empty, so the id serves as number; |500 - 0| gives 50,000 paisa.
  expect(told({ id: "RCV-1" })).toMatchObject({ number: "RCV-1", party: "Aslam", totalPaisa: 50_000 });
  // These stand on the bill.
  expect(told({ id: "INV-2-7:khata:paid" })).toBeUndefined();
  expect(told({ id: "INV-2-7:khata:sale", type: "sale" })).toBeUndefined();
  expect(told({ id: "BE-7", type: "adjustment" })).toBeUndefined();
  // `documentId` differs from both the id and `refNo`; if it equalled `refNo`, the entry would
  // pass for one typed by hand and be told.
  expect(told({ id: "7", documentId: "P", refNo: "12", type: "purchase" })).toBeUndefined();
  const debt = told({ id: "7", type: "adjustment", credit: 0, debit: 70, description: "Old debt" });
  expect(debt).toMatchObject({ isEntry: true, totalPaisa: 7_000, goods: "Debit: Old debt" });
  const bill = (changes: Partial<SaleOrder>) => {
    const items = [{ name: "Lux Soap", quantity: 12 }] as CartLine[];
    return lostRecordOf("pos_completed_orders", { ...cash, items, ...changes }, () => "");
  };
  const onAccount = bill({ khata: { paid: 100, onKhata: 40.5, balance: 40.5 } });
  expect(onAccount).toMatchObject({ goods: "12 × Lux Soap", paidPaisa: 10_000 });
  // Missing texts become empty, and a sum that is no safe integer becomes 0, so one incomplete
  // record can't stop the rest.
  const bare = { id: "P", items: [] } as never;
  expect(lostRecordOf("pos_purchases", bare, () => "")).toMatchObject({ id: "P", number: "", date: "", totalPaisa: 0 });
});

test("the shop is on the PC where it was brought back last, whatever the clocks of the two show", () => {
  // This doesn't match the dated pattern, so it counts as 1 ms: after "" at 0, before both dated
  // marks.
  const ofOlderVersion = "20270101-5d6e-4c1f-9b0a-6a7f1f6c9f10";
  const first = newMark(Date.parse("2027-01-02T07:00:00Z"), [ofOlderVersion], "a");
  // The clock here is seven years behind, so the mark is taken from `first` plus 1 ms:
  // 07:00:00.001Z on 2 January 2027.
  const next = newMark(Date.parse("2020-01-01T00:00:00Z"), ["", first], "b");
  const marks = ["", ofOlderVersion, first, next];
  // `marks` must stay in ascending order: each is later than exactly those before it, and not than
  // itself. For `first` that gives true, true, false, false.
  for (const [place, mark] of marks.entries()) {
    expect(marks.map((other) => isLater(mark, other))).toEqual(marks.map((_other, index) => index < place));
  }
});
