/*
 * Works out what is left of each sold variant, without saving anything. Lines are served in order
 * and each takes from what earlier lines have left, so a product on several lines is counted
 * together. The answer holds changed copies; the variants passed in stay as they were.
 */
import { dukaanOf, godownOf } from "../../../shared/catalogue/godown";
import { isLoose, isValidQuantity, roundQty } from "../../../shared/money/quantities";
import type { Variant } from "../../../shared/records/product";
import type { CartLine } from "../../../shared/records/sale";
import { Refusal } from "../../../shared/refusal";

/** The variants that a sale takes stock from, with what is left. Refuses the first line that can't be served. */
export function checkoutStock(variants: readonly Variant[], lines: readonly CartLine[]): Variant[] {
  // Old rows have texts as ids. Asking for both is quicker than making a text of 20,000 numbers.
  const sold = new Set<unknown>(lines.flatMap(({ productId }) => [productId, String(productId)]));
  const stored = new Map(variants.filter(({ id }) => sold.has(id)).map((variant) => [String(variant.id), variant]));

  const left = new Map<string, Variant>();
  for (const line of lines) {
    if (!isValidQuantity(line.quantity, isLoose(line))) throw new Refusal(`Invalid quantity: ${line.name}`);
    if (line.productId == null) continue;
    const id = String(line.productId);
    // With 5 in stock and two lines of 3, the second line finds 2 and is refused.
    const variant = left.get(id) ?? stored.get(id);
    if (!variant) throw new Refusal(`Product ${line.name} no longer exists.`);
    left.set(id, withoutSold(variant, line));
  }
  return [...left.values()];
}

function withoutSold(variant: Variant, line: CartLine): Variant {
  const quantity = roundQty(line.quantity);
  const stock = roundQty((variant.stock ?? 0) - quantity);
  // Put this way round, a stock that is NaN is refused too.
  if (!(stock >= 0)) throw new Refusal(`Not enough stock: ${line.name}. Please update the cart.`);

  const inGodown = godownOf(variant);
  if (line.fromGodown) {
    if (quantity > inGodown) throw new Refusal(`Not enough in the godown: ${line.name}. Please update the cart.`);
    // The stock counts both places, so both figures fall: 10 with 6 in the godown become 7 with 3
    // after 3 are sold.
    return { ...variant, stock, godownStock: roundQty(inGodown - quantity) };
  }
  if (inGodown > 0 && quantity > dukaanOf(variant)) {
    throw new Refusal(
      `Not enough in the shop: ${line.name} (the rest is in the godown — deliver it from there). Please update the cart.`,
    );
  }
  return { ...variant, stock };
}
