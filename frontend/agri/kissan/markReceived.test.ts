// @vitest-environment jsdom
import { expect, test } from "vitest";
import type { SaleOrder } from "../../../shared/records/sale";
import type { TimedSale } from "../../core/providers/orders";
import { openRealShop } from "../../core/testing/realShop";
import { withTimes } from "../../core/text/recordTime";
import { kissanStatus } from "./kissanStatus";
import { markReceived } from "./markReceived";

/**
 * The cast lets a sale carry no more than these few fields; `kissanStatus` has to find all it
 * needs in them.
 */
const sale = (id: string, total: number) =>
  ({ id, total, paymentMethod: "Kissan Card", time: "2026-03-10T05:00:00.000Z" }) as unknown as SaleOrder;
/**
 * No settlements are passed in, so both bills come out as due. The tests share these lines.
 */
const { due: lines } = kissanStatus(
  withTimes([sale("INV-1", 7_500.25), sale("INV-2", 7_500.5)]) as TimedSale[],
  [],
  "2026-03-16",
);
/**
 * The blanks around the reference are deliberate: the stored one has to come out as "HBL-7".
 */
const receipt = { lines, receivedOn: "2026-03-15", reference: "  HBL-7 ", userName: "Amina", isBooked: true };

test("bills and their bank receipt are stored together, and once however often they are marked", async () => {
  const shop = await openRealShop();
  // All three calls start before any is awaited, and the serialized write runs them one after
  // another. The first settles INV-1, the second finds it settled and takes just INV-2, and the
  // third has nothing left and is refused.
  const tries = await Promise.allSettled([
    markReceived({ ...receipt, lines: lines.slice(0, 1) }),
    markReceived(receipt),
    markReceived(receipt),
  ]);
  expect(tries.map((each) => (each.status === "fulfilled" ? each.value.amount : each.reason.message))).toEqual([
    7_500.25,
    7_500.5,
    "These bills were marked received already.",
  ]);
  expect(shop.value("pos_kissan_settlements")).toMatchObject([
    { id: "ks-INV-1", invoiceId: "INV-1", amount: 7_500.25, receivedOn: "2026-03-15", reference: "HBL-7" },
    { id: "ks-INV-2", invoiceId: "INV-2", amount: 7_500.5, user: "Amina" },
  ]);
  // The second receipt held both bills, yet its cash entry has the amount and the number of INV-2
  // alone.
  expect(shop.value("pos_cash_txns")).toMatchObject([
    { date: "2026-03-15", direction: "in", method: "bank", amount: 7_500.25, refNo: "HBL-7" },
    { amount: 7_500.5, description: "Kissan Card bills received: INV-2" },
  ]);
});

test("without the cash book only the bills are marked, and a failing disk marks and books nothing", async () => {
  const shop = await openRealShop();
  shop.stopWrites();
  await expect(markReceived(receipt)).rejects.toThrow();
  shop.stopWrites(false);
  expect([shop.value("pos_kissan_settlements"), shop.value("pos_cash_txns") ?? []]).toEqual([null, []]);

  // A blank reference trims to an empty text: the settlement then gets no `reference` key, and the
  // cash entry falls back to "Kissan Card". The entry is answered even when it is not booked, with
  // 7,500.25 + 7,500.5 = 15,000.75.
  const { entry } = await markReceived({ ...receipt, reference: " ", isBooked: false });
  expect(entry).toMatchObject({ amount: 15_000.75, refNo: "Kissan Card" });
  expect(shop.value("pos_kissan_settlements")).toHaveLength(2);
  expect(shop.text("pos_kissan_settlements")).not.toContain("reference");
  expect(shop.value("pos_cash_txns") ?? []).toEqual([]);
});

test.each([
  [{ lines: [] }, "Tick the bills the bank has paid."],
  [{ receivedOn: "" }, "Enter the date the money was received."],
])("%o is refused", async (wrong, sentence) => {
  // Both refusals come before the store is touched, so no shop is opened here.
  await expect(markReceived({ ...receipt, ...wrong })).rejects.toThrow(sentence);
});
