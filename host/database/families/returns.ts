import { text } from "../engine/columns";
import { recordsOf } from "../engine/jsonValues";
import { family } from "./family";
import { summaryOf } from "./summaries";

/** Sale returns with an id each: old shops have some without one, or the same one twice. */
export function uniqueReturns(list: unknown): unknown {
  if (!Array.isArray(list)) return list;
  const used = new Set<string>();
  return recordsOf(list).map((entry, index) => {
    const base = String(entry.id ?? "") || `RTN-OLD-${index + 1}`;
    let id = base;
    for (let copy = 2; used.has(id); copy += 1) id = `${base}-${copy}`;
    used.add(id);
    return id === String(entry.id ?? "") ? entry : { ...entry, id };
  });
}

/** Goods given back, and cancelled bills. */
export const returns = family(
  {
    saleReturns: {
      name: "sale_returns",
      columns: (entry) => ({ original_order_id: text(entry.originalOrderId) || null }),
    },
  },
  {
    pos_returns: {
      table: "saleReturns",
      mend: uniqueReturns,
      log: {
        summary: summaryOf(
          [
            "id",
            "originalOrderId",
            "type",
            "time",
            "refundTotal",
            "cashRefund",
            "cashCorrection",
            "uncollectedCancellation",
            "orderCancellation",
            "khataRefund",
            "returnedSubtotal",
            "returnedDiscount",
            "returnedTax",
            "reason",
            "reasonCategory",
            "returnedBy",
            "exchangeCredit",
            "exchangeSettled",
          ],
          ["name", "sku", "quantity", "returnQty", "unit", "price"],
        ),
      },
    },
  },
);
