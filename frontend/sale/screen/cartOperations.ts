import { money } from "../../../shared/money/money";
import { isLoose, LOOSE_STEP, roundQty } from "../../../shared/money/quantities";
import { editLineTrade } from "../../../shared/money/tradeOffer";
import type { CartLine } from "../../../shared/records/sale";
import type { GodownConfig } from "../../../shared/records/settings";
import { priceLine, repriceCart } from "../../../shared/sale/prices";
import { type CatalogueItem, expiryText } from "../../catalogue";
import { DraftStore } from "../../core/posDrafts";
import { showToast } from "../../core/showToast";
import { stillBrought, type TakenOff, takeBack, takenSince, withBrought } from "../cart/brought";
import { cannotSell } from "../cart/cannotSell";
import { addLine, cartIdOf, requested, restoreCartLine, setLineQty, stepLine } from "../cart/lines";
import type { SalePermissions } from "../draft/SaleScreenContext";
import { type SaleDraft, type SaleNow, saleIn } from "../draft/saleDraft";
import { otherBatches } from "../scan/autoBatch";
import { retailPrice } from "../search/productGroups";
import type { LoosePrice } from "../search/weighedQuantity";
import { deliveryOf, shortageOf } from "./godownDelivery";
import { elsewhere, withBatch } from "./otherPlace";

interface Inputs {
  sale: SaleNow;
  /** The catalogue as this sale sees it. */
  products: readonly CatalogueItem[];
  permissions: SalePermissions;
  godown: GodownConfig;
  /** Whether lines have their credit rates now. */
  atCreditRate(): boolean;
  tradeOffers: boolean;
  select(cartId: string): void;
  /** A sale is being saved: its lines stay as they are. */
  isSaving(): boolean;
  /** Runs the work now, or for the next customer when a sale is being saved. */
  whenFree(work: () => void): void;
  /** Says to the cashier what a line didn't take. */
  tell?: Pick<typeof showToast, "info" | "error">;
}

/** What can be tried out before it is done. */
interface Tried {
  addToCart(item: CatalogueItem, qty: number): void;
  setQty(cartId: string, value: number): void;
}

const SILENT = { info: () => undefined, error: () => undefined };

/** What can be done to the lines of the sale. Each works on the cart of its moment. */
export function cartOperations(inputs: Inputs) {
  const { sale, products, permissions, godown, atCreditRate, tradeOffers, select, isSaving, whenFree } = inputs;
  const { tell = showToast } = inputs;
  const lineOf = (cartId: string) => sale.get("cart").find((line) => line.cartId === cartId);
  const itemOf = ({ productId }: CartLine) => products.find(({ id }) => id === productId);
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

  /** Puts so many more of one batch on the bill, as far as there are any; answers how many it lacks. */
  const addBatch = (item: CatalogueItem, qty: number): number => {
    const cartId = cartIdOf(item);
    const before = lineOf(cartId);
    const delivery = godown.enabled ? deliveryOf(item, before) : undefined;
    if (delivery?.fromGodown && !before) {
      const place = godown.name.toLowerCase();
      tell.info(`${item.name}: none in the shop — delivered from the ${place} (${delivery.godownStock} there).`);
    }
    const product = delivery ? { ...item, stock: delivery.stock } : item;
    const cart = addLine(sale.get("cart"), product, qty, sale.get("wholesale"), atCreditRate());
    if (cart) {
      const billed = before ? undefined : sale.get("billEditing")?.order.items.find((line) => line.cartId === cartId);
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
    const kept = sumOf([cartId, ...batches.map(cartIdOf)]);
    // An item that is not on the bill must not leave the shop unnoticed.
    if (kept === 0) tell.error(`${name}: Out of stock`);
    else tell.info(`Only ${kept} in stock for this item.`);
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
    const item = itemOf(line);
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

  const add = (item: CatalogueItem, qty: number, isEntered: boolean): boolean => {
    const problem = cannotSell(item);
    if (problem) {
      const hasOthers = otherBatches(item, products).length > 0;
      tell.error(hasOthers ? `${problem} Other batches can be sold: search for the name.` : problem);
      return false;
    }
    const before = sale.get("cart");
    const lack = addBatch(item, qty);
    const isWhole = addFromOthers({ cartId: cartIdOf(item), name: item.name }, lack, item, isEntered);
    const grown = sale.get("cart").findLast((line) => !before.includes(line));
    select(grown?.cartId ?? cartIdOf(item));
    sale.set("leftView", "cart");
    return isWhole;
  };

  /** The cart as it would be after a change, which is not made. */
  const tried = (change: (lines: Tried) => void): readonly CartLine[] => {
    const trial = saleIn(new DraftStore());
    for (const key of ["cart", "brought", "wholesale", "billEditing"] as const) trial.set(key, sale.get(key));
    change(
      cartOperations({ ...inputs, sale: trial, select: () => undefined, whenFree: (work) => work(), tell: SILENT }),
    );
    return trial.get("cart");
  };

  return {
    /**
     * Answers whether as much of it is on the bill as was asked for, or waits for the next one. A quantity that somebody
     * has entered can be corrected on its line, also where it took from other batches.
     */
    addToCart(item: CatalogueItem, qty = 1, isEntered = qty !== 1): boolean {
      if (!permissions.canEditCart) return false;
      // At once, so that the next scan finds an empty box.
      sale.set("cartSearch", "");
      let isWhole = true;
      whenFree(() => {
        isWhole = add(item, qty, isEntered);
      });
      return isWhole;
    },

    /** Takes a line off the bill, with what its quantity has brought from other batches. */
    takeOff(cartId: string): TakenOff {
      const before = goods();
      takeBackOf(cartId);
      const { cart, brought } = goods();
      setGoods({ cart: cart.filter((line) => line.cartId !== cartId), brought });
      // Whatever comes into the empty cart may be the next customer's. A saved bill keeps its tax.
      const wasExempt = sale.get("cart").length === 0 && !sale.get("cartTaxEnabled") && !sale.get("billEditing");
      if (wasExempt) sale.set("cartTaxEnabled", true);
      return { ...takenSince(before, goods()), wasExempt };
    },

    /** Puts what was taken off back where it was, at the price that it has in the sale as it is now. */
    putBack({ lines, brought, wasExempt }: TakenOff): void {
      if (wasExempt && sale.get("cart").length === 0) sale.set("cartTaxEnabled", false);
      for (const { line, place } of lines) {
        // A saved bill keeps the rates that it was made with.
        const priced = sale.get("billEditing") ? line : priceLine(line, sale.get("wholesale"), atCreditRate());
        const wanted = roundQty((lineOf(line.cartId)?.quantity ?? 0) + line.quantity);
        sale.set("cart", (cart) => restoreCartLine(cart, priced, place));
        const back = lineOf(line.cartId);
        if (back && back.quantity < wanted) tell.info(shortageOf(back, godown));
      }
      setGoods({ cart: sale.get("cart"), brought: brought.reduce(withBrought, sale.get("brought")) });
    },

    updateQty(cartId: string, change: 1 | -1): void {
      const before = lineOf(cartId);
      if (!before || !permissions.canEditCart || isSaving()) return;
      const step = isLoose(before) ? LOOSE_STEP : 1;
      if (change > 0) {
        sale.set("cart", (cart) => stepLine(cart, cartId, 1));
        if (lineOf(cartId) === before) addFromOthers(before, step, itemOf(before), true);
        return;
      }
      const left = step - takeBackOf(cartId, step);
      if (left > 0) setGoods({ ...goods(), cart: stepLine(sale.get("cart"), cartId, -left / step) });
    },

    /**
     * Answers the quantity that the line keeps. It takes the place of all that was entered for the line before. More than
     * its batch has means the item in all its batches, so that the same quantity can be typed twice. With `inAll` it
     * always does, and so does the answer.
     */
    setQty(cartId: string, value: number, inAll = false): number {
      const before = lineOf(cartId);
      if (!before) return 1;
      if (!permissions.canEditCart || isSaving()) return before.quantity;
      const wanted = value > 0 && Number.isFinite(value) ? requested(before, value) : 0;
      if (wanted === 0) return before.quantity;
      if (wanted !== roundQty(value)) tell.info(`${before.name} is sold whole: ${wanted}, not ${value}.`);
      // What another line has brought here is this line's own from now on.
      const brought = sale.get("brought").filter(({ from }) => from !== cartId);
      setGoods({ cart: setLineQty(sale.get("cart"), cartId, wanted), brought });
      const kept = lineOf(cartId)?.quantity ?? 1;
      const rest = lacking(kept, wanted);
      if (inAll || rest > 0) {
        const ofAll = holdOthersAt(before, rest);
        return inAll ? ofAll : kept;
      }
      takeBackOf(cartId);
      return kept;
    },

    /** The cart as it will be once a quantity that is still being typed counts, other batches included. */
    asTyped({ cartId, quantity }: NonNullable<SaleDraft["typedQuantity"]>): readonly CartLine[] {
      return tried(({ setQty }) => setQty(cartId, quantity));
    },

    /** What more of an item costs here: its line keeps its price, a new one gets that of the sale, each batch its own. */
    priceOf(item: CatalogueItem): LoosePrice {
      const cart = sale.get("cart");
      const withMore = (quantity: number) => tried(({ addToCart }) => addToCart(item, quantity));
      const one = withMore(1);
      const line = one.find(({ cartId }) => cartId === cartIdOf(item)) ?? one.find((each) => !cart.includes(each));
      return {
        rate: line?.price ?? retailPrice(item),
        costOf: (quantity) => money(worthOf(withMore(quantity)) - worthOf(cart)),
      };
    },

    setLineGodown(cartId: string, fromGodown: boolean): void {
      const line = lineOf(cartId);
      if (!line || line.fromGodown === fromGodown || isSaving()) return;
      const { batch, stock } = elsewhere(line, sale.get("cart"), products);
      if (stock < line.quantity) tell.error(shortageOf({ ...line, fromGodown, stock }, godown));
      else if (batch) changeBatch(line, batch, fromGodown);
      else replaceLine({ ...line, fromGodown, stock });
    },

    /** What a line can be delivered with from where it doesn't come from now. */
    stockElsewhere: (line: CartLine): number => elsewhere(line, sale.get("cart"), products).stock,

    trade(cartId: string, value: number, mode: "pkr" | "percent"): void {
      const line = lineOf(cartId);
      if (!line || !tradeOffers || !permissions.canApplyTradeDiscount || isSaving()) return;
      const [amount, percent] = mode === "percent" ? [0, value] : [value, undefined];
      // A saved bill keeps the rates that it was made with.
      if (sale.get("billEditing")) {
        replaceLine(editLineTrade(line, amount, percent));
      } else {
        replaceLine({ ...line, tradeDiscount: amount, tradeDiscountPercent: percent });
        sale.set("cart", (cart) => repriceCart(cart, sale.get("wholesale"), atCreditRate()));
      }
    },
  };
}

/** What was taken off a saved bill comes back to it at the price that the customer had. */
const atBilledRate = (line: CartLine, billed: CartLine | undefined): CartLine =>
  billed ? { ...billed, quantity: line.quantity, stock: line.stock } : line;

const worthOf = (cart: readonly CartLine[]): number => cart.reduce((sum, line) => sum + line.price * line.quantity, 0);

const lacking = (kept: number, wanted: number): number => Math.max(0, roundQty(wanted - kept));

const batchName = ({ batch, expiry }: CatalogueItem): string =>
  batch ? `batch ${batch}` : `the batch ${expiryText(expiry) || "without an expiry date"}`;
