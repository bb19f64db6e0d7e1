import type { CatalogueItem } from "../../catalogue";
import { cannotSell } from "../cart/cannotSell";
import type { ScanResult } from "./resolveScan";

/** Why a scale's label says nothing that could be billed, or undefined. */
export function whyNoPacket({ product, qty, label }: ScanResult): string | undefined {
  if (!label) return undefined;
  const { name, unit, loose } = product;
  if (label.weighed !== undefined) {
    return qty === 1 ? undefined : `${name}: scan each packet, for each has its own weight.`;
  }
  return loose
    ? (cannotSell(product) ??
        `${name} is sold by ${unit}, which the scale's label can't say. Search for its name and enter how much it is.`)
    : undefined;
}

/** What the cashier reads of goods that a scale has weighed, though they are sold by the piece. */
export const soldWhole = ({ name }: CatalogueItem, qty: number): string =>
  `${name} is sold whole: the label counts as ${qty}. If there are more, change the quantity.`;
