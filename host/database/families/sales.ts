/*
 * Turns a completed bill into three kinds of rows: the bill itself, its lines, and a search row
 * with the day, sums and words that lists need. The bill and its search row take their day from
 * the same function, so both count a sale on the same date. The family also decides what the
 * activity log keeps: a shortened bill, a special action when a bill stops being completed, and a
 * further entry for a discount.
 */
import { localDay, validBusinessDate } from "../../../shared/day/businessDay";
import type { StoredRecord } from "../../../shared/records/common";
import type { SaleOrder } from "../../../shared/records/sale";
import { billSearchValues, buyerSearchValues } from "../../../shared/sale/billSearch";
import { searchLines } from "../../../shared/searchWords";
import { paisa } from "../engine/codec";
import { amount, instant, reference, text } from "../engine/columns";
import { isRecord, recordsOf } from "../engine/jsonValues";
import { type ChildTable, family, type RecordTable } from "./family";
import { summaryOf } from "./summaries";

/** The business day on which a sale counts: its own, else the local day of its time. */
function postingDay(sale: StoredRecord): string | null {
  // A valid business date wins over the clock: a sale made at 01:00 but dated to the day before
  // counts on the day before.
  if (validBusinessDate(sale.businessDate)) return sale.businessDate as string;
  const time = instant(sale.time);
  return time === null ? null : localDay(time);
}

/**
 * What lists search, narrow and sum bills by. The bills themselves are ten times as long: to read all of them for one
 * letter would take half a minute.
 */
const search: ChildTable = {
  name: "sale_search",
  parent: "id",
  columns(sale) {
    // The total goes through paisa and back, so the text that is searched has the same amount as
    // `total_paisa`. The items become a list even when the sale has none.
    const bill = { ...(sale as unknown as SaleOrder), total: paisa(sale.total) / 100, items: recordsOf(sale.items) };
    // A sale without a usable time is placed at noon of its date, so that it still has a place in
    // the order of time.
    return {
      business_date: postingDay(sale),
      time: instant(sale.time) ?? instant(`${sale.date}T12:00:00`),
      status: text(sale.status || "completed"),
      payment_method: text(sale.paymentMethod || "Cash"),
      is_above_rate: recordsOf(bill.notifiedOverride?.lines).length > 0 ? 1 : 0,
      total_paisa: paisa(sale.total),
      discount_paisa: paisa(sale.discount),
      tax_paisa: paisa(sale.tax),
      bill_texts: searchLines(billSearchValues(bill)),
      buyer_texts: searchLines(buyerSearchValues(bill)),
    };
  },
};

const bills: RecordTable = {
  name: "sales",
  // A missing status is read as "completed", here as in the search row; the two must agree, or a
  // list would narrow by another status than the bill has.
  columns: (sale) => ({
    business_date: postingDay(sale),
    customer_id: reference("pos_customers", sale.customerId),
    total_paisa: paisa(sale.total),
    subtotal_paisa: paisa(sale.subtotal),
    discount_paisa: paisa(sale.discount),
    tax_paisa: paisa(sale.tax),
    payment_method: text(sale.paymentMethod),
    status: text(sale.status || "completed"),
    time: instant(sale.time),
    fbr_status: text(sale.fbrStatus ?? "disabled"),
    fbr_invoice_number: text(sale.fbrInvoiceNumber),
    fbr_posted_at: text(sale.fbrPostedAt),
    fbr_last_error: text(sale.fbrLastError),
    invoice_type: text(sale.invoiceType ?? "sale"),
    has_installment: isRecord(sale.installment) ? 1 : 0,
  }),
  lines: {
    name: "sale_lines",
    parent: "sale_id",
    // An older line without a variant is linked by its product id. A cost of 0 is stored as 0 and
    // differs from null, which means unknown.
    columns: (line, saleId) => ({
      sale_id: saleId,
      variant_id: reference("pos_variants", line.variantId ?? line.productId),
      sku: text(line.sku),
      quantity: amount(line.quantity ?? 0),
      unit_price_paisa: paisa(line.price),
      discount_paisa: paisa(line.discount),
      // What a line has cost stays unknown when it was not known at the sale.
      cost_paisa: line.cost == null ? null : paisa(line.cost),
      tax_rate: amount(line.taxRate),
      tax_paisa: paisa(line.tax),
      uom: text(line.uom),
    }),
  },
  parts: [search],
};

/**
 * Used twice: for the log entry of the bill, and for the items in the entry about a discount.
 */
const summary = summaryOf(
  [
    "id",
    "orderNumber",
    "invoiceNumber",
    "time",
    "status",
    "total",
    "subtotal",
    "discount",
    "tax",
    "paymentMethod",
    "payments",
    "customerId",
    "customerName",
    "cashier",
  ],
  ["name", "sku", "quantity", "unit", "price", "discount", "returnQty"],
);

/**
 * Looks at the bill and at each of its lines. A missing discount becomes NaN, which isn't greater
 * than 0 and so doesn't count.
 */
const givesDiscount = (sale: StoredRecord) =>
  [sale, ...recordsOf(sale.items)].some((priced) => Number(priced.discount) > 0);

/** The completed bills. */
export const sales = family(
  { sales: bills },
  {
    pos_completed_orders: {
      table: "sales",
      log: {
        summary,
        // Fires when the status changes to something other than "completed": from "completed" to
        // "returned" it does, but a later edit of the returned bill doesn't, because its status
        // stays the same.
        action: (before, after) =>
          after?.status !== "completed" && after?.status !== before?.status ? "sale-voided-or-returned" : undefined,
        // A bill of 100 with a discount of 5, or with a discount on one line alone, gets this
        // second entry; without a discount there is none.
        alsoNew: (sale) =>
          givesDiscount(sale)
            ? { action: "manual-discount", newValue: { discount: sale.discount, items: summary(sale).items } }
            : undefined,
      },
    },
  },
);
