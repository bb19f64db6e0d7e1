import { rupees } from "../money/rupees";
import type { LedgerEntry } from "../records/ledger";
import { Refusal } from "../refusal";
import { cents } from "./customerAccount";
import { newPaymentId, receivePayment } from "./customerPayment";
import { shopEvent } from "./event";

/** To cashiers: who keeps what a customer has paid could enter it by hand, and no drawer would miss it. */
export const NO_CREDIT_BY_HAND = "Only a manager or the administrator can lower a debt without money.";

/** What is entered by hand on an account. */
export interface AccountEntry extends Pick<LedgerEntry, "date" | "refNo" | "description"> {
  /** Made with the form that it is entered on: the same entry sent again is booked once. */
  id: string;
  /** An instalment's markup comes with its sale. */
  type: Exclude<LedgerEntry["type"], "markup">;
  side: "debit" | "credit";
  amount: number;
}

interface CustomerEntryRequest extends AccountEntry {
  customerId: string;
  /** Who enters it, by name. */
  userName: string;
  /** A receipt of this entry moves no cash. */
  isLedgerOnly?: boolean;
}

/** A receipt is money that came in: a payment like any other. */
const isPayment = ({ type, isLedgerOnly = false }: CustomerEntryRequest) => type === "receipt" && !isLedgerOnly;
const paymentOf = (entry: CustomerEntryRequest) => ({ ...entry, id: newPaymentId(entry.id) });

/** Adds a row to a customer's account by hand. */
export const recordCustomerEntry = shopEvent({
  asks: (entry: CustomerEntryRequest) => receivePayment.asks(isPayment(entry) ? paymentOf(entry) : entry),

  plan(entry, stored, now) {
    const { id, customerId, userName: _name, isLedgerOnly: _only, type, side, amount, refNo, ...texts } = entry;
    if (isPayment(entry)) {
      if (side === "debit") throw new Refusal("A customer receipt reduces the balance; use Credit (Receipt).");
      return receivePayment.plan(paymentOf(entry), stored, now);
    }
    const { booked } = stored;
    if (booked && cents(booked[side]) === cents(amount)) return { answer: undefined };
    if (booked) throw new Refusal(`This entry was already saved as ${rupees(booked.debit + booked.credit)}.`);
    const stamp = now.toISOString();
    const row: LedgerEntry = {
      ...texts,
      id,
      documentId: refNo || id,
      refNo,
      party: "customer",
      partyId: customerId,
      type,
      debit: side === "debit" ? amount : 0,
      credit: side === "credit" ? amount : 0,
      createdAt: stamp,
      updatedAt: stamp,
    };
    return { changes: { pos_ledger_txns: { upsert: [row] } }, answer: undefined };
  },

  inShop: {
    command({ customerId, type, side, amount, date, refNo, description }) {
      const action = { kind: "entry" as const, localId: Number(customerId), type, side, amount, date };
      return { to: "customer", request: { op: "submit", action: { ...action, refNo, description } } };
    },
    answer: () => undefined,
  },
});
