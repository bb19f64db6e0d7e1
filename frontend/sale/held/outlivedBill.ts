/*
 * Compares a held bill with the shop as it is now and gives back a copy without what has gone,
 * plus the names to tell the cashier. Each line is looked up by its variant and that variant's
 * product, the customer by id and name.
 */
import type { HeldOrder } from "../../../shared/records/heldOrder";
import type { CartLine } from "../../../shared/records/sale";
import { isSameArticle } from "../../../shared/shopServer/restoredShop";
import { readAnswers } from "../../core/store/performEvent";

/** A bill that was held before the shop was brought back from a copy, and the names of what is not on it any more. */
export async function outlivedBill(held: HeldOrder): Promise<{ bill: HeldOrder; lost: string[] }> {
  const { account } = held;
  // The answers keep the order of the items, so a place in one list fits the other.
  const areThere = await Promise.all(held.items.map(isStillThere));
  const lost = held.items.filter((_line, place) => !areThere[place]).map(({ name }) => name);
  const { customer } = await readAnswers({ customer: ["pos_customers", account?.customerId] });
  // The same id can belong to somebody else now, so the name decides.
  const isSameCustomer = !account || customer?.name === account.name;
  return {
    bill: {
      ...held,
      items: held.items.filter((_line, place) => areThere[place]),
      account: isSameCustomer ? account : null,
    },
    lost: isSameCustomer ? lost : [...lost, account.name],
  };
}

async function isStillThere(line: CartLine): Promise<boolean> {
  if (line.productId == null) return true;
  const { variant } = await readAnswers({ variant: ["pos_variants", line.productId] });
  const { product } = await readAnswers({ product: ["pos_products", variant?.productId] });
  return isSameArticle(line, variant, product);
}
