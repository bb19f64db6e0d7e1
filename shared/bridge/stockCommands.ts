import type { ShopStockCommand } from "../shopServer/commandSchema";

/** A command whose outcome is not known: it must be recovered before the next one. */
export interface PendingStockCommand extends Omit<ShopStockCommand, "lines"> {
  /** The server has been away for so long that it can be given up. */
  canWithdraw?: boolean;
}

export type ShopStockRequest =
  | { op: "status" }
  | { op: "submit"; command: ShopStockCommand; auditId: string | null }
  | { op: "retry" }
  | { op: "withdraw" };

/** What the shop server has done with a command, line by line. */
export interface ShopStockResult {
  requestId: string;
  changes: { afterMilli: number }[];
  /** What was claimed from the supplier of returned goods, in rupees. A server of an older version claims nothing. */
  claimed?: number;
}

/** To "status" what is pending, to "submit" the result. */
export type ShopStockAnswer = Partial<ShopStockResult> & { pending?: PendingStockCommand | null };
