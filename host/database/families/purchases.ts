/*
 * Maps two stored lists of bought goods, which differ in their field names, to one table of
 * purchases with a child table of lines. Each column tries the names in turn, so a record of
 * either shape yields the same row. Both lists share the one mapping through the table name.
 */
import { paisa } from "../engine/codec";
import { amount, reference, text } from "../engine/columns";
import { family, type RecordTable } from "./family";

const bought: RecordTable = {
  name: "purchases",
  // The total is the first of `totalCost`, `total` and price times quantity that is there: a price
  // of 50 and a quantity of 4 give 200. A total of 0 is kept, since `??` passes over null and
  // undefined alone. Mode and status are put in lower case, so "Cash" and "cash" are stored alike.
  columns: (purchase) => ({
    supplier_id: reference("pos_suppliers", purchase.supplierId),
    total_paisa: paisa(
      purchase.totalCost ?? purchase.total ?? Number(purchase.purchasePrice ?? 0) * Number(purchase.qty ?? 0),
    ),
    date: text(purchase.date),
    notes: text(purchase.invoice),
    invoice_no: text(purchase.invoiceNo ?? purchase.invoice),
    payment_mode: String(purchase.paymentMode ?? "credit").toLowerCase(),
    status: String(purchase.status ?? "pending").toLowerCase(),
    subtotal_paisa: paisa(purchase.subtotal ?? purchase.totalCost ?? purchase.total),
    discount_paisa: paisa(purchase.discount),
    tax_paisa: paisa(purchase.tax),
    other_charges_paisa: paisa(purchase.otherCharges),
  }),
  lines: {
    name: "purchase_lines",
    parent: "purchase_id",
    columns(line, purchaseId) {
      // An unknown cost counts as 0 in the line total; 3 pieces at 20 give 60.
      const cost = line.cost ?? line.purchasePrice;
      return {
        purchase_id: purchaseId,
        variant_id: reference("pos_variants", line.variantId ?? line.productId),
        qty: amount(line.qty),
        unit_cost_paisa: paisa(cost),
        line_total_paisa: paisa(Number(line.qty) * Number(cost ?? 0)),
        batch_no: text(line.batchNo),
        expiry_date: text(line.expiryDate),
      };
    },
  },
};

/** Goods bought from suppliers, here and in the shop's earlier program. */
export const purchases = family(
  { purchases: bought },
  {
    pos_purchases: { table: "purchases", log: {} },
    pos_stock_entries: { table: "purchases", log: { productId: "of variant" } },
  },
);
