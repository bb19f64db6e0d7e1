import { type ReactNode, useRef } from "react";
import { Refusal } from "../../../shared/refusal";
import { useAuth } from "../../core/auth";
import type { TimedSale } from "../../core/providers/orders";
import { useShopCustomers } from "../../core/shopServer/counterQueue";
import { newReturnId } from "../rules/restock";
import { processSaleReturn, type ReturnRequest } from "../rules/saleReturn";
import type { SavedReturn } from "../rules/saveReturn";

interface SaleReturns {
  /** Saves a return and answers it. Fails with the sentence for the cashier. */
  submitReturn(request: ReturnRequest): Promise<SavedReturn>;
  /** The shop server keeps the returns. */
  shared: boolean;
  /** Finds a bill on the shop server. */
  lookup?(invoiceId: string): Promise<TimedSale | null>;
  /** How the link to the shop server stands. */
  panel: ReactNode;
  /** Nothing can be saved until the link is refreshed or recovered. */
  blocked: boolean;
}

/** The one way in which screens save a return against a bill: here, or on the shop server. */
export function useSaleReturn(): SaleReturns {
  const shared = useAuth().user?.multiCounter === true;
  const shop = useShopCustomers(shared);
  const returnId = useReturnId();
  return {
    shared,
    lookup: shared ? shop.lookup : undefined,
    panel: shop.panel,
    blocked: shop.blocked,
    async submitReturn(request) {
      if (!shared) return returnId.saving(request.orderId, (id) => processSaleReturn(request, id));
      const { saleReturn } = await shop.submit(shopAction(request));
      if (!saleReturn) throw new Refusal("Return needs recovery.");
      return saleReturn;
    },
  };
}

/** The server notes who is signed in. */
function shopAction({ user: _user, ...request }: ReturnRequest) {
  if (!request.reason.trim()) throw new Refusal("Enter a return reason.");
  const { exchanging = false, uncollected, orderCancellation, cashBack, ...others } = request;
  return {
    kind: "return",
    ...others,
    exchanging,
    ...(uncollected && { uncollected }),
    ...(orderCancellation && { orderCancellation }),
    ...(cashBack !== undefined && { cashBack }),
  };
}

/**
 * Gives each return its id before it is saved. After a failure the next try keeps it: should the first one have been
 * saved after all, it is answered, and nothing is taken back twice.
 */
export function useReturnId() {
  const failed = useRef<{ orderId: string; id: string }>(undefined);
  return {
    /** The order is the one that goods come back from; empty without a bill. */
    async saving<Result>(orderId: string, save: (id: string) => Promise<Result>): Promise<Result> {
      const id = failed.current?.orderId === orderId ? failed.current.id : newReturnId();
      failed.current = { orderId, id };
      const result = await save(id);
      failed.current = undefined;
      return result;
    },
  };
}
