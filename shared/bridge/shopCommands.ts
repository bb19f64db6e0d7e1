import type { ProductCommand } from "../events/productCommand";
import type { CostLeft } from "../events/purchaseEffects";
import type { DayCloseRecord } from "../records/dayClose";
import type { SaleOrder } from "../records/sale";
import { Refusal } from "../refusal";
import type { ShopAction } from "../shopServer/commandSchema";
import type { ShopPurchaseAnswer, ShopPurchaseRequest } from "./purchaseCommands";
import type { ShopStockRequest, ShopStockResult } from "./stockCommands";

/** The code of a change of which nobody knows yet whether it was saved. */
export const NEEDS_RECOVERY = "OUTCOME_UNKNOWN";

/** Whether a change failed of which nobody knows yet whether it was saved. */
export const isUnderWay = (error: unknown): boolean => error instanceof Refusal && error.code === NEEDS_RECOVERY;

/** A change for the shop server, and the method of the channel that takes it. */
export type ShopCommand =
  | { to: "customer"; request: { op: "submit"; action: ShopAction } }
  | { to: "purchase"; request: Extract<ShopPurchaseRequest, { op: "submit" | "supplier" }> }
  | { to: "stock"; request: Extract<ShopStockRequest, { op: "submit" }> }
  | { to: "catalogue"; request: ProductCommand };

/** What the shop server answers to a change, by its kind. */
export interface ShopAnswer extends Pick<ShopPurchaseAnswer, "balancePaisa">, Partial<ShopStockResult> {
  order?: SaleOrder;
  /** The saved return, which can then be read here. */
  saleReturn?: { returnId: string; orderId: string; amount: number };
  customerId?: string;
  dayClose?: DayCloseRecord;
  /** Under which an entry of the cash book or an expense was stored. Servers of an older version don't say it. */
  date?: string;
  /** What a corrected purchase has left some of its goods at. */
  costs?: CostLeft[];
  /** What it has brought about besides, in sentences for whoever has asked for it. */
  notices?: string[];
}
