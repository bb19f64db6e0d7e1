/*
 * Maps returns to their table, which holds just the link to the original bill, and sets what the
 * activity log keeps of them. Before use, the list passes through `uniqueReturns`, which is
 * exported so that code outside the family can give the same ids to the same list.
 */
import { text } from "../engine/columns";
import { family } from "./family";
import { summaryOf } from "./summaries";
import { uniqueIds } from "./uniqueIds";

/** Old shops have returns without an id, or with the same one. */
export const uniqueReturns = uniqueIds("RTN");

/** Goods given back, and cancelled bills. */
export const returns = family(
  {
    saleReturns: {
      name: "sale_returns",
      // An empty id becomes null, so a return without a bill isn't taken for one that points to a
      // bill.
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
