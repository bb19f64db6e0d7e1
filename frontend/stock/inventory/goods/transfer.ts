import { localDay } from "../../../../shared/day/businessDay";
import { isLoose, roundQty } from "../../../../shared/money/quantities";
import type { GodownMove } from "../../../../shared/records/stock";
import { Refusal } from "../../../../shared/refusal";
import { type CatalogueItem, dukaanOf } from "../../../catalogue";
import { sharedRowsAsync } from "../../../core/store/storeClient";
import { transferGodownStock } from "../../rules/godownTransfers";
import { stockCommand } from "../../rules/stockCommand";
import type { StockAdjustments } from "../../rules/useStockAdjustment";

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

/** Carries goods between the shop and its godown, where the stock is kept. Answers the move, for its slip. */
export async function carryGoods(
  { isShared, submit }: Pick<StockAdjustments, "isShared" | "submit">,
  item: CatalogueItem,
  typed: TypedTransfer,
  user: string,
): Promise<GodownMove> {
  const qty = roundQty(Number(typed.quantity));
  if (!isLoose(item) && !Number.isInteger(qty)) throw new Refusal("Enter a whole quantity for this unit.");
  const carried = { productId: item.id, qty, to: typed.to === "shop" ? "dukaan" : "godown", note: typed.note } as const;
  if (!isShared) return transferGodownStock({ ...carried, user });

  const { qty: quantity, ...place } = carried;
  const reason = typed.to === "shop" ? "To shop" : "To godown";
  const expected = { expectedStock: item.stock, expectedGodown: item.godownStock };
  const variants = await sharedRowsAsync("pos_variants");
  const { requestId } = await submit(
    stockCommand("transfer", "", [{ ...place, ...expected, quantity, reason }], variants),
  );
  const moves = await sharedRowsAsync("pos_godown_moves");
  const now = new Date();
  return (
    moves.find(({ externalId }) => externalId === requestId) ?? {
      ...carried,
      id: requestId,
      date: localDay(now),
      reason,
      user,
      createdAt: now.toISOString(),
    }
  );
}
