/*
 * Checks an opening balance, then stores a new customer and, for an amount above zero, a ledger
 * row for it in a single write. The checks come first and throw a Refusal, so bad input leaves the
 * store untouched. Id and code are picked inside the serialized write from the list read there,
 * and the ledger row takes both from the new record.
 */
import { localDay, validBusinessDate } from "../../../shared/day/businessDay";
import { isSafeMoney, money } from "../../../shared/money/money";
import type { LedgerEntry } from "../../../shared/records/ledger";
import type { Customer } from "../../../shared/records/party";
import { Refusal } from "../../../shared/refusal";
import { nextCustomerCode, nextCustomerId } from "../../core/providers/customerCodes";
import { ledgerRow } from "../../core/providers/customerCredit";
import { withSerializedDataWrite } from "../../core/store/withSerializedDataWrite";

/** What people enter of a customer. */
export type CustomerDetails = Pick<Customer, "name" | "phone"> &
  Partial<
    Pick<Customer, "address" | "city" | "status" | "creditLimit" | "cnic" | "village" | "crops" | "acres" | "dealer">
  >;

/** What the customer owes the shop ("due"), or the shop the customer ("advance"), before the first sale here. */
export interface OpeningBalance {
  /**
   * Never negative: the side tells who owes whom. It is rounded to money before it is checked and
   * stored.
   */
  amount: number;
  side: "due" | "advance";
  /** YYYY-MM-DD; empty for today. */
  date: string;
}

/**
 * Passes the checks like an entered balance, but its zero amount leaves the ledger alone.
 */
const NO_OPENING: OpeningBalance = { amount: 0, side: "due", date: "" };

/** Stores a new customer, with the opening balance in the same write, and answers the stored record. */
export async function createCustomerWithOpening(
  details: CustomerDetails,
  opening: OpeningBalance = NO_OPENING,
): Promise<Customer & { customerCode: string }> {
  // Rounding comes first, so the amount checked is the amount stored: 120.505 becomes 120.51. The
  // negated comparison also catches NaN, which a plain "amount < 0" would let through.
  const amount = money(opening.amount);
  if (!(amount >= 0) || !isSafeMoney(amount)) {
    throw new Refusal("Enter a valid opening balance of zero or more.");
  }
  // The type rules out other values only at compile time; a form may still hand over an empty
  // choice.
  if (opening.side !== "due" && opening.side !== "advance") throw new Refusal("Select the opening balance type.");
  // One instant serves both the default date and the time of the ledger row, so the two can't fall
  // on different sides of midnight.
  const now = new Date();
  const date = opening.date || localDay(now);
  if (!validBusinessDate(date)) throw new Refusal("Enter a valid opening balance date.");

  const { customer } = await withSerializedDataWrite({ customers: "pos_customers" }, ({ customers = [] }) => {
    // The order of the spread matters: details replace the defaults above them, but can't replace
    // the id, code and totals below. The balance stays 0 here, as the opening amount goes into the
    // ledger row.
    const added = {
      address: "",
      city: "",
      status: "Active",
      creditLimit: 0,
      ...details,
      id: nextCustomerId(customers),
      customerCode: nextCustomerCode(customers),
      totalPurchases: 0,
      balance: 0,
    };
    const opened = { ...opening, amount, date };
    return {
      changes: {
        pos_customers: { upsert: [added] },
        ...(amount > 0 && { pos_ledger_txns: { upsert: [openingRow(added, opened, now)] } }),
      },
      customer: added,
    };
  });
  return customer;
}

/**
 * A due amount becomes a debit, an advance a credit. For customer 8 owing 120.51 the row is
 * OPEN-CUST-8 with a debit of 120.51; since the id derives from the customer's, there is one such
 * row for each customer.
 */
function openingRow({ id, customerCode }: Customer, { amount, side, date }: OpeningBalance, now: Date): LedgerEntry {
  const reference = `OPEN-CUST-${id}`;
  return ledgerRow(
    { partyId: String(id), reference, date, time: now.toISOString() },
    {
      id: reference,
      type: "opening",
      refNo: customerCode ?? "",
      description: `Opening balance: customer ${side === "due" ? "owes us" : "advance"}`,
      [side === "due" ? "debit" : "credit"]: amount,
    },
  );
}
