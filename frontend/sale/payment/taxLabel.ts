import type { CartLine } from "../../../shared/records/sale";

/** What a sale's tax is called: with the shop's rate, unless a product in the cart has its own. */
export const taxLabel = (cart: readonly CartLine[], taxRate: number): string =>
  cart.some(({ ownTaxRate }) => ownTaxRate !== undefined) ? "Tax" : `Tax (${Math.round(taxRate)}%)`;
