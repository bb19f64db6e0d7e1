import { wholePaisa } from "../money/money";
import type { PaymentSplit, SplitAmounts } from "../records/sale";
import { Refusal } from "../refusal";
import { NOTHING_PAID } from "./tenders";

export const NO_SPLIT: Required<SplitAmounts> = { card: "", bank: "", easypaisa: "" };

/** The ways to pay that share a bill with cash, in the order in which they are asked for. */
export const SPLIT_TENDERS = Object.keys(NO_SPLIT) as readonly (keyof SplitAmounts)[];

/** How a bill is paid when the other methods take what was typed, and cash the rest. */
export function splitPayments(due: number, amounts: Readonly<SplitAmounts>): PaymentSplit {
  const total = wholePaisa(Number(due || 0));
  const parts = SPLIT_TENDERS.map((tender) => [tender, wholePaisa(Number(amounts[tender] || 0))] as const);
  if (![total, ...parts.map(([, paisa]) => paisa)].every((paisa) => Number.isFinite(paisa) && paisa >= 0)) {
    throw new Refusal("Enter valid, non-negative payment amounts.");
  }
  const cash = parts.reduce((left, [, paisa]) => left - paisa, total);
  if (cash < 0) throw new Refusal("Split payments exceed the amount due.");
  return {
    ...NOTHING_PAID,
    ...Object.fromEntries(parts.map(([tender, paisa]) => [tender, paisa / 100])),
    cash: cash / 100,
  };
}
