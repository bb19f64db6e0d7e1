import { creditLimitProblem, paidNow } from "../../../shared/events/customerAccount";
import { money, wholeRupees } from "../../../shared/money/money";
import type { InstallmentPlan } from "../../../shared/records/sale";
import { Refusal } from "../../../shared/refusal";
import { buildInstallmentPlan } from "../../../shared/sale/installments";
import type { CustomerAccountDraft } from "../../../shared/sale/saleToBill";

interface AccountFigures {
  /** What the bill adds to the customer's account. */
  onAccount: number;
  balanceAfter: number;
  plan?: InstallmentPlan;
  /** Why there is no such plan. */
  planProblem?: string;
  limitProblem: string | null;
}

/**
 * What a bill on credit means for the customer's account, from what is typed. Of it, `splitPaid` isn't paid in cash, and
 * `broughtBack` comes off the account for goods that were exchanged.
 */
export function accountFigures(
  account: CustomerAccountDraft,
  bill: number,
  due: number,
  { splitPaid = 0, broughtBack = 0, now = new Date() } = {},
): AccountFigures {
  const others = Math.min(Math.max(0, splitPaid), bill);
  const paid = money(others + paidNow(account, bill - others));
  const planned = account.installment && planOf(account.installment, bill, paid, now);
  const plan = typeof planned === "object" ? planned : undefined;
  const onAccount = money(Math.max(0, wholeRupees(bill) - paid) + (plan?.markup ?? 0));
  return {
    onAccount,
    balanceAfter: money(due + onAccount - broughtBack),
    ...(typeof planned === "string" ? { planProblem: planned } : { plan }),
    limitProblem: creditLimitProblem(account.creditLimit, due, onAccount),
  };
}

function planOf(
  { months, markup }: { months: string; markup: string },
  bill: number,
  paid: number,
  now: Date,
): InstallmentPlan | string {
  try {
    return buildInstallmentPlan(bill, paid, Number(months), Number(markup), now);
  } catch (error) {
    if (error instanceof Refusal) return error.message;
    throw error;
  }
}
