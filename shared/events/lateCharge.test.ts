// @vitest-environment jsdom
import { expect, test } from "vitest";
import { performEvent } from "../../frontend/core/store/performEvent";
import { openRealShop } from "../../frontend/core/testing/realShop";
import { seasonKhata } from "../agri/seasonCredit";
import type { LedgerEntry } from "../records/ledger";
import { AGRI_DEFAULTS } from "../settings/agriSetting";
import { chargeLatePayment } from "./lateCharge";

/**
 * With 2% a month, 10,000 taken and three months past 2024-12-15, the charge is 10,000 x 2% x 3 =
 * 600.
 */
const rules = { ...AGRI_DEFAULTS, lateChargePercent: 2 };
const TODAY = "2025-03-20";
const taken = (partyId: string) => ({
  id: `taken-${partyId}`,
  party: "customer",
  partyId,
  type: "sale",
  date: "2024-06-01",
  refNo: "",
  debit: 10_000,
  credit: 0,
});

test("a late charge is posted once a day for each farmer, as the account stands then", async () => {
  const shop = await openRealShop({
    pos_customers: [
      { id: 1, name: "Aslam", phone: "0300-1234567" },
      { id: 2, name: "Bashir", phone: "" },
      { id: 3, name: "Gone", phone: "", deletedAt: "2025-01-01" },
    ],
    pos_ledger_txns: [taken("1"), taken("2"), taken("3")],
  });
  // Reads the shop at each call, so the same helper shows the account before and after a charge.
  const accountOf = (customerId: string) =>
    (shop.value("pos_ledger_txns") as LedgerEntry[]).filter(({ partyId }) => partyId === customerId);
  // Works out the season as a screen would show it at that moment. `at` is what tells a repeated
  // request from a new one on the same day.
  const chargeFor = (customerId: string, at = `${TODAY}T05:00:00.000Z`) => {
    const [season] = seasonKhata(accountOf(customerId), rules, TODAY).seasons;
    if (!season) throw new Error("The customer has taken nothing.");
    return { customerId, season, rules, userName: "Amina", today: TODAY, at };
  };

  const charge = chargeFor("1");
  expect(charge.season.lateDue).toBe(600);
  // One second later makes it another request: its row id is the same, but `createdAt` differs, so
  // it is refused and not answered as a repeat.
  const later = { ...charge, at: `${TODAY}T05:00:01.000Z` };
  // The second `charge` finds its own row and answers with the booked debit. Bashir's charge has
  // the same tag for season and day, but his customer id is part of the row id, so the upsert
  // doesn't replace Aslam's row.
  const tries = await Promise.allSettled(
    [charge, charge, later, chargeFor("2")].map((each) => performEvent(chargeLatePayment, each)),
  );
  expect(tries.map(({ status }) => status)).toEqual(["fulfilled", "fulfilled", "rejected", "fulfilled"]);
  // The statuses above show only that it was rejected; this checks the reason.
  await expect(performEvent(chargeLatePayment, later)).rejects.toThrow("was already added today.");
  // This account has a late season too, so the refusal comes from `deletedAt` alone.
  await expect(performEvent(chargeLatePayment, chargeFor("3"))).rejects.toThrow("Customer not found.");

  // One sale and one charge each, although Aslam's was asked for four times.
  expect(accountOf("1")).toHaveLength(2);
  expect(accountOf("2")).toHaveLength(2);
  expect(accountOf("1")[1]).toMatchObject({
    refNo: "LATE-kharif-2024-20250320",
    type: "adjustment",
    date: TODAY,
    debit: 600,
    description: "Late-payment charge Kharif 2024: 2% x 3 month(s) after 2024-12-15 (Amina)",
  });
  // The 600 has moved from what is due to what was charged, so the same day offers nothing more to
  // charge.
  expect(chargeFor("1").season).toMatchObject({ late: 600, lateDue: 0 });
});

test("a shop server gets the charge as an entry", () => {
  const rows = [taken("1")] as LedgerEntry[];
  const [season] = seasonKhata(rows, rules, TODAY).seasons;
  const request = { customerId: "1", rules, userName: "Amina", today: TODAY, at: "" };
  if (!season) throw new Error("The customer has taken nothing.");
  // `command` is called directly and sends nothing. It reads only the ledger, so the customer may
  // be undefined, and it takes the amount from the season it is given, where `plan` works it out
  // again.
  const command = chargeLatePayment.inShop?.command({ ...request, season }, { customer: undefined, ledger: rows });
  const entry = { kind: "entry", localId: 1, type: "adjustment", side: "debit", amount: 600, date: TODAY };
  expect(command?.request).toMatchObject({ op: "submit", action: { ...entry, refNo: "LATE-kharif-2024-20250320" } });
});
