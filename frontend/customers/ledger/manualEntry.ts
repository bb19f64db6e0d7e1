/*
 * Turns what a person types for a customer's account into an entry that can be stored. The form's
 * fields start from newEntry and hold the amount as text; entryProblems judges them before
 * anything is built. Then the entry goes one of two ways: entryRow makes the row kept on this PC,
 * entryCommand the action for a shop server. Neither of these checks anything, so the problems
 * must be dealt with first.
 */
import { validBusinessDate } from "../../../shared/day/businessDay";
import { money } from "../../../shared/money/money";
import type { LedgerEntry } from "../../../shared/records/ledger";
import type { NewLedgerEntry } from "../../core/providers/ledger";
import type { ShopAction } from "../../core/shopServer/shopLink";
import type { Problems } from "../../frame/kit";

export type EntryType = Exclude<LedgerEntry["type"], "markup">;
type Side = "debit" | "credit";

/** What a person may enter; an instalment's markup comes with its sale. */
export const TXN_TYPES: readonly EntryType[] = [
  "opening",
  "purchase",
  "sale",
  "payment",
  "receipt",
  "return",
  "adjustment",
];

/** The side that is mostly meant. */
export const sideOf = (type: EntryType): Side => (type === "receipt" ? "credit" : "debit");

export interface EntryFields {
  date: string;
  type: EntryType;
  refNo: string;
  description: string;
  amount: string;
  side: Side;
}

/**
 * Type and side have to agree from the start: a receipt is a credit, as sideOf has it.
 */
export const newEntry = (today: string): EntryFields => ({
  date: today,
  type: "receipt",
  refNo: "",
  description: "",
  amount: "",
  side: "credit",
});

export function entryProblems({ date, description, amount }: EntryFields): Problems<EntryFields> {
  // The comparison is turned round with "!" so that NaN, which is greater than nothing, counts as
  // a problem too. The upper limit is for the amount in hundredths, which must still be an exact
  // integer.
  const rupees = money(Number(amount));
  return {
    date: !validBusinessDate(date) && "Enter a valid date",
    description: !description.trim() && "Description is required",
    amount: !(rupees > 0 && Number.isSafeInteger(Math.round(rupees * 100))) && "Enter a valid positive amount",
  };
}

/** The row for the customer's account on this PC. */
export function entryRow(customerId: string, fields: EntryFields): NewLedgerEntry {
  const { date, type, refNo, description, side } = fields;
  // Worked out just as in entryProblems, so the amount stored is the one that was judged.
  const amount = money(Number(fields.amount));
  return {
    party: "customer",
    partyId: customerId,
    date,
    type,
    refNo: refNo.trim(),
    description: description.trim(),
    debit: side === "debit" ? amount : 0,
    credit: side === "credit" ? amount : 0,
  };
}

interface SharedEntry extends Pick<EntryFields, "date" | "type" | "refNo" | "description" | "side"> {
  amount: number;
}

/** The same for the shop server, which keeps the account of a shop with several counters. */
export function entryCommand(customerId: string, entry: SharedEntry): ShopAction {
  // The server takes the customer's id as a number: "5" becomes 5, and text that is no number
  // would become NaN.
  const { date, type, side, amount } = entry;
  const texts = { refNo: entry.refNo.trim(), description: entry.description.trim() };
  return { kind: "entry", localId: Number(customerId), type, side, amount, date, ...texts };
}
