import { createContext, type RefObject, useContext } from "react";
import type { ExchangeCredit } from "../../../shared/events/exchange";
import type { Grants, PosRight } from "../../../shared/people/roles";
import type { BillFigures } from "../../../shared/sale/billFigures";
import type { CustomerAccountDraft } from "../../../shared/sale/saleToBill";
import type { TimedSale } from "../../core/providers/orders";
import type { Exchanging } from "../../returns";

/** What the role may do here now: less while a saved bill is edited. */
export type SalePermissions = Grants<PosRight>;

/**
 * What the sale screen hands to the panels inside it. The values of the sale itself are read and changed with
 * `useSaleDraft`.
 */
export interface SaleScreen {
  figures: BillFigures;
  /** The shop's tax setting, and its rate in percent. */
  taxEnabled: boolean;
  taxRate: number;
  /** Charges this sale's tax, or leaves it out. */
  setTaxed(isTaxed: boolean): void;
  /** The customer as the settings allow it: none without customer selection, never on credit without credit sales. */
  customer: CustomerAccountDraft | null;
  /** The credit that pays for this sale. */
  exchange: ExchangeCredit | null;
  /** The credit that waits, for this sale or another. */
  exchanging: Exchanging;
  permissions: SalePermissions;
  /** There is something in the cart, or on its way there. */
  hasGoods: boolean;
  /** A saved bill is open for editing. */
  isEditing: boolean;
  /** A sale was saved a moment ago. */
  isComplete: boolean;
  cashier: string;
  /** How many bills are on hold. */
  heldCount: number;
  /** The order discount's field, so that a key can reach it. */
  discountField: RefObject<HTMLInputElement | null>;
  clearSale(): void;
  /** Absent without the right to complete sales. */
  handleCheckout?(): void;
  handleHold(): void;
  /** Prints the draft or the last receipt; absent where there is neither. */
  print?(): void;
  openReturn(): void;
  openOrders(): void;
  /** Puts the cursor into the product search. */
  focusSearch(): void;
  /** Runs the work at once, or after the sale that is being saved: then it is the next customer's. */
  whenFree(work: () => void): void;
  showReceipt(order: TimedSale): void;
}

export const SaleScreenContext = createContext<SaleScreen | null>(null);

export function useSaleScreen(): SaleScreen {
  const screen = useContext(SaleScreenContext);
  if (!screen) throw new Error("useSaleScreen must be used within the sale screen");
  return screen;
}
