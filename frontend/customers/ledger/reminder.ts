/*
 * Words the reminder to a customer who owes money, and tells beforehand what stands in its way.
 * Both take just a finite balance above zero.
 */
import { Refusal } from "../../../shared/refusal";
import { rupees } from "../../core/text/rupees";
import { whatsappNumber } from "../whatsapp/whatsappNumber";

/** The friendly word that a customer gets who owes the shop. */
export function customerReminderMessage(shop: string, name: string, balance: number): string {
  // Asked again here, so that no message can name a zero, negative or unreadable balance.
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
  // The balance comes first: without a debt, the phone doesn't matter.
  if (!(Number.isFinite(balance) && balance > 0)) return "No outstanding balance to remind about.";
  return whatsappNumber(phone) ? null : "Add a valid Pakistani mobile number to this customer first.";
}
