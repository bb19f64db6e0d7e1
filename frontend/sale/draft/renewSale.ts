import { sameId } from "../../../shared/ids";
import type { CartLine } from "../../../shared/records/sale";
import { saleAfterCopy } from "../../../shared/shopServer/saleAfterCopy";
import { readJson } from "../../core/settings";
import { sharedRows } from "../../core/store/storeClient";
import type { SaleNow } from "./saleDraft";

/** Which state of the shop the goods here are of; empty while they are copied anew. Null where no server keeps the shop. */
export const goodsHere = () => readJson("mc_goods_of", null);

/**
 * On a counter whose shop was copied anew, a sale that was begun before names goods and a customer by numbers that can mean
 * others now. Answers what the cashier has to know before it is sold, if anything has changed.
 */
export function renewSale(sale: SaleNow): string | undefined {
  const goodsOf = goodsHere();
  if (goodsOf === "" || goodsOf === sale.get("goodsOf")) return undefined;
  sale.set("goodsOf", goodsOf);
  const editing = sale.get("billEditing");
  const cart = sale.get("cart");
  // What stands on a saved bill is the shop's own, and compared when the bill is saved.
  const billed = new Set(editing?.order.items.map(({ cartId }) => cartId));
  const items = cart.filter(({ cartId }) => !billed.has(cartId));
  const before = {
    items,
    brought: sale.get("brought"),
    account: editing ? null : sale.get("account"),
    formerCustomer: sale.get("formerCustomer"),
  };
  const now = saleAfterCopy(before, {
    variant: (id) => sharedRows("pos_variants").find((variant) => sameId(variant.id, id)),
    product: (id) => sharedRows("pos_products").find((product) => sameId(product.id, id)),
    customer: (id) => sharedRows("pos_customers").find((customer) => sameId(customer.id, id)),
  });
  if (now.items === items && now.account === before.account) return undefined;
  const next = new Map(items.map((line, place) => [line, now.items[place] as CartLine]));
  sale.set(
    "cart",
    cart.map((line) => next.get(line) ?? line),
  );
  sale.set("brought", now.brought);
  if (now.account !== before.account) {
    sale.set("account", now.account);
    sale.set("receiving", null);
    sale.set("formerCustomer", now.formerCustomer);
  }
  return sinceCopied(sale);
}

/** What of a sale is not what it was since the shop was brought back from a copy. */
export function sinceCopied({ get }: SaleNow): string | undefined {
  const names = get("billEditing") ? [] : get("cart").flatMap((line) => (line.productId == null ? [line.name] : []));
  const former = get("formerCustomer");
  if (names.length === 0 && !former) return undefined;
  return [
    "The shop was brought back from a copy.",
    names.length > 0 && `Not in it any more, so sold at this price and from no stock: ${names.join(", ")}.`,
    former && `This bill was for ${former.name}: choose the customer again, or sell for cash.`,
  ]
    .filter(Boolean)
    .join(" ");
}
