// @vitest-environment jsdom
import { expect, test } from "vitest";
import { performEvent } from "../../frontend/core/store/performEvent";
import { openRealShop } from "../../frontend/core/testing/realShop";
import { receiveKissanMoney } from "./kissanMoney";

/**
 * Each amount has a different fraction, so that a sum shows which bills it holds: 7,500.25 is the
 * first alone, 7,500.5 the second alone and 15,000.75 both.
 */
const bills = [
  { invoice: "INV-1", amount: 7_500.25 },
  { invoice: "INV-2", amount: 7_500.5 },
];
/**
 * The spaces around the reference are there to be trimmed: it is expected as "HBL-7" on the bills
 * and in the cash book.
 */
const receipt = { id: "K1", bills, receivedOn: "2026-03-15", reference: "  HBL-7 ", userName: "Amina", isBooked: true };
const receive = (change: Partial<typeof receipt> = {}) => performEvent(receiveKissanMoney, { ...receipt, ...change });

test("bills and their bank receipt are stored together, and once however often they are marked", async () => {
  const shop = await openRealShop();
  // All four start together, yet each must see what those before it stored. K0 marks INV-1. K1
  // asks for both bills but gets only INV-2, so it comes to 7,500.5; sent again, it is known by
  // its id and answers from the stored rows. K2 finds no bill left.
  const tries = await Promise.allSettled([
    receive({ id: "K0", bills: bills.slice(0, 1) }),
    receive(),
    receive(),
    receive({ id: "K2" }),
  ]);
  expect(tries.map((each) => (each.status === "fulfilled" ? each.value.entry.amount : each.reason.message))).toEqual([
    7_500.25,
    7_500.5,
    7_500.5,
    "These bills were marked received already.",
  ]);
  expect(shop.value("pos_kissan_settlements")).toMatchObject([
    { id: "ks-INV-1", invoiceId: "INV-1", amount: 7_500.25, receivedOn: "2026-03-15", reference: "HBL-7" },
    { id: "ks-INV-2", invoiceId: "INV-2", amount: 7_500.5, user: "Amina" },
  ]);
  expect(shop.value("pos_cash_txns")).toMatchObject([
    { date: "2026-03-15", direction: "in", method: "bank", amount: 7_500.25, refNo: "HBL-7" },
    { amount: 7_500.5, description: "Kissan Card bills received: INV-2" },
  ]);
});

test("without the cash book only the bills are marked, and a failing disk marks and books nothing", async () => {
  const shop = await openRealShop();
  shop.stopWrites();
  // A failed receipt may leave neither list half written, or the next try with the same id would
  // be taken for a repeat.
  await expect(receive()).rejects.toThrow();
  shop.stopWrites(false);
  expect([shop.value("pos_kissan_settlements"), shop.value("pos_cash_txns") ?? []]).toEqual([null, []]);

  // K1 is sent again after the failure and now marks both bills. The blank reference trims to an
  // empty text, so the entry falls back to "Kissan Card".
  const { entry } = await receive({ reference: " ", isBooked: false });
  expect(entry).toMatchObject({ amount: 15_000.75, refNo: "Kissan Card" });
  expect(shop.value("pos_kissan_settlements")).toHaveLength(2);
  // The raw text is searched because an empty reference must leave the field out altogether, not
  // store it empty.
  expect(shop.text("pos_kissan_settlements")).not.toContain("reference");
  expect(shop.value("pos_cash_txns") ?? []).toEqual([]);
});

test.each([
  [{ bills: [] }, "Tick the bills the bank has paid."],
  [{ receivedOn: "" }, "Enter the date the money was received."],
])("%o is refused", async (wrong, sentence) => {
  await openRealShop();
  await expect(receive(wrong)).rejects.toThrow(sentence);
});
