// @vitest-environment jsdom
import { beforeEach, expect, test, vi } from "vitest";
import type { LedgerEntry } from "../../../shared/records/ledger";
import type { Customer } from "../../../shared/records/party";
import { seasonKhata } from "../../agri";
import { AGRI_DEFAULTS } from "../../core/settings";
import { openRealShop, type RealShop } from "../../core/testing/realShop";
import { postLateCharge, sendLateCharge } from "./lateCharge";
import { customerReminderMessage, customerReminderProblem, recordCustomerReminderSent } from "./reminder";

/**
 * With 2% a month, 10,000 that is three months late costs 10,000 x 2% x 3 = 600, the amount
 * expected throughout.
 */
const rules = { ...AGRI_DEFAULTS, lateChargePercent: 2 };
/**
 * The same purchase for each customer, so that their seasons and charges are equal and just the
 * customer tells them apart.
 */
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
let shop: RealShop;

beforeEach(async () => {
  // This is 05:00 UTC, which the reminder's time stamp further down repeats.
  vi.useFakeTimers({ now: Date.parse("2025-03-20T10:00:00+05:00"), toFake: ["Date"] });
  shop = await openRealShop({
    pos_customers: [
      { id: 1, name: "Aslam", phone: "0300-1234567" },
      { id: 2, name: "Bashir", phone: "" },
      { id: 3, name: "Gone", phone: "", deletedAt: "2025-01-01" },
    ],
    pos_ledger_txns: [taken("1"), taken("2"), taken("3")],
  });
  return () => void vi.useRealTimers();
});

/**
 * Reads the store at the time of the call, so it shows rows that were posted in between.
 */
const accountOf = (customerId: string) =>
  (shop.value("pos_ledger_txns") as LedgerEntry[]).filter(({ partyId }) => partyId === customerId);
/**
 * Works out the season from the rows as they are now. It doesn't look at the customer, so even the
 * deleted one gets a charge to try with.
 */
const chargeFor = (customerId: string) => {
  const [season] = seasonKhata(accountOf(customerId), rules, "2025-03-20").seasons;
  if (!season) throw new Error("The customer has taken nothing.");
  return { customerId, season, rules, userName: "Amina" };
};

test("a late charge is posted once a day for each farmer, as the account stands then", async () => {
  const charge = chargeFor("1");
  expect(charge.season.lateDue).toBe(600);
  // All three start before any has finished. The writes run one after another, so the second finds
  // the row of the first and is refused, while the other farmer's charge for the same season goes
  // through.
  const tries = await Promise.allSettled([
    postLateCharge(charge),
    postLateCharge(charge),
    postLateCharge(chargeFor("2")),
  ]);
  expect(tries.map(({ status }) => status)).toEqual(["fulfilled", "rejected", "fulfilled"]);
  // A later try with the same, by now outdated, season is refused too: the rows are read anew
  // inside the write.
  await expect(postLateCharge(charge)).rejects.toThrow("was already added today.");
  await expect(postLateCharge(chargeFor("3"))).rejects.toThrow("Customer not found.");

  // The sale and one charge; the refused tries have left no row.
  expect(accountOf("1")).toHaveLength(2);
  expect(accountOf("2")).toHaveLength(2);
  expect(accountOf("1")[1]).toMatchObject({
    refNo: "LATE-kharif-2024-20250320",
    type: "adjustment",
    date: "2025-03-20",
    debit: 600,
    description: "Late-payment charge Kharif 2024: 2% x 3 month(s) after 2024-12-15 (Amina)",
  });
  // The charge stays known as 600 late, but nothing of it is left to post.
  expect(chargeFor("1").season).toMatchObject({ late: 600, lateDue: 0 });
});

test("a shop server gets the charge as an entry", async () => {
  const submit = vi.fn(async () => undefined);
  // The rows are handed in here, and the amount comes back once submit has resolved.
  expect(await sendLateCharge(chargeFor("1"), accountOf("1"), submit)).toBe(600);
  const entry = { kind: "entry", localId: 1, type: "adjustment", side: "debit", amount: 600, date: "2025-03-20" };
  // The reference carries season and day, by which a second charge is recognised.
  expect(submit).toHaveBeenCalledWith(expect.objectContaining({ ...entry, refNo: "LATE-kharif-2024-20250320" }));
});

test("a confirmed reminder is noted on the customer as stored then", async () => {
  // The number changes after the reminder went to the old one. The customer must keep the new
  // number, while the note keeps the one that was written to.
  shop.changeOutside({ pos_customers: [{ id: 1, name: "Aslam", phone: "0321-7654321" }] });
  await recordCustomerReminderSent("1", 12_500.5, "0300-1234567");
  const [customer] = shop.value("pos_customers") as Customer[];
  expect(customer).toMatchObject({
    phone: "0321-7654321",
    lastReminderSent: {
      at: "2025-03-20T05:00:00.000Z",
      balance: 12_500.5,
      phone: "0300-1234567",
      confirmation: "user",
    },
  });
  await expect(recordCustomerReminderSent("3", 1, "")).rejects.toThrow("Customer no longer available.");
});

test("who can be reminded, and of what", () => {
  // The balance is looked at before the phone, so a missing number isn't complained about when
  // nothing is owed.
  expect(customerReminderProblem(0, "")).toBe("No outstanding balance to remind about.");
  // A landline number is refused, as WhatsApp needs a mobile one.
  expect(customerReminderProblem(5, "042-35761234")).toBe(
    "Add a valid Pakistani mobile number to this customer first.",
  );
  expect(customerReminderProblem(5, "0300-1234567")).toBeNull();
  expect(customerReminderMessage("Corner Store", "Ali", 12_500.5)).toContain("balance is Rs. 12,500.5.\n");
});
