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
  ...withType(party, party === "customer" ? "receipt" : "payment"),
});

/** The sides that are known by their type. The others have to be chosen: whoever lets a customer off a part would raise the debt. */
const SIDES: Readonly<Record<LedgerParty, Partial<Record<EntryType, Side>>>> = {
  customer: { opening: "debit", sale: "debit", receipt: "credit" },
  supplier: { opening: "credit", purchase: "credit", payment: "debit", receipt: "credit", return: "debit" },
};

/** What choosing a type changes in the form. By keyboard, others are passed on the way: nothing of theirs may stay. */
export const withType = (party: LedgerParty, type: EntryType): Pick<EntryFields, "type" | "side"> => ({
  type,
  side: SIDES[party][type] ?? "",
});

const OPEN_SIDE: Readonly<Record<LedgerParty, string>> = {
  customer: "Choose what it does: a credit lowers what the customer owes, a debit raises it",
  supplier: "Choose what it does: a debit lowers what the shop owes, a credit raises it",
};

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
    side: !side && OPEN_SIDE[party],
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
