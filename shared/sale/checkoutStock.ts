import { clampGodown, dukaanOf, godownOf, isGodownOn } from "../catalogue/godown";
import { isLoose, isValidQuantity, roundQty } from "../money/quantities";
import type { Variant } from "../records/product";
import type { CartLine } from "../records/sale";
import type { GodownConfig } from "../records/settings";
import { Refusal } from "../refusal";

/** The stored variants of these lines, by their ids as text. */
export function soldVariants(variants: readonly Variant[], lines: readonly CartLine[]): Map<string, Variant> {
  // Old rows have texts as ids. Asking for both is quicker than making a text of 20,000 numbers.
  const sold = new Set<unknown>(lines.flatMap(({ productId }) => [productId, String(productId)]));
  return new Map(variants.filter(({ id }) => sold.has(id)).map((variant) => [String(variant.id), variant]));
}

/** The variants that a sale takes stock from, with what is left. Refuses the first line that can't be served. */
export function checkoutStock(
  variants: readonly Variant[],
  lines: readonly CartLine[],
  godown: GodownConfig | undefined,
): Variant[] {
  const stored = soldVariants(variants, lines);
  const serve = isGodownOn(godown) ? withoutServed : withoutSold;
  const left = new Map<string, Variant>();
  for (const line of lines) {
    if (!isValidQuantity(line.quantity, isLoose(line))) throw new Refusal(`Invalid quantity: ${line.name}`);
    if (line.productId == null) continue;
    const id = String(line.productId);
    const variant = left.get(id) ?? stored.get(id);
    if (!variant) throw new Refusal(`Product ${line.name} no longer exists.`);
    left.set(id, serve(variant, line));
  }
  return [...left.values()];
}

function withoutSold(variant: Variant, line: CartLine): Variant {
  const stock = roundQty((variant.stock ?? 0) - roundQty(line.quantity));
  if (!(stock >= 0)) throw new Refusal(`Not enough stock: ${line.name}. Please update the cart.`);
  return clampGodown({ ...variant, stock });
}

/** In a shop with a godown, where a line is served from one of the two. */
function withoutServed(variant: Variant, line: CartLine): Variant {
  const sold = withoutSold(variant, line);
  const quantity = roundQty(line.quantity);
  const inGodown = godownOf(variant);
  if (line.fromGodown) {
    if (quantity > inGodown) throw new Refusal(`Not enough in the godown: ${line.name}. Please update the cart.`);
    return { ...sold, godownStock: roundQty(inGodown - quantity) };
  }
  if (inGodown > 0 && quantity > dukaanOf(variant)) {
    throw new Refusal(
      `Not enough in the shop: ${line.name} (the rest is in the godown — deliver it from there). Please update the cart.`,
    );
  }
  return sold;
}
