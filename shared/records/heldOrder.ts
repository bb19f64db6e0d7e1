import type { Identified } from "./common";
import type { CartLine } from "./sale";

/** A bill that waits while the next customer is served (`pos_held_orders`). Texts are as typed. */
export interface HeldOrder extends Identified {
  label: string;
  /** ISO 8601. */
  time: string;
  items: readonly CartLine[];
  discountInput: string;
  taxEnabled: boolean;
  wholesale: boolean;
  account: HeldAccount | null;
  showSplit: boolean;
  splitAmounts: { card: string; bank: string; easypaisa: string };
  paymentMethod: string;
  kissanCard: { name: string; cnic: string; reference: string } | null;
  /** The return whose exchange credit pays for it. */
  exchangeReturnId?: string;
  /** The request that has taken it off the list. */
  takenBy?: string;
}

/** The customer of a held bill. */
interface HeldAccount {
  customerId: string;
  name: string;
  phone: string;
  /** Whether the bill goes on the customer's account. */
  credit: boolean;
  /** What is paid at once: a number, because the store keeps everything of this name as money. */
  paid: number;
  /** 0 = no limit. */
  creditLimit: number;
  cnic?: string;
  village?: string;
  dealer?: true;
  installment?: { months: string; markup: string };
}
