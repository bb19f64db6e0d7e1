import { validBusinessDate } from "../day/businessDay";
import { money } from "../money/money";
import type { KissanSettlement } from "../records/kissanSettlement";
import { Refusal } from "../refusal";
import type { CashEntryFields } from "./cashEntry";
import { shopEvent } from "./event";

export const REFERENCE_LENGTH = 60;

interface KissanReceipt {
  /** Made for each receipt, so that it is stored once however often it is sent. Its line in the cash book has it too. */
  id: string;
  /** The bills that the bank has paid, with what it owed for each. */
  bills: readonly { invoice: string; amount: number }[];
  receivedOn: string;
  /** The bank's, as typed. */
  reference: string;
  userName: string;
  /** Puts the money into this PC's cash book too. */
  isBooked: boolean;
}

/**
 * Marks Kissan Card bills as paid by the bank, and answers how many there were, what they came to and the cash entry that
 * belongs to them. A bill that was marked elsewhere in the meantime is neither marked nor booked again.
 */
export const receiveKissanMoney = shopEvent({
  asks: (_receipt: KissanReceipt) => ({ stored: "pos_kissan_settlements" }),

  plan({ id, bills, receivedOn, reference: typed, userName, isBooked }, { stored = [] }, now) {
    const reference = typed.trim().slice(0, REFERENCE_LENGTH);
    const known = stored.filter(({ receipt }) => receipt === id);
    if (known.length > 0) return { answer: received(known, receivedOn, reference) };
    if (bills.length === 0) throw new Refusal("Tick the bills the bank has paid.");
    if (!validBusinessDate(receivedOn)) throw new Refusal("Enter the date the money was received.");

    const at = now.toISOString();
    const settled = new Set(stored.map(({ invoiceId }) => invoiceId));
    const added = bills
      .filter(({ invoice }) => !settled.has(invoice))
      .map(
        ({ invoice, amount }): KissanSettlement => ({
          id: `ks-${invoice}`,
          invoiceId: invoice,
          amount,
          receivedOn,
          ...(reference && { reference }),
          receipt: id,
          user: userName || "Unknown",
          at,
        }),
      );
    if (added.length === 0) throw new Refusal("These bills were marked received already.");
    const answer = received(added, receivedOn, reference);
    const booked = { ...answer.entry, id, createdAt: at, updatedAt: at };
    return {
      changes: isBooked ? { pos_cash_txns: { upsert: [booked] } } : {},
      sets: { pos_kissan_settlements: [...stored, ...added] },
      answer,
    };
  },
});

function received(paid: readonly KissanSettlement[], date: string, reference: string) {
  const ids = paid.map(({ invoiceId }) => invoiceId).join(", ");
  const entry: CashEntryFields = {
    date,
    head: "Kissan Card",
    direction: "in",
    method: "bank",
    amount: money(paid.reduce((sum, { amount }) => sum + amount, 0)),
    refNo: reference || "Kissan Card",
    party: "Bank (Kissan Card)",
    description: `Kissan Card bills received: ${ids}`.slice(0, 500),
  };
  return { count: paid.length, entry };
}
