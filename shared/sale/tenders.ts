import { money } from "../money/money";
import type { PaymentSplit } from "../records/sale";

/** What a bill can be paid with at the counter. What is left goes on the customer's account. */
export type Tender = keyof PaymentSplit;

interface TenderRules {
  /** As people read it, and as `paymentMethod` names it on a bill that was paid so alone. */
  name: string;
  /** All of a refund leaves the drawer; else the cashier says how much of it does. */
  isRefundedInCash: boolean;
}

/** Every way to pay, in the order in which they are listed: day close, refunds, mail, reports and filters go by it. */
export const TENDERS: Readonly<Record<Tender, TenderRules>> = {
  cash: { name: "Cash", isRefundedInCash: true },
  card: { name: "Card", isRefundedInCash: false },
  bank: { name: "Bank", isRefundedInCash: false },
  easypaisa: { name: "EasyPaisa", isRefundedInCash: false },
  // What a Kissan Card has paid stays with the bank.
  kissan: { name: "Kissan Card", isRefundedInCash: true },
};

export const EVERY_TENDER = Object.keys(TENDERS) as readonly Tender[];

const BY_NAME = new Map(EVERY_TENDER.map((tender) => [TENDERS[tender].name.toLowerCase(), tender]));

/** The one way in which a bill was paid, by its `paymentMethod`. */
export const tenderOf = (paymentMethod: string | undefined): Tender | undefined =>
  BY_NAME.get((paymentMethod ?? "").toLowerCase());

export const NOTHING_PAID: PaymentSplit = { cash: 0, card: 0, bank: 0, easypaisa: 0 };

/** An amount that was paid in one way: in cash, where a bill's `paymentMethod` names none. */
export const paidAlone = (paymentMethod: string, amount: number): PaymentSplit => ({
  ...NOTHING_PAID,
  [tenderOf(paymentMethod) ?? "cash"]: amount,
});

/** What was paid at the counter and doesn't lie in the drawer. */
export const paidBesideCash = (payments: Partial<PaymentSplit> = {}): number =>
  money(EVERY_TENDER.reduce((sum, tender) => sum + (tender === "cash" ? 0 : (payments[tender] ?? 0)), 0));
