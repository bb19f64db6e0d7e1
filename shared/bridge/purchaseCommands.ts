import type { LedgerEntry } from "../records/ledger";
import type { Supplier } from "../records/party";
import type { Purchase } from "../records/purchase";

/** Money written to a supplier's account by hand, in rupees. */
interface SupplierAmount {
  localId: number;
  amount: number;
  date: string;
  refNo: string;
  description: string;
}

/** A change of a supplier, or of the account that the shop has with it. `localId` is the supplier's id on this PC. */
export type ShopSupplierAction =
  | {
      kind: "profile";
      /** Null for a new supplier. */
      localId: number | null;
      /** The `supplierRevision` that the screen has shown; null when there was none. */
      expectedRevision: number | null;
      profile: Required<Pick<Supplier, "name" | "phone" | "email" | "address" | "city" | "company" | "status">>;
    }
  | { kind: "archive"; localId: number; expectedRevision: number }
  | ({ kind: "entry"; type: LedgerEntry["type"]; side: "debit" | "credit" } & SupplierAmount)
  | ({ kind: "payment"; direction: "pay" | "refund" } & SupplierAmount);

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
