import { WHERE_STOCK_IS_ENTERED } from "../../../shared/catalogue/stockStatus";
import { formatQty, roundQty } from "../../../shared/money/quantities";
import type { CartLine } from "../../../shared/records/sale";
import type { GodownConfig } from "../../../shared/records/settings";
import { retailRate } from "../../../shared/sale/prices";
import { type CatalogueItem, dukaanOf, godownOf, type ScaleLabel } from "../../catalogue";
import { otherBatches } from "../scan/autoBatch";
import { deliveryOf } from "./godownDelivery";
import { cartIdOf } from "./lines";

/** What a label says at the price of the line that the packet comes on, which may be older than the catalogue's. */
export function packedQuantity({ weighed = 1, rupees = 0 }: ScaleLabel, line: CartLine | undefined): number {
  const rate = line ? retailRate(line) : 0;
  return rupees > 0 && rate > 0 ? roundQty(rupees / rate) : weighed;
}

interface Sale {
  cart: readonly CartLine[];
  products: readonly CatalogueItem[];
  godown: GodownConfig;
  /** A saved bill's goods have left from where it says. */
  isEditing: boolean;
}

/** How much of a packet is billed. */
interface Fitting {
  quantity: number;
  /** The batch whose line has to be served from the other place for it. */
  moved?: { batch: CatalogueItem; fromGodown: boolean };
}

/**
 * Where a packet that a scale has weighed fits on the bill: sealed as it is, it is sold whole or not at all. Else the
 * sentence that refuses it.
 */
export function fitPacket(item: CatalogueItem, quantity: number, sale: Sale): Fitting | string {
  const { cart, products, godown, isEditing } = sale;
  const batches = [item, ...otherBatches(item, products)].map((batch) => {
    const line = cart.find(({ cartId }) => cartId === cartIdOf(batch));
    const { fromGodown } = deliveryOf(batch, line);
    return { batch, onBill: line?.quantity ?? 0, isFixed: isEditing && line !== undefined, fromGodown };
  });
  type Batch = (typeof batches)[number];
  const sumOf = (leftOf: (batch: Batch) => number) =>
    roundQty(batches.reduce((sum, batch) => sum + Math.max(0, leftOf(batch)), 0));
  const leftIn = (inGodown: boolean) => (each: Batch) =>
    (inGodown ? godownOf : dukaanOf)(each.batch) - (each.fromGodown === inGodown ? each.onBill : 0);

  if (!godown.enabled) {
    const left = sumOf(({ batch, onBill }) => batch.stock - onBill);
    return isWhole(left, quantity) ? { quantity: Math.min(left, quantity) } : tooLittle(item, quantity, [[left, ""]]);
  }
  const left = sumOf((each) => leftIn(each.fromGodown)(each));
  if (isWhole(left, quantity)) return { quantity: Math.min(left, quantity) };
  for (const { batch, onBill, isFixed, fromGodown } of batches) {
    const elsewhere = roundQty((fromGodown ? dukaanOf : godownOf)(batch) - onBill);
    if (isFixed || !isWhole(elsewhere, quantity)) continue;
    return { quantity: Math.min(elsewhere, quantity), moved: { batch, fromGodown: !fromGodown } };
  }
  return tooLittle(item, quantity, [
    [sumOf(leftIn(false)), " in the shop"],
    [sumOf(leftIn(true)), ` in the ${godown.name.toLowerCase()}`],
  ]);
}

/** Labels are rounded, so that a hundredth of the packet may be missing. */
const isWhole = (left: number, quantity: number): boolean => left > 0 && roundQty((quantity - left) * 100) <= quantity;

function tooLittle(item: CatalogueItem, quantity: number, left: readonly (readonly [number, string])[]): string {
  const weight = (amount: number) => formatQty(amount, item.unit || "Kg", true);
  const there = left.filter(([amount]) => amount > 0).map(([amount, place]) => `${weight(amount)}${place}`);
  const rest = there.length > 0 ? `only ${there.join(" and ")} is left` : "none is left";
  return `${item.name}: the packet has ${weight(quantity)}, but ${rest}. ${WHERE_STOCK_IS_ENTERED}`;
}
