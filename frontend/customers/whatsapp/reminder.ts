import { Refusal } from "../../../shared/refusal";
import type { InstallmentRow } from "../../../shared/sale/installments";
import { formatMoney, rupees } from "../../core/text/rupees";
import { whatsappNumber } from "./whatsappNumber";

/** The friendly word that a customer gets who owes the shop. */
export function customerReminderMessage(shop: string, name: string, balance: number): string {
  if (!(Number.isFinite(balance) && balance > 0)) throw new Refusal("No outstanding balance.");
  return [
    `Assalam-o-Alaikum ${name},`,
    `This is a friendly reminder that your outstanding balance is ${rupees(balance)}.`,
    "Please arrange payment when convenient. If you have already paid, please contact us so we can check your account.",
    "",
    `Thank you, ${shop}`,
  ].join("\n");
}

/** Why a customer can't be reminded, or null. */
export function customerReminderProblem(balance: number, phone: string | null | undefined): string | null {
  if (!(Number.isFinite(balance) && balance > 0)) return "No outstanding balance to remind about.";
  return whatsappNumber(phone) ? null : "Add a valid Pakistani mobile number to this customer first.";
}

/** What a customer is told who pays in instalments. The next one is named whole, as it stands on the bill. */
export function installmentReminderMessage(
  shopName: string,
  customerName: string,
  overdue: number,
  balance: number,
  nextDue: InstallmentRow | undefined,
): string {
  const reminder =
    (overdue > 0 && [`Your installment payment of ${formatMoney(overdue)} is overdue.`]) ||
    (nextDue && [`Your next installment of ${formatMoney(nextDue.amount)} is due on ${nextDue.due}.`]) ||
    [];
  return [
    `Assalam-o-Alaikum ${customerName},`,
    ...reminder,
    `Total balance: ${formatMoney(balance)}`,
    "",
    `Thank you, ${shopName}`,
  ].join("\n");
}
