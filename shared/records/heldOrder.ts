import type { Identified } from "./common";
import type { CartLine, SplitAmounts } from "./sale";

/** So much of another batch is on the bill because of the quantity that was entered for a line. */
export interface Brought {
  /** The `cartId` of the line where it was entered. */
  by: string;
  /** The `cartId` of the other batch. */
  from: string;
  quantity: number;
}

/** A bill that waits while the next customer is served (`pos_held_orders`). Texts are as typed. */
export interface HeldOrder extends Identified {
  label: string;
  /** ISO 8601. */
  time: string;
  items: readonly CartLine[];
  /** Older bills don't have it. */
  brought?: readonly Brought[];
  discountInput: string;
  taxEnabled: boolean;
  wholesale: boolean;
  account: HeldAccount | null;
  showSplit: boolean;
  splitAmounts: SplitAmounts;
  paymentMethod: string;
  kissanCard: { name: string; cnic: string; reference: string } | null;
  /** The return whose exchange credit pays for it. */
  exchangeReturnId?: string;
  /** A customer was being looked for, to pay at once or on account. */
  searchedFor?: "cash" | "credit";
  /**
   * How many payments its customer had made apart from a bill when it went on hold. Older versions have counted others, under
   * another name, or none.
   */
  paidApart?: number;
  /** The business date on which it went on hold. Older bills don't have it. */
  businessDate?: string;
  /**
   * How it has ended: the bill that it was sold with, or that nobody wants it any more. Older versions have marked so what
   * came into a cart again, too.
   */
  takenBy?: string;
  /**
   * The window that has put it on hold, or has it in its cart. It is only borrowed there: once that cart has something else
   * in it, or the window is closed, the order is on hold as before.
   */
  lastIn?: string;
  /** The bill on credit with which it went to the shop server, until it is known what became of that. */
  sentWith?: string;
  /** What was on hold in its place before it went there: comes back if the server refuses the bill at once. */
  before?: HeldOrder;
  /**
   * Which state of the shop its numbers are of (`mc_goods_of`): in another one they can mean other articles and another
   * customer. Empty where it went on hold while the shop was copied anew.
   */
  goodsOf?: string;
  /** An older version has seen so that the shop was brought back from a copy since. */
  outlived?: true;
  formerCustomer?: FormerCustomer;
  chosenBefore?: ChosenBefore;
  /** Older bills don't have it. */
  refused?: readonly RefusedGoods[];
  /** Who was signed out over it. */
  leftBy?: { id: string; name: string };
}

/** Goods that a customer wanted and the till didn't take, or not all of. */
export interface RefusedGoods {
  /** The article's name, or the code that nobody knows. */
  name: string;
  /** In a few words. */
  why: string;
  /** The `cartId` of every line that has some of it or could have; else a code or a packet. */
  lines: readonly string[];
  /** How many were on the bill then, and how many should have been. */
  kept: number;
  wanted: number;
  /** No other article has come since. */
  isLast?: true;
  /** The cashier was asked whether to sell without it. */
  isAsked?: true;
}

/** Whom a bill was for, before the shop came back from a copy that has somebody else under that number. */
export interface FormerCustomer {
  name: string;
  credit: boolean;
}

/**
 * Who was to buy, at which rates and how it was to be paid, when a customer's turn ended without a bill: the cart was
 * emptied line by line, or something was paid on an account alone. Nobody has said yet whether the goods that came since
 * are for the same customer.
 */
export interface ChosenBefore {
  customerId?: string;
  /** On the Kissan Card. */
  cnic?: string;
  /** The return whose exchange credit was to pay. */
  returnId?: string;
  wholesale?: true;
  /** What was typed to be paid otherwise than in cash. */
  splitAmounts?: SplitAmounts;
}

/** The customer of a held order. */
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
