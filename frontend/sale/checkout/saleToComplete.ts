import type { Holding, SaleFromHold } from "../../../shared/events/heldOrders";
import type { SaleToBill } from "../../../shared/sale/saleToBill";
import type { CatalogueItem } from "../../catalogue";
import type { Shop } from "../../core/shopServer/useShop";
import type { SaleDraft } from "../draft/saleDraft";

/** A sale as it stands on the screen when the cashier completes it. */
export interface SaleToComplete extends SaleToBill {
  wholesale: boolean;
  receiving?: SaleDraft["receiving"];
  searchedFor?: SaleDraft["searchedFor"];
  formerCustomer?: SaleDraft["formerCustomer"];
  addingCustomer?: SaleDraft["addingCustomer"];
  /** Absent for a sale that nobody has ever put on hold. */
  fromHold?: SaleFromHold;
  /** The sale as it would go on hold at this moment. */
  asHeld(): Holding;
  products: readonly CatalogueItem[];
}

/** What the checkout needs of the link to the shop server. */
export type ShopLink = Pick<Shop, "perform" | "pending" | "blocked" | "taxPolicy" | "counterId">;

export interface Seller {
  cashier: string;
  canCreditSale: boolean;
  /** Only on an account of the shop server, which then keeps the customers' accounts. */
  shop?: ShopLink;
}
