import type { BillEditRequest, CartLine } from "../../../shared/records/sale";
import { type BillEdit, type BillEditContext, buildBillEdit } from "../../../shared/sale/billEdits";
import { keptLines } from "../../../shared/sale/keptLines";
import type { BillEditing } from "../draft/saleDraft";

export interface BillEditPreview extends BillEdit {
  request: BillEditRequest;
  /** What the customer has afterwards. */
  remaining: CartLine[];
}

interface Wanted {
  items: readonly CartLine[];
  reason: string;
  user: string;
}

/** What becomes of a bill with these lines; refuses what its rules don't allow. Writes nothing. */
export function previewBillEdit(
  { order, returned, snapshot }: BillEditing,
  { items, reason, user }: Wanted,
  context: BillEditContext,
  now = new Date(),
): BillEditPreview {
  const request = {
    id: crypto.randomUUID(),
    expected: snapshot,
    items: [...items],
    reason,
    user,
    time: now.toISOString(),
  };
  const edit = buildBillEdit(order, request, context);
  return { ...edit, request, remaining: keptLines(edit.order.items, returned) };
}
