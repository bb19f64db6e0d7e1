import { wholePaisa } from "../money/money";
import type { PaymentSplit } from "../records/sale";
import { Refusal } from "../refusal";

/** How a bill is paid when the other methods take what was typed, and cash the rest. */
export function splitPayments(
  due: number,
  values: Readonly<Record<"card" | "bank" | "easypaisa", string | number>>,
): PaymentSplit {
  const [total = 0, card = 0, bank = 0, easypaisa = 0] = [due, values.card, values.bank, values.easypaisa].map(
    (value) => wholePaisa(Number(value || 0)),
  );
  if (![total, card, bank, easypaisa].every((paisa) => Number.isFinite(paisa) && paisa >= 0)) {
    throw new Refusal("Enter valid, non-negative payment amounts.");
  }
  const cash = total - card - bank - easypaisa;
  if (cash < 0) throw new Refusal("Split payments exceed the amount due.");
  return { card: card / 100, bank: bank / 100, easypaisa: easypaisa / 100, cash: cash / 100 };
}
