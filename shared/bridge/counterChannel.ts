import type { SalesReviewRequest } from "./salesReview";
import type { ShopStockAnswer, ShopStockRequest } from "./stockCommands";

export type CounterAnswer<Data = unknown> = { ok: true; data: Data } | { ok: false; error: string; code?: string };

export interface CounterStatus {
  /** This PC is paired as a counter of a shop server. */
  configured: boolean;
  isServerPc: boolean;
  isAdmin: boolean;
  signedIn: boolean;
  mustChangePassword: boolean;
}

/** The shop server. Until this PC belongs to one, every command answers the code "NOT_A_COUNTER". */
export interface CounterChannel {
  status(): Promise<CounterAnswer<CounterStatus>>;
  customer(input: { op: string; [field: string]: unknown }): Promise<CounterAnswer>;
  editCatalogue(command: Record<string, unknown>): Promise<CounterAnswer>;
  purchase(input: { op: string; [field: string]: unknown }): Promise<CounterAnswer>;
  stock(request: ShopStockRequest): Promise<CounterAnswer<ShopStockAnswer>>;
  salesReview(request: SalesReviewRequest): Promise<CounterAnswer>;
}
