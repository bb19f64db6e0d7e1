// @vitest-environment jsdom
import { expect, test } from "vitest";
import { openRealShop } from "../testing/realShop";
import { renderHook } from "../testing/renderHook";
import { LedgerProvider, useLedger } from "./ledger";

test("an account is told in order of its days, and its balance to the paisa", async () => {
  // The later purchase is stored first, and a customer has the same id as the supplier, so both
  // the sorting and the separation of parties are put to the test.
  await openRealShop({
    pos_ledger_txns: [
      { id: "b", party: "supplier", partyId: "1", type: "purchase", date: "2025-03-02", debit: 0, credit: 2399.2 },
      { id: "a", party: "supplier", partyId: "1", type: "purchase", date: "2025-03-01", debit: 0, credit: 1250.1 },
      { id: "c", party: "customer", partyId: "1", type: "sale", date: "2025-03-01", debit: 10, credit: 0 },
    ],
  });
  const { current } = await renderHook(useLedger, (screen) => <LedgerProvider>{screen}</LedgerProvider>);
  expect(current.txnsFor("supplier", "1").map(({ id }) => id)).toEqual(["a", "b"]);
  // The supplier is owed 1250.1 + 2399.2 = 3649.3, customer 9 has no rows and so owes 0, and
  // customer 1 owes the debit of 10.
  const balances = [current.balanceFor("supplier", "1"), current.balanceFor("customer", "9")];
  expect([...balances, current.balanceFor("customer", "1")]).toEqual([3649.3, 0, 10]);
});
