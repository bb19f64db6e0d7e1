/*
 * Gathers the purchase lines that brought a batch in and the sale lines that took it out, with
 * totals for both. The catalogue items carrying the batch link the two sides: purchase lines are
 * matched by product id alone, sale lines by their own batch or by product id. Each side is sorted
 * by itself, so received rows stay ahead of sold ones whatever their dates.
 */
import type { CatalogueItem } from "../catalogue/catalogueItem";
import { roundQty } from "../money/quantities";
import type { Purchase } from "../records/purchase";
import type { CartLine } from "../records/sale";
import type { ReadSale } from "../reports/figures/reportRecords";
import { purchaseDay } from "../reports/tables/purchaseTables";
import { packName } from "./registeredGoods";
import type { TraceRow } from "./registerRows";
import { type BUYER, soldTo } from "./soldTo";

export const TRACED_LINE = ["productId", "name", "size", "batch", "quantity"] as const satisfies (keyof CartLine)[];

/** Whether two texts name the same batch; nothing is no batch. */
function sameBatch(a: string | undefined, b: string | undefined): boolean {
  // " ab-1" and "AB-1" are one batch; blank and missing ones match nothing, not even each other.
  const [one, other] = [a, b].map((batch) => batch?.trim().toLowerCase());
  return Boolean(one) && one === other;
}

/** Where a batch came from and to whom it went: first all that came in, then all that went out, each by its day. */
export function batchTrace(
  batch: string,
  items: readonly CatalogueItem[],
  purchases: readonly Purchase[],
  orders: Iterable<ReadSale<(typeof BUYER)[number], (typeof TRACED_LINE)[number]>>,
) {
  // Ids are compared as text on both sides, so 7 and "7" meet.
  const packs = new Map(items.filter((item) => sameBatch(item.batch, batch)).map((item) => [String(item.id), item]));
  const received: TraceRow[] = [];
  for (const purchase of purchases) {
    if (purchase.status === "Cancelled") continue;
    for (const { productId, qty } of purchase.items ?? []) {
      const item = packs.get(String(productId));
      if (!item) continue;
      received.push({
        direction: "Received",
        date: purchaseDay(purchase),
        party: purchase.supplier,
        bill: purchase.supplierInvoice || purchase.invoice,
        cnic: "",
        village: "",
        phone: "",
        product: packName(item),
        quantity: qty,
      });
    }
  }

  const sold: TraceRow[] = [];
  for (const sale of orders) {
    for (const line of sale.items ?? []) {
      // Either match is enough: a line without a batch still counts when its product carries this
      // one in the catalogue.
      if (!sameBatch(line.batch, batch) && !packs.has(String(line.productId))) continue;
      const { buyer, invoice, ...rest } = soldTo(sale);
      const product = line.size ? `${line.name} (${line.size})` : line.name;
      sold.push({ direction: "Sold", ...rest, party: buyer, bill: invoice, product, quantity: line.quantity });
    }
  }

  const byDay = (a: TraceRow, b: TraceRow) => (a.date < b.date ? -1 : Number(a.date > b.date));
  const sum = (rows: readonly TraceRow[]) => roundQty(rows.reduce((total, { quantity }) => total + quantity, 0));
  // Buyers are told apart by CNIC, or by name where there is none, so two bills on one CNIC count
  // once.
  return {
    packs: packs.size,
    received: sum(received),
    sold: sum(sold),
    buyers: new Set(sold.map(({ cnic, party }) => cnic || party)).size,
    rows: [...received.sort(byDay), ...sold.sort(byDay)],
  };
}
