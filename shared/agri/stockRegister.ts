import type { StockRegisterLine } from "../bridge/figureMethods";
import type { CatalogueItem } from "../catalogue/catalogueItem";
import { localDay } from "../day/businessDay";
import { roundQty } from "../money/quantities";
import type { Purchase } from "../records/purchase";
import type { StockMove, StockMoveType } from "../records/stock";
import type { ReportPeriod } from "../reports/reportFile";
import { purchasesOf } from "../reports/tables/purchaseTables";
import { packLabel } from "./registeredGoods";

type Column = "received" | "sold" | "returned" | "adjusted";

const COLUMNS: Record<StockMoveType, Column> = {
  opening: "adjusted",
  adjustment: "adjusted",
  audit: "adjusted",
  purchase: "received",
  purchase_return: "received",
  sale: "sold",
  return: "returned",
};

interface Moved extends Record<Column, number> {
  /** How many movements the period has. */
  moves: number;
  /** After the period. */
  later: number;
}

export const REGISTERED = ["date", "productId", "type", "qty"] as const satisfies (keyof StockMove)[];

/**
 * What came in and went out of each pack in a period, and what lay there at its end, also of packs that were removed
 * since. It counts back from today's stock, so that the movements must reach from the first day of the period until now.
 */
export function stockRegister(
  items: readonly CatalogueItem[],
  moves: Iterable<Pick<StockMove, (typeof REGISTERED)[number]>>,
  purchases: readonly Purchase[],
  period: ReportPeriod,
): StockRegisterLine[] {
  const { from, to } = period;
  const moved = new Map<string, Moved>();
  const movedOf = (id: unknown): Moved => {
    const known = moved.get(String(id));
    if (known) return known;
    const nothing = { received: 0, sold: 0, returned: 0, adjusted: 0, moves: 0, later: 0 };
    moved.set(String(id), nothing);
    return nothing;
  };
  for (const { date, productId, type, qty } of moves) {
    if (from && date < from) continue;
    const sums = movedOf(productId);
    if (to && date > to) {
      sums.later += qty;
      continue;
    }
    sums.moves += 1;
    // Data of older programs has other kinds.
    sums[COLUMNS[type] ?? "adjusted"] += type === "sale" ? -qty : qty;
  }

  const bills = billsOf(purchases, period);
  const wasRemoved = ({ deletedAt }: CatalogueItem) => deletedAt && (!to || localDay(deletedAt) <= to);
  return items
    .filter(({ agri }) => agri?.kind)
    .flatMap((item): StockRegisterLine | [] => {
      const { received, sold, returned, adjusted, moves: count, later } = movedOf(item.id);
      const closing = item.stock - later;
      if (count === 0 && (roundQty(closing) === 0 || wasRemoved(item))) return [];
      return {
        id: String(item.id),
        name: item.name,
        label: packLabel(item),
        opening: roundQty(closing - (received - sold + returned + adjusted)),
        received: roundQty(received),
        receivedFrom: (bills.get(String(item.id)) ?? []).join("; "),
        sold: roundQty(sold),
        returned: roundQty(returned),
        adjusted: roundQty(adjusted),
        closing: roundQty(closing),
      };
    })
    .sort((a, b) => a.name.localeCompare(b.name) || a.label.localeCompare(b.label));
}

/** The suppliers' bills by the variants on them. */
function billsOf(purchases: readonly Purchase[], period: ReportPeriod): Map<string, string[]> {
  const bills = new Map<string, string[]>();
  for (const purchase of purchasesOf(purchases, period)) {
    if (purchase.status === "Cancelled") continue;
    const bill = `${purchase.supplier} #${purchase.supplierInvoice || purchase.invoice}`;
    for (const { productId } of purchase.items ?? []) {
      if (productId != null) bills.set(String(productId), [...(bills.get(String(productId)) ?? []), bill]);
    }
  }
  return bills;
}
