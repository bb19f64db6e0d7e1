// @vitest-environment jsdom
import { expect, test } from "vitest";
import { localDay } from "../../../shared/day/businessDay";
import { openRealShop } from "../../core/testing/realShop";
import { createCustomerWithOpening, type OpeningBalance } from "./createCustomer";

/**
 * Neither address nor city is given here, so the first test can see the stored defaults for both.
 */
const BILAL = { name: "Bilal", phone: "03001234567" };
/**
 * Ids and codes are out of step on purpose. The removed customer still holds id 1 and C001, so the
 * next id is 8, one above the highest, while the next code is C002, the gap before C003.
 */
const OLD = [
  { id: 1, name: "Removed", phone: "", customerCode: "C001", deletedAt: "2025-01-01" },
  { id: 7, name: "Hamza", phone: "", customerCode: "C003" },
];

// Each case pairs an opening balance with the ledger rows it should leave. No balance leaves none,
// 120.505 is rounded up to 120.51, and an empty date becomes today.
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
  const customer = await createCustomerWithOpening({ ...BILAL, creditLimit: 500 }, opening);
  expect(customer).toMatchObject({ id: 8, customerCode: "C002", status: "Active", address: "", creditLimit: 500 });
  expect(shop.value("pos_customers")).toMatchObject([{ id: 1 }, { id: 7 }, { id: 8, name: "Bilal", city: "" }]);
  // The customer's new id 8 runs through the row as its id, document and party, and the code C002
  // as its reference number.
  const written = rows.map((row) => ({
    id: "OPEN-CUST-8",
    documentId: "OPEN-CUST-8",
    refNo: "C002",
    partyId: "8",
    ...row,
  }));
  // Nothing is stored under the ledger key when no balance was given. An array has to match in
  // length too, so the empty expectation rules out a stray row.
  expect(shop.value("pos_ledger_txns") ?? []).toMatchObject(written);
});

// The second call starts before the first has finished, so this fails if id and code are picked
// outside the serialized write.
test("two customers made at once get an id and a code each", async () => {
  const shop = await openRealShop();
  await Promise.all([createCustomerWithOpening(BILAL), createCustomerWithOpening({ name: "Aslam", phone: "" })]);
  expect(shop.value("pos_customers")).toMatchObject([
    { id: 1, customerCode: "C001" },
    { id: 2, customerCode: "C002" },
  ]);
});

// The cases with a zero amount show that side and date are checked even when no ledger row would
// follow.
test.each([
  [{ amount: -1, side: "due", date: "" }, "Enter a valid opening balance of zero or more."],
  [{ amount: Number.NaN, side: "due", date: "" }, "Enter a valid opening balance of zero or more."],
  [{ amount: 0, side: "", date: "" }, "Select the opening balance type."],
  [{ amount: 0, side: "due", date: "2025-02-30" }, "Enter a valid opening balance date."],
])("the opening balance %j is refused", async (opening, message) => {
  const shop = await openRealShop();
  await expect(createCustomerWithOpening(BILAL, opening as OpeningBalance)).rejects.toThrow(message);
  // A refusal comes before the write begins, so no customer is left behind without the balance.
  expect(shop.value("pos_customers") ?? []).toEqual([]);
});
