import type { GodownMove } from "../records/stock";

/** One variant of a stock command: quantities in whole thousandths, money in whole paisa. */
export interface ShopStockLine {
  /** The shop server's id of the variant. */
  variantId: string;
  /** The stock that this counter showed. */
  expectedStockMilli: number;
  /** What is added or removed, what is carried, or what was counted. */
  quantityMilli: number;
  costPaisa: number | null;
  reason: string;
  note: string;
  /** What was counted in the godown. */
  godownMilli?: number;
  expectedGodownMilli?: number;
  to?: GodownMove["to"];
}

/** A change of the stock that all counters share. The shop server applies it at most once by its `requestId`. */
export interface ShopStockCommand {
  requestId: string;
  type: "adjustment" | "transfer" | "audit";
  /** "SA-2026-0001" for an audit, else empty. */
  reference: string;
  lines: ShopStockLine[];
}

/** A command whose outcome is not known: it must be recovered before the next one. */
export type PendingStockCommand = Pick<ShopStockCommand, "type" | "reference">;

export type ShopStockRequest =
  { op: "status" } | { op: "submit"; command: ShopStockCommand; auditId: string | null } | { op: "retry" };

/** What the shop server has done with a command, line by line. */
export interface ShopStockResult {
  requestId: string;
  changes: { afterMilli: number }[];
}

/** To "status" what is pending, to "submit" the result. */
export type ShopStockAnswer = Partial<ShopStockResult> & { pending?: PendingStockCommand | null };
