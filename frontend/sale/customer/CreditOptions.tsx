/*
 * Lets the cashier put a bill on the chosen customer's account and shows what that comes to. The
 * account draft belongs to the caller: each field hands a changed copy to `setAccount`, and the
 * new draft comes back as a prop. Ticking Credit opens the instalment and payment fields, and
 * `Figures` recalculates from the draft on each render, adding what was typed as split payments
 * from the shared sale draft.
 */
import { splitSum } from "../../../shared/sale/billFigures";
import type { CustomerAccountDraft } from "../../../shared/sale/saleToBill";
import { formatDate } from "../../core/text/format";
import { rupees } from "../../core/text/rupees";
import { Checkbox, NumberField } from "../../kit";
import { useSaleDraft } from "../draft/saleDraft";
import { accountFigures } from "./accountFigures";
import { keepTyping } from "./keepTyping";

interface Props {
  account: CustomerAccountDraft;
  setAccount(account: CustomerAccountDraft): void;
  bill: number;
  /** What the customer owes already. */
  due: number;
  /** What an exchange takes off the account, in rupees. */
  broughtBack: number;
  /**
   * Without it the Credit box is disabled, but an account that is already on credit keeps its
   * fields below.
   */
  mayCredit: boolean;
}

/** Puts the bill on the customer's account, whole or in part, at once or in instalments. */
export function CreditOptions({ account, setAccount, bill, due, broughtBack, mayCredit }: Props) {
  // A limit of 0 shows no limit line. With a limit of 5000, a debt of 6000 shows 0 available, not
  // -1000, while an advance (`due` of -1000) shows 6000.
  const { credit, paid, creditLimit, installment } = account;
  // The changes are laid over the account of this render. Fields that change together must go in
  // one call, as Credit does with `paid` and `installment`: a second call in the same handler
  // would start from the old account and undo the first.
  const change = (changes: Partial<CustomerAccountDraft>) => setAccount({ ...account, ...changes });
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: only keeps keys from the screen
    <div className="grid grid-cols-1 gap-2" onKeyDown={keepTyping}>
      <Checkbox
        label="Credit (on account)"
        checked={credit}
        disabled={!mayCredit}
        onChange={(checked) => change({ credit: checked, paid: "", installment: undefined })}
      />
      {creditLimit > 0 && (
        <p className="text-sm text-muted">
          {`Credit limit ${rupees(creditLimit)} · ${rupees(Math.max(0, creditLimit - due))} available`}
        </p>
      )}
      {credit && (
        <>
          <Checkbox
            label="Installments (monthly)"
            checked={Boolean(installment)}
            onChange={(checked) => change({ installment: checked ? { months: "3", markup: "" } : undefined })}
          />
          {installment && (
            <div className="grid grid-cols-2 gap-2">
              <NumberField
                label="Months"
                decimals={0}
                className="control-sm"
                value={installment.months}
                onChange={(months) => change({ installment: { ...installment, months } })}
              />
              <NumberField
                label="Markup %"
                isPercent
                placeholder="0"
                className="control-sm"
                value={installment.markup}
                onChange={(markup) => change({ installment: { ...installment, markup } })}
              />
            </div>
          )}
          <NumberField
            name="paid"
            label={installment ? "Advance (cash)" : "Paid now (cash)"}
            placeholder="0"
            className="control-sm"
            value={paid}
            onChange={(text) => change({ paid: text })}
          />
          {bill === 0 && Number(paid) > 0 && (
            <p role="alert" className="text-sm text-warn">
              Not taken: no goods are on the bill. Money for the account is received below, or under Customers.
            </p>
          )}
          <Figures account={account} bill={bill} due={due} broughtBack={broughtBack} />
        </>
      )}
    </div>
  );
}

function Figures({ account, bill, due, broughtBack }: Pick<Props, "account" | "bill" | "due" | "broughtBack">) {
  const [showSplit] = useSaleDraft("showSplit");
  const [splitAmounts] = useSaleDraft("splitAmounts");
  // Split amounts stay in the draft while their block is closed, so they count only while it is
  // open.
  const splitPaid = showSplit ? splitSum(splitAmounts) : 0;
  const figures = accountFigures(account, bill, due, { splitPaid, broughtBack });
  const { onAccount, balanceAfter, plan, planProblem, limitProblem } = figures;
  // The labels serve as React keys below, so no two rows may share one.
  const rows: [label: string, value: string][] = [["On account", rupees(onAccount)]];
  if (plan) {
    // The plan's rows stand between what goes on account and the final balance; a plan without
    // markup gets no row for it.
    if (plan.markup > 0) rows.push(["Markup", rupees(plan.markup)]);
    rows.push([`${plan.months} installments`, `${rupees(plan.monthly)} / month`]);
    rows.push(["First due", formatDate(plan.schedule[0]?.due)]);
  }
  rows.push(["Balance after this sale", rupees(balanceAfter)]);
  return (
    <>
      <dl className="text-sm">
        {rows.map(([label, value]) => (
          <div key={label} className="flex justify-between gap-2">
            <dt className="text-muted">{label}</dt>
            <dd className="font-semibold">{value}</dd>
          </div>
        ))}
      </dl>
      {[planProblem, limitProblem].map(
        (problem) =>
          problem && (
            <p key={problem} role="alert" className="text-sm text-bad">
              {problem}
            </p>
          ),
      )}
    </>
  );
}
