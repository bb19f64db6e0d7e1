import type { Brought, FormerCustomer } from "../records/heldOrder";
import type { Customer } from "../records/party";
import type { ProductHeader, Variant } from "../records/product";
import type { CartLine } from "../records/sale";
import { isSameArticle, isSameCustomer } from "./restoredShop";

/** A sale that nobody has completed yet: on hold, or on the screen. */
interface OpenSale<Account> {
  items: readonly CartLine[];
  brought: readonly Brought[];
  account: Account | null;
  formerCustomer: FormerCustomer | null;
}

/** The goods and customers as they are now. */
interface ShopNow {
  variant(id: number): Variant | undefined;
  product(id: Variant["productId"]): ProductHeader | undefined;
  customer(id: string): Customer | undefined;
}

/**
 * A sale that was begun before the goods here were replaced by those of a restored copy, which may have given their numbers
 * to others. Goods that are another article now lie on the counter all the same: they keep their name and price, and come
 * from no stock. Whose account the bill goes on, a person has to say again.
 */
export function saleAfterCopy<Account extends { customerId: string; name: string; phone: string; credit: boolean }>(
  sale: OpenSale<Account>,
  shop: ShopNow,
): OpenSale<Account> {
  const { items, brought, account } = sale;
  const others = new Set(items.filter((line) => !isStillThere(line, shop)).map(({ cartId }) => cartId));
  const isElsewhere = account && !isSameCustomer(account, shop.customer(account.customerId));
  return {
    ...sale,
    ...(others.size > 0 && {
      items: items.map((line) => (others.has(line.cartId) ? withoutArticle(line) : line)),
      brought: brought.filter(({ by, from }) => !others.has(by) && !others.has(from)),
    }),
    ...(isElsewhere && { account: null, formerCustomer: { name: account.name, credit: account.credit } }),
  };
}

function isStillThere(line: CartLine, shop: ShopNow): boolean {
  if (line.productId == null) return true;
  const variant = shop.variant(line.productId);
  return isSameArticle(line, variant, variant && shop.product(variant.productId));
}

/** Under its old `cartId`, more of the article that has its number now would be added to it. */
const withoutArticle = ({ stock: _, dukaanStock: _shop, godownStock: _godown, ...line }: CartLine): CartLine => ({
  ...line,
  cartId: `${line.cartId} ${line.name}`,
  productId: null,
});
