import { roundQty } from "../money/quantities";
import type { Variant } from "../records/product";
import type { GodownConfig } from "../records/settings";

type Stocked = Pick<Variant, "stock" | "godownStock">;

/** Whether the shop keeps a godown, by what is stored under `godown_settings`. Without one, everything lies in the shop. */
export const isGodownOn = (settings: GodownConfig | undefined): boolean => settings?.enabled === true;

/**
 * The part of a variant's stock that lies in the godown. Not every change of the stock lowers the stored part, so that
 * it counts only as far as there is stock.
 */
export function godownOf({ stock, godownStock }: Stocked): number {
  return Math.max(0, Math.min(roundQty(godownStock || 0), stock || 0));
}

/** The part of a variant's stock that lies in the shop. */
export function dukaanOf(variant: Stocked): number {
  return Math.max(0, roundQty((variant.stock || 0) - godownOf(variant)));
}

/** After a change of the stock: no more lies in the godown than there is. Changes the given record, a copy of the stored one. */
export function clampGodown<Row extends Stocked>(variant: Row): Row {
  const { stock, godownStock } = variant;
  if (godownStock != null && godownStock > stock) variant.godownStock = Math.max(0, roundQty(stock));
  return variant;
}

/** The record without a part in the godown: all of its stock lies in the shop. */
export function withoutGodown<Row extends Stocked>({ godownStock: _, ...variant }: Row): Omit<Row, "godownStock"> {
  return variant;
}
