import { sameId } from "../../../shared/ids";
import { money } from "../../../shared/money/money";
import type { InstallmentPlan, KhataSummary, PaymentSplit } from "../../../shared/records/sale";
import { Refusal } from "../../../shared/refusal";
import { creditLimitProblem, customerDue, paidNow } from "../../core/providers/customerCredit";
import { getTaxRatePercent } from "../../core/settings";
import { sharedRows } from "../../core/store/storeClient";
import { buildInstallmentPlan } from "../../customers";
import { type BillFigures, billFigures } from "../screen/billFigures";
import type { CustomerAccountDraft } from "../screen/saleDraft";
import { checkoutStock } from "./checkoutStock";
import type { SaleToComplete, Seller } from "./saleToComplete";
import { splitPayments } from "./splitPayments";

/** How a sale is paid. */
interface Payment {
  /** The total less an exchange credit. */
  due: number;
  paymentMethod: string;
  payments?: PaymentSplit;
  /** On credit alone. */
  khata?: KhataSummary;
  installment?: InstallmentPlan;
}

/** What a sale comes to; without tax its rate is 0. */
export type SaleFigures = BillFigures & { taxRate: number };

export type SettledSale = SaleFigures & Payment;

const NOTHING_PAID: PaymentSplit = { cash: 0, card: 0, bank: 0, easypaisa: 0 };

export function saleFigures(sale: SaleToComplete): SaleFigures {
  const taxRate = sale.hasTax ? getTaxRatePercent() : 0;
  return { ...billFigures({ ...sale, taxPercent: taxRate, exchangeAmount: sale.exchange?.amount ?? 0 }), taxRate };
}

/** Works out the payment, and refuses what can't be paid so or isn't in stock before the sale takes a number. */
export function settleSale(sale: SaleToComplete, figures: SaleFigures, { shop }: Seller): SettledSale {
  const { account } = sale;
  const onCredit = account?.credit && payOnAccount(account, sale, figures, shop !== undefined);
  checkoutStock(sharedRows("pos_variants"), sale.cart);
  return { ...figures, ...(onCredit || payAtOnce(sale, figures)) };
}

function payAtOnce(sale: SaleToComplete, { total, due }: BillFigures): Payment {
  if (sale.kissanCard) return { due, paymentMethod: "Kissan Card", payments: { ...NOTHING_PAID, kissan: due } };
  if (sale.showSplit) return { due, paymentMethod: "Split", payments: splitPayments(due, sale.splitAmounts) };
  const { paymentMethod } = sale;
  // A bill without payments counts as paid with its total less the credit, which may have paisa that nobody pays.
  const isRounded = due !== Math.max(0, money(total - (sale.exchange?.amount ?? 0)));
  const tender = paymentMethod.toLowerCase();
  const payments = { ...NOTHING_PAID, [Object.hasOwn(NOTHING_PAID, tender) ? tender : "cash"]: due };
  return { due, paymentMethod, ...(isRounded && { payments }) };
}

function payOnAccount(
  account: CustomerAccountDraft,
  { exchange }: SaleToComplete,
  figures: BillFigures,
  throughShop: boolean,
): Payment {
  // The shop server works in paisa, and tests the typed amount and the credit limit itself.
  const due = throughShop ? Math.max(0, money(figures.total - (exchange?.amount ?? 0))) : figures.due;
  const paid = throughShop ? Number(account.paid) || 0 : paidNow(account, due);
  if (throughShop && account.installment && !Number.isInteger(paid)) {
    throw new Refusal("Installment advance must use whole rupees.");
  }
  const previous = customerDue(sharedRows("pos_ledger_txns"), account.customerId);
  const { months, markup } = account.installment ?? {};
  const installment = account.installment && buildInstallmentPlan(due, paid, Number(months), Number(markup || 0));
  const onKhata = money(due - paid + (installment?.markup ?? 0));
  if (!throughShop) {
    const limit = sharedRows("pos_customers").find(({ id }) => sameId(id, account.customerId))?.creditLimit;
    const problem = creditLimitProblem(limit, previous, onKhata);
    if (problem) throw new Refusal(problem);
  }
  return {
    due,
    paymentMethod: "Credit",
    payments: { ...NOTHING_PAID, cash: paid },
    khata: { previous, paid, onKhata, balance: money(previous + onKhata) },
    installment,
  };
}
