import { roundQty } from "../../../shared/money/quantities";
import type { CartLine } from "../../../shared/records/sale";
import type { GodownConfig } from "../../../shared/records/settings";
import { priceLine } from "../../../shared/sale/prices";
import { type CatalogueItem, expiryText, itemOfId } from "../../catalogue";
import type { showToast } from "../../core/showToast";
import type { SaleNow } from "../draft/saleDraft";
import { otherBatches } from "../scan/autoBatch";
import { noteRefused } from "../scan/refusedGoods";
import { stillBrought, takeBack, withBrought } from "./brought";
import { outOfStock } from "./cannotSell";
import { deliveryOf, withBatch } from "./godownDelivery";
import { addLine, cartIdOf, requested } from "./lines";

export interface BatchInputs {
  sale: SaleNow;
  /** The catalogue as this sale sees it. */
  products: readonly CatalogueItem[];
  godown: GodownConfig;
  /** Whether lines have their credit rates now. */
  atCreditRate(): boolean;
  select(cartId: string): void;
  /** Says to the cashier what a line didn't take. */
  tell: Pick<typeof showToast, "info" | "error">;
}

/** An item's batches have a line each. What one of them lacks comes from the next. */
export function batchLines({ sale, products, godown, atCreditRate, select, tell }: BatchInputs) {
  const lineOf = (cartId: string) => sale.get("cart").find((line) => line.cartId === cartId);
  /** How much there is on these lines together. */
  const sumOf = (cartIds: readonly string[]) =>
    roundQty(cartIds.reduce((sum, cartId) => sum + (lineOf(cartId)?.quantity ?? 0), 0));
  const replaceLine = (changed: CartLine) =>
    sale.set("cart", (cart) => cart.map((line) => (line.cartId === changed.cartId ? changed : line)));

  const goods = () => ({ cart: sale.get("cart"), brought: sale.get("brought") });
  /** Whatever makes a line smaller ends with this. */
  const setGoods = ({ cart, brought }: ReturnType<typeof goods>) => {
    sale.set("cart", cart);
    sale.set("brought", stillBrought({ cart, brought }));
  };
  /** Takes what a line has brought from other batches off the bill, or so much of it; answers how much that was. */
  const takeBackOf = (cartId: string, most = Number.POSITIVE_INFINITY): number => {
    const { taken, ...left } = takeBack(goods(), cartId, most);
    if (taken > 0) setGoods(left);
    return taken;
  };

  /** The line as it was on the bill that is edited. */
  const billedLine = (cartId: string) => sale.get("billEditing")?.order.items.find((line) => line.cartId === cartId);

  /**
   * Puts so many more of one batch on the bill, as far as there are any; answers how many it lacks. Its line stays where
   * it is served from, unless it is said where from.
   */
  const addBatch = (item: CatalogueItem, qty: number, from?: Pick<CartLine, "fromGodown">): number => {
    const cartId = cartIdOf(item);
    const before = lineOf(cartId);
    const delivery = godown.enabled ? deliveryOf(item, from ?? before) : undefined;
    if (delivery?.fromGodown && !before && !from) {
      const place = godown.name.toLowerCase();
      tell.info(`${item.name}: none in the shop — delivered from the ${place} (${delivery.godownStock} there).`);
    }
    const product = delivery ? { ...item, stock: delivery.stock } : item;
    const cart = addLine(sale.get("cart"), product, qty, sale.get("wholesale"), atCreditRate());
    if (cart) {
      const billed = before ? undefined : billedLine(cartId);
      sale.set(
        "cart",
        cart.map((line) => (line.cartId === cartId ? { ...atBilledRate(line, billed), ...delivery } : line)),
      );
    }
    const kept = lineOf(cartId)?.quantity ?? 0;
    return lacking(kept, (before?.quantity ?? 0) + requested(product, qty));
  };

  /**
   * Takes what a line lacks from the next batches of its item, and says what even they don't have. Answers whether that
   * is nothing. What was entered as a quantity belongs to the line; what was scanned piece by piece lies on the counter.
   */
  const addFromOthers = (
    { cartId, name }: Pick<CartLine, "cartId" | "name">,
    lack: number,
    item: CatalogueItem | undefined,
    isEntered: boolean,
  ) => {
    if (lack <= 0) return true;
    const batches = item ? otherBatches(item, products) : [];
    let left = lack;
    let by = lineOf(cartId)?.cartId;
    for (const batch of batches) {
      const from = cartIdOf(batch);
      const isNew = !lineOf(from);
      const quantity = roundQty(left - addBatch(batch, left));
      if (quantity === 0) continue;
      left = roundQty(left - quantity);
      if (isNew) tell.info(`${name}: ${quantity} from ${batchName(batch)}.`);
      // A batch that is sold out has no line: the first that isn't has the quantity then.
      by ??= from;
      if (isEntered && by !== from) sale.set("brought", withBrought(sale.get("brought"), { by, from, quantity }));
      if (left === 0) return true;
    }
    const lines = [cartId, ...batches.map(cartIdOf)];
    const there = roundQty(lines.map(lineOf).reduce((sum, line) => sum + (line ? coveredOf(line) : 0), 0));
    // What is not on the bill must not leave the shop unnoticed.
    noteRefused(sale, { name, lines, quantity: left, why: there === 0 ? "out of stock" : `only ${there} in stock` });
    if (there === 0) tell.error(outOfStock(name));
    else tell.info(`Only ${there} in stock for this item.`);
    return false;
  };

  /** Whether a line has brought goods that others have bought since, or that have expired, as on a bill that was held. */
  const hasLost = (cartId: string, sellable: readonly string[]) =>
    sale.get("brought").some(({ by, from }) => {
      const { quantity = 0, stock = quantity } = lineOf(from) ?? {};
      return by === cartId && (!sellable.includes(from) || quantity > stock);
    });

  /**
   * Lets the other batches of a line's item be on the bill with so many in all: the last ones give way first. Answers how
   * much of the item there is then.
   */
  const holdOthersAt = (line: CartLine, rest: number): number => {
    const item = itemOfId(products, line.productId);
    const others = item ? otherBatches(item, products).map(cartIdOf) : [];
    const all = [line.cartId, ...others];
    if (hasLost(line.cartId, others)) takeBackOf(line.cartId);
    let tooMany = roundQty(sumOf(others) - rest);
    if (tooMany <= 0) {
      addFromOthers(line, -tooMany, item, true);
      return sumOf(all);
    }
    tooMany = roundQty(tooMany - takeBackOf(line.cartId, tooMany));
    for (const other of others.reverse().map(lineOf)) {
      if (!other || tooMany === 0) continue;
      const quantity = Math.max(0, roundQty(other.quantity - tooMany));
      tooMany = roundQty(tooMany - (other.quantity - quantity));
      if (quantity > 0) replaceLine({ ...other, quantity });
      else sale.set("cart", (cart) => cart.filter((each) => each !== other));
    }
    setGoods(goods());
    // What lies on the counter may have been scanned, batch by batch.
    tell.info(`${line.name}: ${sumOf(all)} in all its batches together.`);
    return sumOf(all);
  };

  /** Puts another batch in the place of a line's own. */
  const changeBatch = (line: CartLine, batch: CatalogueItem, fromGodown: boolean): void => {
    const changed = priceLine(withBatch(line, batch, fromGodown), sale.get("wholesale"), atCreditRate());
    const idNow = (cartId: string) => (cartId === line.cartId ? changed.cartId : cartId);
    sale.set("cart", (cart) => cart.map((each) => (each.cartId === line.cartId ? changed : each)));
    sale.set("brought", (brought) => brought.map((each) => ({ ...each, by: idNow(each.by), from: idNow(each.from) })));
    select(changed.cartId);
    tell.info(`${line.name}: ${line.quantity} from ${batchName(batch)}.`);
  };

  return {
    lineOf,
    billedLine,
    sumOf,
    replaceLine,
    goods,
    setGoods,
    takeBackOf,
    addBatch,
    addFromOthers,
    holdOthersAt,
    changeBatch,
  };
}

/** What was taken off a saved bill comes back to it at the price that the customer had. */
const atBilledRate = (line: CartLine, billed: CartLine | undefined): CartLine =>
  billed ? { ...billed, quantity: line.quantity, stock: line.stock } : line;

/** How much of a line there is. After a night on hold that can be less than what is on the bill. */
const coveredOf = ({ quantity, stock = quantity }: CartLine): number => Math.min(quantity, Math.max(0, stock));

export const lacking = (kept: number, wanted: number): number => Math.max(0, roundQty(wanted - kept));

const batchName = ({ batch, expiry }: CatalogueItem): string =>
  batch ? `batch ${batch}` : `the batch ${expiryText(expiry) || "without an expiry date"}`;
