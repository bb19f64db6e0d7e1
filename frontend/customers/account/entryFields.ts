import { validBusinessDate } from "../../../shared/day/businessDay";
import type { AccountEntry } from "../../../shared/events/ledgerEntry";
import { isSafeMoney, money } from "../../../shared/money/money";
import type { LedgerParty } from "../../../shared/records/ledger";
import type { Problems } from "../../kit";
import { paymentDayProblem } from "../payments/paymentDay";

export type EntryType = AccountEntry["type"];
type Side = AccountEntry["side"];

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

/** What stands in the form of an entry that is made by hand. */
export interface EntryFields {
  date: string;
  type: EntryType;
  refNo: string;
  description: string;
  amount: string;
  /** Empty until somebody chooses. */
  side: Side | "";
}

/** A new entry: most often money, which customers bring and suppliers get. */
export const newEntry = (party: LedgerParty, today: string): EntryFields => ({
  date: today,
  refNo: "",
  description: "",
  amount: "",
  ...(party === "customer" ? { type: "receipt", side: "credit" } : { type: "payment", side: "debit" }),
});

/** What choosing a type changes in the form: its side is mostly known. */
export function withType(party: LedgerParty, type: EntryType): Partial<EntryFields> {
  if (type === "receipt") return { type, side: "credit" };
  // Whoever lets a customer off a part would raise the debt by it.
  if (party === "customer") return { type, side: type === "opening" || type === "sale" ? "debit" : "" };
  if (type === "payment") return { type, side: "debit" };
  return type === "opening" || type === "purchase" ? { type, side: "credit" } : { type };
}

const entryAmount = ({ amount }: Pick<EntryFields, "amount">): number => money(Number(amount));

export function entryProblems(
  party: LedgerParty,
  fields: EntryFields,
  present: readonly string[],
): Problems<EntryFields> {
  const amount = entryAmount(fields);
  const { date, type, side } = fields;
  return {
    date: validBusinessDate(date)
      ? party === "customer" && type === "receipt" && paymentDayProblem(date, present)
      : "Enter a valid date",
    side: !side && "Choose what it does: a credit lowers what the customer owes, a debit raises it",
    description: !fields.description.trim() && "Description is required",
    amount: !(amount > 0 && isSafeMoney(amount)) && "Enter a valid positive amount",
  };
}

/** What is stored of the fields. */
export function entryOf(fields: EntryFields): Omit<AccountEntry, "id"> {
  const { date, type, refNo, description, side } = fields;
  return {
    date,
    type,
    side: side as Side,
    amount: entryAmount(fields),
    refNo: refNo.trim(),
    description: description.trim(),
  };
}
