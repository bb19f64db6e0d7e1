/*
 * Picks a bill's farmer details, the card's before the customer's, with a dash for what is empty
 * or missing.
 */
import type { TimedSale } from "../../core/providers/orders";

const NOT_KNOWN = "—";

/** Whose card paid a bill. */
export const farmerOf = ({ kissanCard, customerName, customerCnic }: Partial<TimedSale> = {}) => ({
  name: kissanCard?.name || customerName || NOT_KNOWN,
  cnic: kissanCard?.cnic || customerCnic || NOT_KNOWN,
  reference: kissanCard?.reference || NOT_KNOWN,
});
