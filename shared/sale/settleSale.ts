import { creditLimitProblem, customerDue, paidNow } from "../events/customerAccount";
import { owedAfter } from "../events/exchange";
import { sameId } from "../ids";
import { money } from "../money/money";
import type { LedgerEntry } from "../records/ledger";
import type { Customer } from "../records/party";
import type { Variant } from "../records/product";
import type { InstallmentPlan, KhataSummary, PaymentSplit } from "../records/sale";
import type { GodownConfig } from "../records/settings";
import { Refusal } from "../refusal";
import type { BillFigures } from "./billFigures";
import { checkoutStock } from "./checkoutStock";
import { buildInstallmentPlan } from "./installments";
import type { CustomerAccountDraft, SaleToBill } from "./saleToBill";
import { NO_SPLIT, splitPayments } from "./splitPayments";
import { paidAlone, paidBesideCash } from "./tenders";

/** How a sale is paid. */
export interface Payment {
  paymentMethod: string;
  payments?: PaymentSplit;
  /** On credit alone. */
  khata?: KhataSummary;
  installment?: InstallmentPlan;
}

/** What decides whether a sale can be paid so, and served at all. */
interface SettlingRecords {
  variants: readonly Variant[];
  godown: GodownConfig | undefined;
  customers: readonly Customer[];
  ledger: readonly LedgerEntry[];
  /** The shop server keeps the customers' accounts: it tests the amount paid and the credit limit itself. */
  isShared: boolean;
}

/** Works out the payment, and refuses what can't be paid so or isn't in stock. */
export function settleSale(sale: SaleToBill, figures: BillFigures, records: SettlingRecords): Payment {
  const onCredit = sale.account?.credit && payOnAccount(sale.account, sale, figures, records);
  checkoutStock(records.variants, sale.cart, records.godown);
  return onCredit || payAtOnce(sale, figures);
}

function payAtOnce(sale: SaleToBill, { total, due }: BillFigures): Payment {
  if (sale.kissanCard) return { paymentMethod: "Kissan Card", payments: paidAlone("Kissan Card", due) };
  if (sale.showSplit) return { paymentMethod: "Split", payments: splitPayments(due, sale.splitAmounts) };
  const { paymentMethod } = sale;
  // A bill without payments counts as paid with its total less the credit, which may have paisa that nobody pays.
  const isRounded = due !== Math.max(0, money(total - (sale.exchange?.amount ?? 0)));
  return { paymentMethod, ...(isRounded && { payments: paidAlone(paymentMethod, due) }) };
}

function payOnAccount(
  account: CustomerAccountDraft,
  { exchange, showSplit, splitAmounts }: SaleToBill,
  figures: BillFigures,
  { customers, ledger, isShared }: SettlingRecords,
): Payment {
  // The shop server works in paisa.
  const due = isShared ? Math.max(0, money(figures.total - (exchange?.amount ?? 0))) : figures.due;
  const split = splitPayments(due, showSplit ? splitAmounts : NO_SPLIT);
  const cash = isShared ? Number(account.paid) || 0 : paidNow(account, split.cash);
  const paid = money(cash + paidBesideCash(split));
  if (account.installment && !Number.isInteger(paid)) {
    throw new Refusal("Installment advance must use whole rupees.");
  }
  const previous = customerDue(ledger, account.customerId);
  const { months, markup } = account.installment ?? {};
  const installment = account.installment && buildInstallmentPlan(due, paid, Number(months), Number(markup || 0));
  const onKhata = money(due - paid + (installment?.markup ?? 0));
  if (!isShared) {
    const limit = customers.find(({ id }) => sameId(id, account.customerId))?.creditLimit;
    const problem = creditLimitProblem(limit, previous, onKhata);
    if (problem) throw new Refusal(problem);
  }
  return {
    paymentMethod: "Credit",
    payments: { ...split, cash },
    khata: { previous, paid, onKhata, balance: owedAfter(previous + onKhata, exchange, figures.total) },
    installment,
  };
}
