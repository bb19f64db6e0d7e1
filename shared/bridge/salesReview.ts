import type { KeptApart } from "../shopServer/restoredShop";

/** A sale that the shop server refused: it waits on the PC that made it. */
export interface SalesConflict {
  /** The invoice number. */
  id: string;
  cashier: string;
  /** Null when the PC has no total for it. */
  totalPaisa: number | null;
  /** Of an exchange credit that was paid back: the bill whose goods had come back, if there was one. */
  paidBackFor?: string;
  /** "REQUEST_CONFLICT": the server holds another sale with this number. */
  code?: string;
}

/** Something that the shop server noticed about a sale. */
export interface SaleAnomaly {
  type:
    | "negative_stock"
    | "price_differs"
    | "unknown_item"
    | "item_stopped"
    /** The goods were counted between the sale and its arrival. */
    | "counted_since"
    /** The exchange credit that it was paid with was no longer there. */
    | "exchange_used"
    /** The shop was brought back from a copy that lacks the return that it was paid with. */
    | "return_lost"
    /** That copy lacked the sale too, and somebody had seen to it before its PC came back. */
    | "entered_again"
    | "cashier_blocked"
    | "counter_blocked"
    /** The sale comes from a PC whose place another one has taken. */
    | "counter_replaced"
    /** The cashier has withdrawn it, but it could not be cancelled any more. */
    | "withdrawn";
  line?: number;
  name?: string;
  stockMilli?: number;
  variantId?: string | number;
  soldPaisa?: number;
  serverPaisa?: number;
}

/** A sale of any counter that the shop server took, and that somebody should look at. */
export interface SaleForReview {
  invoiceId: string;
  counterId: string;
  cashier: string;
  totalPaisa: number;
  soldAt: string | number;
  anomalies: SaleAnomaly[];
}

/** What the review of the counters' sales asks for; the last two change something and answer nothing that is read. */
export interface SalesReviewOperations {
  /** `keptApart`: what only the safety backups of this PC still have. */
  salesConflicts: { request: object; data: { conflicts?: SalesConflict[]; keptApart?: KeptApart[] } };
  /** For the administrator on the server PC. `more`: others wait beyond this list. */
  salesReview: { request: object; data: { sales?: SaleForReview[]; more?: boolean; keptApart?: KeptApart[] } };
  salesRetry: { request: { invoiceId: string }; data: unknown };
  /** For what is only in a safety backup, its file takes the place of the invoice number. */
  salesReviewed: { request: { counterId: string; invoiceId: string }; data: unknown };
}

export type SalesReviewRequest = {
  [Op in keyof SalesReviewOperations]: { op: Op } & SalesReviewOperations[Op]["request"];
}[keyof SalesReviewOperations];
