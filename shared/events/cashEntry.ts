import { BUSINESS_DAY, businessDays } from "../day/businessDays";
import { enteredDate } from "../day/cashDate";
import { type CashEntry, CUSTOMER_RECEIPT, SUPPLIER_PAYMENT } from "../records/cash";
import { Refusal } from "../refusal";
import { stableEditJson } from "../stableJson";
import { shopEvent } from "./event";
import { officeChange } from "./officeChange";

/** What is entered of a line of the cash book. */
export type CashEntryFields = Omit<CashEntry, "id" | "createdAt" | "updatedAt" | "documentId">;

interface CashEntryRequest {
  /** A new one gets its id with the form that it is entered on, so that it is stored once however often it is sent. */
  id: string;
  /** None when the entry is removed. */
  entry: CashEntryFields | null;
  /** The entry as the screen has shown it; a new one without it. */
  shown?: CashEntry;
}

const GONE = "This cash entry is no longer available. Refresh the list and try again.";

/**
 * Adds, changes or removes a line of the cash book. Lines that belong to a document change only through it. Answers the date
 * under which an entry was stored.
 */
export const recordCashEntry = shopEvent({
  asks: ({ id }: CashEntryRequest) => ({ known: ["pos_cash_txns", id], ...BUSINESS_DAY }),

  plan({ id, entry: entered, shown }, { known, ...day }, now) {
    checkSource(entered, known);
    const entry = entered && { ...entered, date: dateOf(entered, known, businessDays(day, now.getTime()).open, now) };
    if (!entry)
      return known ? { changes: { pos_cash_txns: { remove: [id] } }, answer: undefined } : { answer: undefined };
    if (shown && !known) throw new Refusal(GONE);
    if (known && stableEditJson(known) === stableEditJson({ ...known, ...entry })) return { answer: entry.date };
    const stamp = now.toISOString();
    const saved: CashEntry = { createdAt: stamp, ...known, ...entry, id, updatedAt: stamp };
    return { changes: { pos_cash_txns: { upsert: [saved] } }, answer: saved.date };
  },

  inShop: {
    command({ entry, shown }, { known }) {
      checkSource(entry, known, true);
      if (shown && !known) throw new Refusal(GONE);
      return officeChange("cash", known, { ...known, ...entry }, entry === null);
    },
    answer: ({ date }) => date,
  },
});

function dateOf(entry: CashEntryFields, known: CashEntry | undefined, open: string, now: Date): string {
  const moved = ({ date, method: by }: CashEntryFields) => ({ date, by });
  return enteredDate(moved(entry), known && moved(known), open, now.getTime());
}

/** Where the document of a linked line is corrected, by the head that the line was written under. */
const SOURCES: Partial<Record<string, string>> = {
  [CUSTOMER_RECEIPT]: "A customer's payment is corrected or cancelled in Customers, under Collection.",
  [SUPPLIER_PAYMENT]:
    "A purchase is corrected in Purchases, any other payment to a supplier by a further entry in the Supplier Ledger.",
};

function checkSource(entry: CashEntryFields | null, known: CashEntry | undefined, isShared = false): void {
  const refuse = (reason: string) => {
    throw new Refusal([reason, SOURCES[known?.documentId ? known.head : SUPPLIER_PAYMENT]].filter(Boolean).join(" "));
  };
  if (!entry && known?.documentId) refuse("Linked payments cannot be deleted separately.");
  if (!known && entry?.head === SUPPLIER_PAYMENT) {
    // The shop server's Supplier Ledger puts what comes back into the drawer, too: here it would be there twice.
    throw new Refusal(
      entry.direction === "in" && !isShared
        ? "Enter money that a supplier gives back under another head, such as Miscellaneous."
        : "Pay suppliers from their Supplier Ledger so both records are saved together.",
    );
  }
  if (known?.documentId || entry?.head === SUPPLIER_PAYMENT) {
    refuse("Use the source document to correct linked payments.");
  }
}
