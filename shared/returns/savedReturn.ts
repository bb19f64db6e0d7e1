import { type ExchangeCredit, exchangeCreditOf } from "../events/exchange";
import { sameId } from "../ids";
import { roundQty } from "../money/quantities";
import { rupees } from "../money/rupees";
import type { SaleReturn } from "../records/saleReturn";
import { Refusal } from "../refusal";

interface AskedReturn {
  /** Empty for a return without a receipt. */
  orderId?: string;
  reason: string;
  exchanging?: boolean;
}

/**
 * The answer to a return that is stored already, or nothing. `quantities` are what comes back, by the line's `cartId` or
 * its product: a return that was changed since is another one, and nobody may take it for saved.
 */
export function savedReturn(
  known: SaleReturn | undefined,
  { orderId = "", reason, exchanging = false }: AskedReturn,
  quantities: Readonly<Record<string, number>>,
): ExchangeCredit | undefined {
  if (!known) return undefined;
  const wanted = Object.entries(quantities).filter(([, quantity]) => quantity > 0);
  const isSame =
    known.originalOrderId === orderId &&
    known.reason === reason.trim() &&
    (known.exchangeCredit != null) === exchanging &&
    known.items.length === wanted.length &&
    wanted.every(([key, quantity]) =>
      known.items.some(
        ({ cartId, productId, returnQty }) =>
          (cartId === key || (!orderId && sameId(productId, key))) && returnQty === roundQty(quantity),
      ),
    );
  if (isSame) return exchangeCreditOf(known);
  throw new Refusal(
    `This return was already saved, with a refund of ${rupees(known.refundTotal)}. Close it and begin a new one to take back more.`,
  );
}
