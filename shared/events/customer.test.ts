// @vitest-environment jsdom
import { expect, test } from "vitest";
import { performEvent } from "../../frontend/core/store/performEvent";
import { openRealShop } from "../../frontend/core/testing/realShop";
import { localDay } from "../day/businessDay";
import type { Customer } from "../records/party";
import { type CustomerDetails, noteReminderSent, type OpeningBalance, removeCustomer, saveCustomer } from "./customer";

const BILAL = { name: "Bilal", phone: "03001234567" };
/**
 * The removed customer still holds C001, and C002 is a gap. The next customer is therefore
 * expected with id 8, one above the highest, but with code C002.
 */
const OLD = [
  { id: 1, name: "Removed", phone: "", customerCode: "C001", deletedAt: "2025-01-01" },
  { id: 7, name: "Hamza", phone: "", customerCode: "C003" },
];
/**
 * Each call counts as a new form unless a test passes its own `formId`, which is how a resend is
 * played.
 */
const add = (details: CustomerDetails, opening?: OpeningBalance, formId: string = crypto.randomUUID()) =>
  performEvent(saveCustomer, { formId, details, opening });

// What the customer owes is a debit, an advance a credit. 120.505 is stored as 120.51, and an
// empty date becomes today's.
test.each<[OpeningBalance | undefined, object[]]>([
  [undefined, []],
  [
    { amount: 120.505, side: "due", date: "2025-02-01" },
    [{ debit: 120.51, credit: 0, date: "2025-02-01", description: "Opening balance: customer owes us" }],
  ],
  [
    { amount: 50, side: "advance", date: "" },
    [{ debit: 0, credit: 50, date: localDay(new Date()), description: "Opening balance: customer advance" }],
  ],
])("a new customer with the balance %j", async (opening, rows) => {
  const shop = await openRealShop({ pos_customers: OLD });
  expect(await add({ ...BILAL, creditLimit: 500 }, opening)).toBe(8);
  expect(shop.value("pos_customers")).toMatchObject([
    { id: 1 },
    { id: 7 },
    { id: 8, name: "Bilal", customerCode: "C002", status: "Active", address: "", city: "", creditLimit: 500 },
  ]);
  const written = rows.map((row) => ({
    id: "OPEN-CUST-8",
    documentId: "OPEN-CUST-8",
    refNo: "C002",
    partyId: "8",
    ...row,
  }));
  // Arrays must match in length here, so the case without a balance also proves that no ledger row
  // was written.
  expect(shop.value("pos_ledger_txns") ?? []).toMatchObject(written);
});

test("two customers made at once get an id and a code each; one who is sent twice is one", async () => {
  const shop = await openRealShop();
  const opening: OpeningBalance = { amount: 900, side: "due", date: "2025-02-01" };
  // The first and last calls share form-1 and run together with another customer's. Two customers
  // must come out of three calls, with the ids 1 and 2.
  await Promise.all([add(BILAL, opening, "form-1"), add({ name: "Aslam", phone: "" }), add(BILAL, opening, "form-1")]);
  const two = [
    { id: 1, customerCode: "C001" },
    { id: 2, customerCode: "C002" },
  ];
  expect(shop.value("pos_customers")).toMatchObject(two);
  // Corrected after an answer that was lost.
  await add({ ...BILAL, name: "Bilal Ahmad" }, opening, "form-1");
  expect(shop.value("pos_customers")).toMatchObject([{ name: "Bilal Ahmad", phone: BILAL.phone }, { id: 2 }]);
  // Under the same form a name may still be corrected, but an opening balance of 90 in place of
  // 900 is refused and the ledger row stays as it was.
  await expect(add(BILAL, { ...opening, amount: 90 }, "form-1")).rejects.toThrow("Correct the opening balance");
  expect(shop.value("pos_ledger_txns")).toMatchObject([{ debit: 900 }]);
});

// The last two cases have an amount of 0: the side and the date are checked even when there is
// nothing to book.
test.each([
  [{ amount: -1, side: "due", date: "" }, "Enter a valid opening balance of zero or more."],
  [{ amount: Number.NaN, side: "due", date: "" }, "Enter a valid opening balance of zero or more."],
  [{ amount: 0, side: "", date: "" }, "Select the opening balance type."],
  [{ amount: 0, side: "due", date: "2025-02-30" }, "Enter a valid opening balance date."],
])("the opening balance %j is refused", async (opening, message) => {
  const shop = await openRealShop();
  await expect(add(BILAL, opening as OpeningBalance)).rejects.toThrow(message);
  // A refused balance must not leave a customer behind without it.
  expect(shop.value("pos_customers") ?? []).toEqual([]);
});

test("a removed customer stays known, and gets no reminder any more", async () => {
  const shop = await openRealShop({ pos_customers: OLD });
  // The id is text here while the stored one is the number 7; both must lead to the same customer.
  const reminder = { customerId: "7", at: "2025-03-20T05:00:00.000Z", balance: 12_500.5, phone: "0300-1234567" };
  await performEvent(noteReminderSent, reminder);
  // Read after the reminder was noted, so that the removal below starts from the record that
  // carries it.
  const [, hamza] = shop.value("pos_customers") as [Customer, Customer];
  const { customerId: _id, ...sent } = reminder;
  expect(hamza).toMatchObject({ customerCode: "C003", lastReminderSent: { ...sent, confirmation: "user" } });

  await performEvent(removeCustomer, hamza);
  // Removing a second time must pass without an error, and the row stays in the list with its
  // `deletedAt`.
  await performEvent(removeCustomer, hamza);
  expect(shop.value("pos_customers")).toMatchObject([{}, { id: 7, deletedAt: expect.any(String) }]);
  await expect(performEvent(noteReminderSent, { ...reminder, at: "later" })).rejects.toThrow(
    "Customer no longer available.",
  );
});
