import type { Identified, Stamped } from "./common";

export type StockMoveType = "opening" | "adjustment" | "audit" | "purchase" | "purchase_return" | "sale" | "return";

/** One change of a variant's stock (`pos_stock_moves`), newest first. */
export interface StockMove extends Identified, Stamped {
  date: string;
  /** The variant whose stock moved. */
  productId: number;
  type: StockMoveType;
  /** Positive into stock, negative out of it. */
  qty: number;
  reason: string;
  note: string;
  user: string;
  externalId?: string;
  documentId?: string;
}
