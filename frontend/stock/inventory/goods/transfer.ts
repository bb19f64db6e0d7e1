import { isLoose, roundQty } from "../../../../shared/money/quantities";
import { Refusal } from "../../../../shared/refusal";
import { type CatalogueItem, dukaanOf } from "../../../catalogue";

export type Place = "shop" | "godown";

/** What stands in the form, as it was typed. */
export interface TypedTransfer {
  itemId: string;
  from: Place;
  to: Place;
  quantity: string;
  note: string;
}

export const NO_TRANSFER: TypedTransfer = { itemId: "", from: "godown", to: "shop", quantity: "", note: "" };

export const availableIn = (item: CatalogueItem, place: Place): number =>
  place === "shop" ? dukaanOf(item) : item.godownStock;

/** Whether the goods can be carried as it was typed. */
export function isTransferReady(
  { from, to, quantity }: TypedTransfer,
  item: CatalogueItem | undefined,
): item is CatalogueItem {
  const qty = Number(quantity);
  return item !== undefined && from !== to && qty > 0 && qty <= availableIn(item, from);
}

/** What is typed, as `transferGoods` asks for it. */
export function transferOf({ quantity, to, note }: TypedTransfer, item: CatalogueItem) {
  const qty = roundQty(Number(quantity));
  if (!isLoose(item) && !Number.isInteger(qty)) throw new Refusal("Enter a whole quantity for this unit.");
  const { id, stock, godownStock } = item;
  return { shown: { id, stock, godownStock }, qty, to: to === "shop" ? "dukaan" : "godown", note } as const;
}
