/*
 * Turns stock removals into claim rows by looking up each move's product in the catalogue for its
 * company, batch, expiry and cost. A product no longer listed still gets a row, as "Item 12" with
 * a value of 0.
 */
import type { CatalogueItem } from "../catalogue/catalogueItem";
import { wholeRupees } from "../money/money";
import { roundQty } from "../money/quantities";
import type { StockMove } from "../records/stock";
import { packName } from "./registeredGoods";
import type { ClaimRow } from "./registerRows";
import { CLAIM_REASONS } from "./removalReasons";

export const REMOVED = ["date", "productId", "qty", "reason", "note"] as const satisfies (keyof StockMove)[];

/** What was taken out of the stock for one of these reasons, by its company. */
export function companyClaims(
  moves: Iterable<Pick<StockMove, (typeof REMOVED)[number]>>,
  items: readonly CatalogueItem[],
  reasons: readonly string[] = CLAIM_REASONS,
): ClaimRow[] {
  const byId = new Map(items.map((item) => [String(item.id), item]));
  const rows: ClaimRow[] = [];
  for (const { date, productId, qty, reason, note } of moves) {
    // Removals carry a negative quantity, so additions and zero moves drop out here.
    if (qty >= 0 || !reasons.includes(reason ?? "")) continue;
    const item = byId.get(String(productId));
    // The sign is turned: a move of -3 at a cost of 250 becomes quantity 3, value 750.
    const quantity = roundQty(-qty);
    rows.push({
      date,
      company: item?.brand ?? "",
      product: item ? packName(item) : `Item ${productId}`,
      batch: item?.batch ?? "",
      expiry: item?.expiry ?? "",
      quantity,
      value: wholeRupees(quantity * (item?.cost ?? 0)),
      reason,
      note: note ?? "",
    });
  }
  // Rows without a company come first.
  return rows.sort((a, b) => a.company.localeCompare(b.company) || a.date.localeCompare(b.date));
}
