import type { Purchase } from "../records/purchase";
import type { ShopSupplierAction } from "../shopServer/commandSchema";

/** "cancel" takes back a purchase that was entered wrongly, "return" one whose goods went back to the supplier. */
export type PurchaseOperation = "save" | "cancel" | "return";

export type ShopPurchaseRequest =
  | { op: "status" }
  | { op: "refresh" }
  | { op: "submit"; purchase: Purchase; operation: PurchaseOperation }
  | { op: "supplier"; action: ShopSupplierAction }
  | { op: "retry" };

export interface ShopPurchaseAnswer {
  /** To "status": the change whose outcome is not known, named by its `invoice`. */
  pending?: { invoice: string } | null;
  /** To "refresh": the shop server has more history than was loaded. */
  more?: boolean;
  /** To "status" and "refresh" on a new counter: so much of the shop's history is here, in percent. */
  copied?: number;
  /** To a payment: what the shop then owes the supplier. */
  balancePaisa?: number;
}
