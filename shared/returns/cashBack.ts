import { wholePaisa } from "../money/money";
import { Refusal } from "../refusal";
import { TENDERS, tenderOf } from "../sale/tenders";

/** Whether all of a refund leaves the drawer, by how its bill was paid. */
export function isRefundedInCash(paymentMethod: string | undefined): boolean {
  const tender = tenderOf(paymentMethod);
  return tender !== undefined && TENDERS[tender].isRefundedInCash;
}

/** Nothing leaves the drawer, or nothing is noted of it. */
const SETTLED: readonly string[] = ["", "credit", "jazzcash"];

/**
 * Whether the cashier says how much of a refund leaves the drawer: it can go back as it was paid, and how a bill of another
 * program was paid is not known here.
 */
export function asksCashBack(paymentMethod: string | undefined): boolean {
  const tender = tenderOf(paymentMethod);
  return tender ? !TENDERS[tender].isRefundedInCash : !SETTLED.includes((paymentMethod ?? "").toLowerCase());
}

/** The cash that goes back over the counter; all of the refund where nothing was entered. */
export function cashBackAmount(entered: number | undefined, refund: number): number {
  if (entered === undefined) return refund;
  const amount = wholeCash(entered, refund);
  if (amount === null) throw new Refusal("Cash given back must be between 0 and the refund.");
  return amount;
}

/** What is typed as cash given back; without a text nothing was entered. */
export function cashBackEntry(text: string | undefined, refund: number): { valid: boolean; amount?: number } {
  if (text === undefined) return { valid: true };
  const amount = text.trim() ? wholeCash(Number(text), refund) : null;
  return amount === null ? { valid: false } : { valid: true, amount };
}

/** The amount in whole paisa, or null where it is none or not within the refund. */
function wholeCash(entered: number, refund: number): number | null {
  const paisa = wholePaisa(entered);
  const isWhole = Math.abs(paisa / 100 - entered) <= 1e-8;
  return isWhole && paisa >= 0 && paisa <= wholePaisa(refund) ? paisa / 100 : null;
}

/** Whether a bill is known not to have been paid in cash alone. */
export const isPartlyCash = (paymentMethod: string | undefined): boolean =>
  paymentMethod?.toLowerCase() === "split" ||
  (tenderOf(paymentMethod) !== undefined && !isRefundedInCash(paymentMethod));
