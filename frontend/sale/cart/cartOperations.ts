import { money } from "../../../shared/money/money";
import { isLoose, LOOSE_STEP, roundQty } from "../../../shared/money/quantities";
import { editLineTrade } from "../../../shared/money/tradeOffer";
import type { CartLine } from "../../../shared/records/sale";
import { priceLine, repriceCart } from "../../../shared/sale/prices";
import { type CatalogueItem, itemOfId, type ScaleLabel } from "../../catalogue";
import { DraftStore } from "../../core/posDrafts";
import { showToast } from "../../core/showToast";
import { soldWhole } from "../../core/text/soldWhole";
import { areGoodsGone, endGoods, resumeGoods } from "../draft/emptiedCart";
import type { SalePermissions } from "../draft/SaleScreenContext";
import { type SaleDraft, saleIn } from "../draft/saleDraft";
import { otherBatches, stockOfBatches } from "../scan/autoBatch";
import { forgetRefused, forgetSettled, noteRefused } from "../scan/refusedGoods";
import { retailPrice } from "../search/productGroups";
import type { LoosePrice } from "../search/weighedQuantity";
import { type BatchInputs, batchLines, lacking } from "./batchLines";
import { type TakenOff, takenSince, withBrought } from "./brought";
import { cannotSell, whyRefused } from "./cannotSell";
import { elsewhere } from "./godownDelivery";
import { howToSellPart } from "./howToSellPart";
import { shortageOf } from "./lineStock";
import { cartIdOf, requested, restoreCartLine, setLineQty, stepLine } from "./lines";
import { fitPacket, packedQuantity } from "./packets";

interface Inputs extends Omit<BatchInputs, "tell"> {
  permissions: SalePermissions;
  tradeOffers: boolean;
  /** A sale is being saved: its lines stay as they are. */
  isSaving(): boolean;
  /** Runs the work now, or for the next customer when a sale is being saved. */
  whenFree(work: () => void): void;
  tell?: BatchInputs["tell"];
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
  const lines = batchLines({ sale, products, godown, atCreditRate, select, tell });
  const { lineOf, replaceLine, goods, setGoods, takeBackOf } = lines;

  /** The line has another quantity, or is no more. */
  const forgetUnread = (cartId: string, isTakenOff = false) => {
    // Another list draws the boxes of all lines again, and there is hardly ever something in it.
    if (sale.get("unread").length === 0) return;
    sale.set("unread", (all) => all.filter((each) => each.cartId !== cartId || (!isTakenOff && each.box === "trade")));
  };

  /** Does it, and goes to the line that has grown. What can't be sold at all is said instead. */
  const addWith = (item: CatalogueItem, quantity: number, addGoods: () => boolean): boolean => {
    const problem = cannotSell(item);
    if (problem) {
      const others = otherBatches(item, products);
      tell.error(others.length > 0 ? `${problem} Other batches can be sold: search for the name.` : problem);
      noteRefused(sale, { name: item.name, lines: [item, ...others].map(cartIdOf), quantity, why: whyRefused(item) });
      // A quantity that is typed next is not for the line before.
      select("");
      return false;
    }
    const before = sale.get("cart");
    const isWhole = addGoods();
    forgetSettled(sale);
    const grown = sale.get("cart").findLast((line) => !before.includes(line));
    select(grown?.cartId ?? cartIdOf(item));
    sale.set("leftView", "cart");
    return isWhole;
  };

  /** Says that another quantity counts than the one that was asked for, and how a part could be sold. */
  const sayWhole = (sold: CartLine | CatalogueItem, asked: number, item: CatalogueItem | undefined): void => {
    const counted = requested(sold, asked);
    if (counted === roundQty(asked)) return;
    tell.info([soldWhole(sold.name, counted, asked), item && howToSellPart(item, products)].filter(Boolean).join(" "));
  };

  const add = (item: CatalogueItem, qty: number, isEntered: boolean): boolean => {
    const lack = lines.addBatch(item, qty);
    return lines.addFromOthers({ cartId: cartIdOf(item), name: item.name }, lack, item, isEntered);
  };

  const addPacked = (item: CatalogueItem, label: ScaleLabel): boolean => {
    const cartId = cartIdOf(item);
    const packed = packedQuantity(label, lineOf(cartId) ?? lines.billedLine(cartId));
    if (!item.loose) return add(item, packed, false);
    const isEditing = sale.get("billEditing") !== null;
    const fitting = fitPacket(item, packed, { cart: sale.get("cart"), products, godown, isEditing });
    // Another packet doesn't take its place.
    const packet = `${cartId} ${packed}`;
    if (typeof fitting === "string") {
      tell.error(fitting);
      noteRefused(sale, { name: item.name, lines: [packet], quantity: packed, why: "too little in stock" });
      return false;
    }
    forgetRefused(sale, packet);
    const { quantity, moved } = fitting;
    if (!moved) return add(item, quantity, false);
    lines.addBatch(moved.batch, quantity, moved);
    const [here, there] = moved.fromGodown ? ["shop", godown.name.toLowerCase()] : [godown.name.toLowerCase(), "shop"];
    tell.info(`${item.name}: too little in the ${here}. All of it is delivered from the ${there}.`);
    return true;
  };

  /** Answers what the work does, or true where it waits for the next customer. */
  const whenServed = (work: () => boolean): boolean => {
    if (!permissions.canEditCart) return false;
    // At once, so that the next scan finds an empty box.
    sale.set("cartSearch", "");
    let isWhole = true;
    whenFree(() => {
      isWhole = work();
    });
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
    addToCart: (item: CatalogueItem, qty = 1, isEntered = qty !== 1): boolean =>
      whenServed(() =>
        addWith(item, qty, () => {
          sayWhole(item, qty, item);
          return add(item, qty, isEntered);
        }),
      ),

    /** The same for a packet that a scale has weighed: it comes on the bill whole, or not at all. */
    addPacket: (item: CatalogueItem, label: ScaleLabel): boolean =>
      whenServed(() => addWith(item, 1, () => addPacked(item, label))),

    /**
     * Takes a line off the bill, with what its quantity has brought from other batches. Where only its own batch can't be
     * sold any more, as on a bill that was held overnight, the others are still on the counter.
     */
    takeOff(cartId: string): TakenOff {
      const before = goods();
      forgetUnread(cartId, true);
      const item = itemOfId(products, lineOf(cartId)?.productId ?? null);
      if (item && !cannotSell(item)) takeBackOf(cartId);
      const { cart, brought } = goods();
      setGoods({ cart: cart.filter((line) => line.cartId !== cartId), brought });
      // A saved bill stays whose it is, with its discount and its tax.
      const isOver = !sale.get("billEditing") && areGoodsGone(sale, before.cart);
      return { ...takenSince(before, goods()), ended: isOver ? endGoods(sale) : undefined };
    },

    /** Puts what was taken off back where it was, at the price that it has in the sale as it is now. */
    putBack({ lines, brought, ended }: TakenOff): void {
      if (ended) resumeGoods(sale, ended);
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
      forgetUnread(cartId);
      const step = isLoose(before) ? LOOSE_STEP : 1;
      if (change > 0) {
        sale.set("cart", (cart) => stepLine(cart, cartId, 1));
        if (lineOf(cartId) === before) lines.addFromOthers(before, step, itemOfId(products, before.productId), true);
        return;
      }
      const left = step - takeBackOf(cartId, step);
      forgetRefused(sale, cartId);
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
      forgetUnread(cartId);
      forgetRefused(sale, cartId);
      sayWhole(before, value, itemOfId(products, before.productId));
      // What another line has brought here is this line's own from now on.
      const brought = sale.get("brought").filter(({ from }) => from !== cartId);
      setGoods({ cart: setLineQty(sale.get("cart"), cartId, wanted), brought });
      const kept = lineOf(cartId)?.quantity ?? 1;
      const rest = lacking(kept, wanted);
      if (inAll || rest > 0) {
        const ofAll = lines.holdOthersAt(before, rest);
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
      const onBill = lines.sumOf([item, ...otherBatches(item, products)].map(cartIdOf));
      const line = one.find(({ cartId }) => cartId === cartIdOf(item)) ?? one.find((each) => !cart.includes(each));
      const rate = line?.price ?? retailPrice(item);
      const stock = Math.max(0, roundQty(stockOfBatches(item, products) - onBill));
      // The cart takes no more than there is, and the customer asks what 170 kg would cost.
      const costOfMissing = (quantity: number) => Math.max(0, quantity - stock) * rate;
      return {
        unit: item.unit || "Kg",
        rate,
        costOf: (quantity) => money(worthOf(withMore(quantity)) - worthOf(cart) + costOfMissing(quantity)),
        stock,
        onBill,
      };
    },

    setLineGodown(cartId: string, fromGodown: boolean): void {
      const line = lineOf(cartId);
      if (!line || line.fromGodown === fromGodown || isSaving()) return;
      const { batch, stock } = elsewhere(line, sale.get("cart"), products);
      if (stock < line.quantity) tell.error(shortageOf({ ...line, fromGodown, stock }, godown));
      else if (batch) lines.changeBatch(line, batch, fromGodown);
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

const worthOf = (cart: readonly CartLine[]): number => cart.reduce((sum, line) => sum + line.price * line.quantity, 0);
