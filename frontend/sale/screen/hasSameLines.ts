/*
 * Tells whether two carts hold the same line ids with the same quantities in the same order.
 */
import type { CartLine } from "../../../shared/records/sale";

type Line = Pick<CartLine, "cartId" | "quantity">;

export const hasSameLines = (sold: readonly Line[], cart: readonly Line[]): boolean =>
  sold.length === cart.length &&
  sold.every(({ cartId, quantity }, place) => cart[place]?.cartId === cartId && cart[place]?.quantity === quantity);
