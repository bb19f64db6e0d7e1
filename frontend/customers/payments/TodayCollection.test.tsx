// @vitest-environment jsdom
import { expect, test } from "vitest";
import { localDay } from "../../../shared/day/businessDay";
import type { CashEntry } from "../../../shared/records/cash";
import type { LedgerEntry } from "../../../shared/records/ledger";
import type { Customer } from "../../../shared/records/party";
import { openScreen } from "../../core/testing/openScreen";
import { TodayCollection } from "./TodayCollection";

const date = localDay(new Date());
/**
 * The receipt and the cash entry below share the id RCV-1, which is how the screen finds the
 * method of a payment.
 */
const payment = { id: "RCV-1", party: "customer", partyId: "1", date, type: "receipt", debit: 0, credit: 50 };
/**
 * Gives the account a debt of 900. Its type keeps it out of the list of payments.
 */
const sale = { ...payment, id: "S-1", type: "sale", debit: 900, credit: 0 };
const cash = {
  id: "RCV-1",
  date,
  direction: "in",
  head: "Customer receipt",
  party: "Bilal",
  amount: 50,
  method: "cash",
};
const bilal = { id: 1, name: "Bilal", phone: "", status: "Active", creditLimit: 0 } as Customer;

test("a code that is scanned into the amount of a payment corrects nothing, a typed amount does", async () => {
  const { shop, texts, press, type, key, field, until } = await openScreen(
    <TodayCollection customers={[bilal]} names={new Map([["1", "Bilal"]])} codes={new Map()} />,
    {
      stored: {
        pos_customers: [bilal],
        pos_ledger_txns: [sale, payment] as unknown as LedgerEntry[],
        pos_cash_txns: [cash] as unknown as CashEntry[],
      },
    },
  );
  // Reads the stored ledger and not the screen, so it shows whether a correction was really saved.
  const paid = () => (shop.value("pos_ledger_txns") as LedgerEntry[]).find(({ id }) => id === "RCV-1")?.credit;
  const ways = () => texts("[aria-label='Collection for selected day'] dl > div");
  await until(() => expect(ways()).toEqual(["CashRs. 50", "BankRs. 0", "ChequeRs. 0"]));
  await press("Edit");
  // The digits come at 0, 5, 10 and 15 and Enter at 20, the quick and even pace of a scanner. Each
  // one is also put into the field, as a browser would do.
  for (const [place, character] of [..."4512"].entries()) {
    await key(character, field("Edit amount"), { at: 5 * place });
    await type("Edit amount", field("Edit amount").value + character);
  }
  await key("Enter", field("Edit amount"), { at: 20 });
  // The field is back at its old amount, and the Enter that ended the scan saved nothing.
  expect([field("Edit amount").value, paid()]).toEqual(["50", 50]);
  // The row is still open, so the same field now takes a typed amount, and this Enter does save.
  await type("Edit amount", "60");
  await key("Enter", field("Edit amount"));
  await until(() => expect(paid()).toBe(60));
});
