import type { ShopCommand } from "../bridge/shopCommands";
import { localDay, validBusinessDate } from "../day/businessDay";
import { isSafeMoney, money } from "../money/money";
import type { Bookkeeping } from "../records/common";
import type { LedgerEntry } from "../records/ledger";
import type { Customer } from "../records/party";
import { Refusal } from "../refusal";
import type { ShopAction } from "../shopServer/commandSchema";
import { stableEditJson } from "../stableJson";
import { ledgerRow } from "./customerAccount";
import { assignCustomerCodes, nextCustomerCode, nextCustomerId } from "./customerCodes";
import { shopEvent } from "./event";

/** What people enter of a customer: all that the shop doesn't note itself. */
export type CustomerDetails = Omit<
  Customer,
  Bookkeeping | "customerCode" | "customerRevision" | "totalPurchases" | "balance" | "lastReminderSent" | "email"
>;

/** What the customer owes the shop ("due"), or the shop the customer ("advance"), before the first sale here. */
export interface OpeningBalance {
  amount: number;
  side: "due" | "advance";
  /** YYYY-MM-DD; empty for today. */
  date: string;
}

interface CustomerRequest {
  /** Whom it changes; without it, it adds somebody. */
  customer?: Customer;
  /** Of the form that it is entered on: a new customer who is sent again is the same one. */
  formId: string;
  details: CustomerDetails;
  /** Of a new customer. Later the balance changes only through the ledger. */
  opening?: OpeningBalance;
}

const GONE = "Customer not found.";
const NO_OPENING: OpeningBalance = { amount: 0, side: "due", date: "" };
const NEW_CUSTOMER = { address: "", city: "", status: "Active", creditLimit: 0, totalPurchases: 0, balance: 0 };

const inShop = (action: ShopAction): ShopCommand => ({ to: "customer", request: { op: "submit", action } });

/**
 * Adds a customer with the opening balance, or changes one. Who was deleted is in the lists again with it, and owes what
 * stands on the account. Answers the customer's id.
 */
export const saveCustomer = shopEvent({
  asks: ({ formId }: CustomerRequest) => ({
    customers: "pos_customers",
    ledger: { of: "pos_ledger_txns", enteredOn: formId },
  }),

  plan({ customer, formId, details, opening = NO_OPENING }, { customers = [], ledger = [] }, now) {
    const known = customers.find((each) => (customer ? each.id === customer.id : each.formId === formId));
    if (customer && !known) throw new Refusal(GONE);
    const added = { ...NEW_CUSTOMER, id: nextCustomerId(customers), customerCode: nextCustomerCode(customers), formId };
    const saved: Customer = { ...(known ?? added), ...details };
    if (customer) delete saved.deletedAt;
    const row = customer ? null : openingRow(saved, opening, now);
    if (known && !customer) checkOpening(known, row, ledger);
    if (known && stableEditJson(known) === stableEditJson(saved)) return { answer: saved.id };
    return {
      changes: {
        pos_customers: { upsert: [saved] },
        ...(row && !known && { pos_ledger_txns: { upsert: [row] } }),
      },
      answer: saved.id,
    };
  },

  inShop: {
    /** The shop server gives a new customer the id and code. */
    command({ customer, details, opening = NO_OPENING }) {
      const { name, address = "", city = "" } = details;
      return inShop({
        kind: "profile",
        localId: customer?.id ?? null,
        expectedRevision: customer?.customerRevision ?? null,
        profile: { ...details, name: name.trim(), address: address.trim(), city: city.trim() },
        opening: { ...opening, amount: customer ? 0 : opening.amount },
      });
    },
    answer: ({ customerId }, { customer }) => customer?.id ?? Number(customerId),
  },
});

const openingId = ({ id }: Pick<Customer, "id">) => `OPEN-CUST-${id}`;

function openingRow(customer: Customer, { side, ...opening }: OpeningBalance, now: Date): LedgerEntry | null {
  const amount = money(opening.amount);
  if (!(amount >= 0) || !isSafeMoney(amount)) {
    throw new Refusal("Enter a valid opening balance of zero or more.");
  }
  if (side !== "due" && side !== "advance") throw new Refusal("Select the opening balance type.");
  const date = opening.date || localDay(now);
  if (!validBusinessDate(date)) throw new Refusal("Enter a valid opening balance date.");
  if (amount === 0) return null;
  const reference = openingId(customer);
  return ledgerRow(
    { partyId: String(customer.id), reference, date, time: now.toISOString() },
    {
      id: reference,
      type: "opening",
      refNo: customer.customerCode ?? "",
      description: `Opening balance: customer ${side === "due" ? "owes us" : "advance"}`,
      [side === "due" ? "debit" : "credit"]: amount,
    },
  );
}

/** A customer who is stored already keeps the balance: one that was changed since is corrected in the ledger. */
function checkOpening(customer: Customer, asked: LedgerEntry | null, ledger: readonly LedgerEntry[]): void {
  const stored = ledger.find(({ id }) => id === openingId(customer));
  const balance = (row: LedgerEntry | null | undefined) => money((row?.debit ?? 0) - (row?.credit ?? 0));
  if (balance(stored) === balance(asked)) return;
  throw new Refusal(`${customer.name} was already saved. Correct the opening balance in the customer's ledger.`);
}

/** Takes a customer out of the lists. The record stays: its number, its code and its account are never given away. */
export const removeCustomer = shopEvent({
  asks: ({ id }: Customer) => ({ customer: ["pos_customers", id] }),

  plan(_request, { customer }, now) {
    if (!customer) throw new Refusal(GONE);
    if (customer.deletedAt) return { answer: undefined };
    const removed = { ...customer, deletedAt: now.toISOString() };
    return { changes: { pos_customers: { upsert: [removed] } }, answer: undefined };
  },

  inShop: {
    command: ({ id, customerRevision = 0 }) =>
      inShop({ kind: "archive", localId: id, expectedRevision: customerRevision }),
    answer: () => undefined,
  },
});

/** Stores the codes that the list shows: customers from older data have none, or one that another has as well. */
export const storeCustomerCodes = shopEvent({
  asks: (_request: undefined) => ({ customers: "pos_customers" }),

  plan(_request, { customers = [] }) {
    const coded = assignCustomerCodes(customers).filter((customer, index) => customer !== customers[index]);
    return { ...(coded.length > 0 && { changes: { pos_customers: { upsert: coded } } }), answer: undefined };
  },
});

interface SentReminder {
  customerId: string;
  /** When the user said so, as an ISO 8601 text. */
  at: string;
  /** What the reminder named. */
  balance: number;
  phone: string;
}

/** Notes on the customer that the user has sent a payment reminder. */
export const noteReminderSent = shopEvent({
  asks: ({ customerId }: SentReminder) => ({ customer: ["pos_customers", customerId] }),

  plan({ customerId: _id, ...reminder }, { customer }) {
    if (!customer || customer.deletedAt) throw new Refusal("Customer no longer available.");
    if (customer.lastReminderSent?.at === reminder.at) return { answer: undefined };
    const lastReminderSent = { ...reminder, confirmation: "user" as const };
    return { changes: { pos_customers: { upsert: [{ ...customer, lastReminderSent }] } }, answer: undefined };
  },
});
