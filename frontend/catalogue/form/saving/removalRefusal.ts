/*
 * Checks the reasons in a fixed order and returns the first that applies: the way the form was
 * opened, the shop server, the user's rights, then the goods themselves.
 */
import { LAST_VARIANT, STOCK_LEFT } from "../../../../shared/events/product";
import type { Variant } from "../../../../shared/records/product";
import type { Auth } from "../../../core/auth";
import type { VariantRow } from "../formTypes";

/** Why a row can't be taken off the form; undefined when it can. One that was never saved always can. */
export function removalRefusal(
  { id }: VariantRow,
  rows: readonly VariantRow[],
  catalogue: readonly Variant[],
  { variantOnly, isShared, canFeature }: Pick<Auth, "isShared" | "canFeature"> & { variantOnly: boolean },
): string | undefined {
  if (id === undefined) return undefined;
  if (variantOnly) return "Open the master product to delete variants.";
  if (isShared) return "Shop-server variants are removed from the Products list (By Variant).";
  if (!canFeature("Products", "delete")) return "You do not have permission to delete variants.";
  // Unsaved rows don't count: with one saved row and two new ones, the saved one has to stay.
  if (rows.every((row) => row.id === undefined || row.id === id)) return LAST_VARIANT;
  // Stock comes from the catalogue, not from the text typed in the row.
  const stock = catalogue.find((variant) => variant.id === id)?.stock ?? 0;
  return stock > 0 ? STOCK_LEFT : undefined;
}
