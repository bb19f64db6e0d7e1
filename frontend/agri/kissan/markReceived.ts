import { validBusinessDate } from "../../../shared/day/businessDay";
import { money } from "../../../shared/money/money";
import type { KissanSettlement } from "../../../shared/records/kissanSettlement";
import { Refusal } from "../../../shared/refusal";
import { type CashEntryFields, newCashEntryId } from "../../core/providers/cashBook";
import { withSerializedDataWrite } from "../../core/store/withSerializedDataWrite";
import type { DueLine } from "./kissanStatus";

export const REFERENCE_LENGTH = 60;

interface Receipt {
  /** The bills that the bank has paid. */
  lines: readonly DueLine[];
  receivedOn: string;
  /** The bank's, as typed. */
  reference: string;
  userName: string;
  /** Puts the money into this PC's cash book too: both are stored, or neither. */
  isBooked: boolean;
}

/**
 * Marks bills as paid by the bank and answers how many there were, what they came to and the cash entry that belongs to
 * them. A bill that was marked elsewhere in the meantime is neither marked nor booked again.
 */
export async function markReceived({ lines, receivedOn, reference: typed, userName, isBooked }: Receipt) {
  if (lines.length === 0) throw new Refusal("Tick the bills the bank has paid.");
  if (!validBusinessDate(receivedOn)) throw new Refusal("Enter the date the money was received.");
  const reference = typed.trim().slice(0, REFERENCE_LENGTH);

  const { added, entry } = await withSerializedDataWrite({ stored: "pos_kissan_settlements" }, ({ stored = [] }) => {
    const at = new Date().toISOString();
    const settled = new Set(stored.map(({ invoiceId }) => invoiceId));
    const added = lines
      .filter(({ sale }) => !settled.has(sale.id))
      .map(
        ({ sale: { id }, amount }): KissanSettlement => ({
          id: `ks-${id}`,
          invoiceId: id,
          amount,
          receivedOn,
          ...(reference && { reference }),
          user: userName || "Unknown",
          at,
        }),
      );
    if (added.length === 0) throw new Refusal("These bills were marked received already.");
    const entry = bankReceipt(added, receivedOn, reference);
    const booked = { ...entry, id: newCashEntryId(), createdAt: at, updatedAt: at };
    return {
      changes: isBooked ? { pos_cash_txns: { upsert: [booked] } } : {},
      sets: { pos_kissan_settlements: [...stored, ...added] },
      added,
      entry,
    };
  });
  return { count: added.length, amount: entry.amount, entry };
}

function bankReceipt(paid: readonly KissanSettlement[], date: string, reference: string): CashEntryFields {
  const ids = paid.map(({ invoiceId }) => invoiceId).join(", ");
  return {
    date,
    head: "Kissan Card",
    direction: "in",
    method: "bank",
    amount: money(paid.reduce((sum, { amount }) => sum + amount, 0)),
    refNo: reference || "Kissan Card",
    party: "Bank (Kissan Card)",
    description: `Kissan Card bills received: ${ids}`.slice(0, 500),
  };
}
