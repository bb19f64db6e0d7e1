import type { ShopAnswer } from "../../../shared/bridge/shopCommands";
import type { SaleOrder } from "../../../shared/records/sale";
import type { SaleReturn } from "../../../shared/records/saleReturn";
import type { OwnedRecord } from "../database/recordWriter";
import type { StoreTurn } from "../database/storeTurn";

const ADD = `INSERT INTO requests (id, counter, account, answer)
  SELECT id, counter, '', answer FROM unnest($1::text[], $2::text[], $3::text[]) AS known (id, counter, answer)
  ON CONFLICT DO NOTHING`;

/**
 * Notes the changes that the shop's lost server had carried out, as far as bills and returns tell of them. Else a counter
 * would call every edit of a bill lost, and a credit sale whose answer it never got.
 */
export async function noteCarriedOut(turn: StoreTurn, list: string, records: readonly OwnedRecord[]): Promise<void> {
  const requests = records.flatMap(({ record, counter }) =>
    requestsOf(list, record).map(({ id, answer }) => ({ id, counter, answer: JSON.stringify(answer) })),
  );
  if (requests.length === 0) return;
  await turn.query(ADD, [
    requests.map(({ id }) => id),
    requests.map(({ counter }) => counter),
    requests.map(({ answer }) => answer),
  ]);
}

function requestsOf(list: string, record: object): { id: string; answer: ShopAnswer }[] {
  if (list === "pos_returns") {
    const { id, originalOrderId, refundTotal, serverReturnRequestId } = record as SaleReturn;
    const saleReturn = { returnId: String(id), orderId: originalOrderId, amount: refundTotal };
    return serverReturnRequestId ? [{ id: serverReturnRequestId, answer: { saleReturn } }] : [];
  }
  if (list !== "pos_completed_orders") return [];
  const order = record as SaleOrder;
  // Each edit keeps the bill as it was, with the request of the one before.
  const states = [order, ...(order.billEdits ?? []).map(({ before }) => before)];
  const ids = [order.serverCreditRequestId, ...states.map((state) => state?.serverBillEditRequestId)];
  return ids.flatMap((id) => (id ? [{ id, answer: { order } }] : []));
}
