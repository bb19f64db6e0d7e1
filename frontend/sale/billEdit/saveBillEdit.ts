import type { BillEditRequest, SaleOrder } from "../../../shared/records/sale";
import { Refusal } from "../../../shared/refusal";
import { buildBillEdit } from "../../../shared/sale/billEdits";
import { stableEditJson } from "../../../shared/stableJson";
import { findSaleAsync, refreshDataKeys } from "../../core/store/storeClient";
import { withSerializedDataWrite } from "../../core/store/withSerializedDataWrite";
import { billEditContext, EDIT_RECORDS } from "./editContext";

const WRITTEN_KEYS = ["pos_completed_orders", "pos_variants", "pos_stock_moves", "pos_ledger_txns"];

/**
 * Stores a changed bill with the stock, moves and account row that change with it, all or nothing, and answers it. The
 * same request again changes nothing more.
 */
export async function saveBillEdit(invoice: string, request: BillEditRequest): Promise<SaleOrder> {
  const asked = { bill: ["pos_completed_orders", invoice], ...EDIT_RECORDS } as const;
  try {
    const { saved } = await withSerializedDataWrite(asked, ({ bill, ...records }) => {
      if (!bill) throw new Refusal("Original bill no longer exists.");
      if (holdsEdit(bill, request)) return { saved: bill, changes: undefined };
      const { order, stock, moves, ledger } = buildBillEdit(bill, request, billEditContext(bill, records));
      return {
        saved: order,
        changes: {
          pos_completed_orders: { upsert: [order] },
          pos_variants: { upsert: stock },
          pos_stock_moves: { upsert: moves, front: true },
          ...(ledger.length > 0 && { pos_ledger_txns: { upsert: ledger } }),
        },
      };
    });
    return saved;
  } catch (error) {
    // The answer alone may have been lost.
    const stored = await findSaleAsync(invoice).catch(() => null);
    if (!stored || !holdsEdit(stored, request)) throw error;
    await refreshDataKeys(WRITTEN_KEYS);
    return stored;
  }
}

/** Whether the bill has this edit in its history already. */
function holdsEdit({ billEdits = [] }: SaleOrder, request: BillEditRequest): boolean {
  const entry = billEdits.find(({ id }) => id === request.id);
  if (!entry) return false;
  if (stableEditJson(entry.request) === stableEditJson(request)) return true;
  throw new Refusal("This edit reference was already used differently.");
}
