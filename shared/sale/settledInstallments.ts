import { cents } from "../events/customerAccount";
import type { LedgerEntry } from "../records/ledger";

/** An instalment in paisa. */
export interface OpenInstallment {
  orderId: string;
  due: string;
  amount: number;
  /** What is still to be paid of it. */
  left: number;
}

export type AccountEntry = Pick<LedgerEntry, "party" | "partyId" | "type" | "debit" | "credit"> &
  Partial<Pick<LedgerEntry, "id" | "date" | "createdAt" | "documentId">>;

/**
 * Goes through a customer's account from its first day, and takes off the instalments what was paid of them. They stand in
 * the order in which they are due, and belong to bills that are still paid off by them.
 */
export function settleInstallments(installments: readonly OpenInstallment[], account: readonly AccountEntry[]): void {
  const kindOf = entryKinds(installments, account);
  /** The instalments of the bills so far, and what is owed besides. */
  let open: OpenInstallment[] = [];
  let others = 0;
  /** What was paid beyond all that was owed: it waits for whatever comes next. */
  let ahead = 0;
  /** Those that somebody came to pay. The others were paid with what was left of it. */
  const asked = new Set<OpenInstallment>();

  for (const entry of account.toSorted(inOrder)) {
    const kind = kindOf(entry);
    if (kind === "plan") {
      if (open.some(({ orderId }) => orderId === entry.documentId)) continue;
      const own = installments.filter(({ orderId }) => orderId === entry.documentId);
      ahead = payOff(own, ahead);
      open = installments.filter((each) => own.includes(each) || open.includes(each));
      continue;
    }
    const change = cents(entry.debit) - cents(entry.credit);
    let debt = Math.max(0, change);
    const used = Math.min(ahead, debt);
    ahead -= used;
    debt -= used;
    // So a payment is put right that was entered with a zero too many: nobody has paid the instalments to come.
    if (kind === "correction") debt = openAgain(open.filter((each) => !asked.has(each)).reverse(), debt);
    others += debt;

    let credit = Math.max(0, -change);
    if (kind === "payment") {
      const due = dueBy(open, entry.date ?? "");
      credit = payOff(due, credit);
      for (const each of due) asked.add(each);
    }
    // Goods that come back, too, pay first for what is owed without a day: an instalment stays due as it was agreed.
    const lowered = Math.min(others, credit);
    others -= lowered;
    ahead += payOff(open, credit - lowered);
  }

  // The account can say less than its bills, as where a markup came off it: the earliest instalments count as paid.
  const balance = account.reduce((sum, { debit, credit }) => sum + cents(debit) - cents(credit), 0);
  const unpaid = installments.reduce((sum, { left }) => sum + left, 0);
  payOff(installments, unpaid - Math.max(0, balance));
}

/** Tells what the entries of an account are for those who pay in instalments. */
function entryKinds(installments: readonly OpenInstallment[], account: readonly AccountEntry[]) {
  const plans = new Set(installments.map(({ orderId }) => orderId));
  const sales = new Set(account.flatMap(({ type, documentId }) => (type === "sale" && documentId ? [documentId] : [])));
  return ({ id = "", type, documentId = "" }: AccountEntry) => {
    // Whoever enters something by hand can name the number of a bill, too.
    const isByHand = !id.startsWith(`${documentId}:`);
    // All that a bill on instalments has put on the account adds up to them.
    if (plans.has(documentId) && !isByHand) return "plan";
    // What was paid with another bill is for that one.
    if (sales.has(documentId) && !plans.has(documentId)) return "other";
    if (type === "receipt") return "payment";
    return isByHand && (type === "adjustment" || type === "payment") ? "correction" : "other";
  };
}

/** What a payment of this day is for: all that is due by then, or else the next instalment to come. */
function dueBy(open: readonly OpenInstallment[], day: string): OpenInstallment[] {
  const unpaid = open.filter(({ left }) => left > 0);
  const due = unpaid.filter((each) => each.due <= day);
  return due.length > 0 ? due : unpaid.slice(0, 1);
}

/** Takes back what was paid of one after the other, and answers what is left of the amount. */
function openAgain(installments: readonly OpenInstallment[], amount: number): number {
  let rest = amount;
  for (const installment of installments) {
    const unpaid = Math.min(installment.amount - installment.left, rest);
    installment.left += unpaid;
    rest -= unpaid;
  }
  return rest;
}

/** Pays off one after the other, and answers what is left of the amount. */
function payOff(installments: readonly OpenInstallment[], amount: number): number {
  let rest = amount;
  for (const installment of installments) {
    const paid = Math.min(installment.left, Math.max(0, rest));
    installment.left -= paid;
    rest -= paid;
  }
  return rest;
}

/** By date, and within a day as it was written: what was paid with a bill follows it. */
const inOrder = (a: AccountEntry, b: AccountEntry): number =>
  compare(a.date, b.date) || compare(a.createdAt, b.createdAt) || cents(b.debit) - cents(a.debit);

const compare = (a = "", b = ""): number => (a < b ? -1 : Number(a > b));
