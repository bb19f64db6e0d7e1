import type { SaleOrder } from "../records/sale";
import { type ImportedBill, oldInvoiceNumber } from "./importedBills";

/** What a search compares with: a text, a number, or nothing. */
type SearchValue = string | number | null | undefined;

type SearchedBill = Pick<SaleOrder, "id" | "total"> & { items: readonly Partial<SaleOrder["items"][number]>[] };

/** What every list of bills finds a bill by. */
export function billSearchValues(bill: SearchedBill & ImportedBill): SearchValue[] {
  const { id, total, items } = bill;
  return [id, oldInvoiceNumber(bill), total, ...items.flatMap(({ name, sku, barcode }) => [name, sku, barcode])];
}

/** What it is also found by where goods come back without their bill. */
export const buyerSearchValues = ({
  customerName,
  customerPhone,
}: Pick<SaleOrder, "customerName" | "customerPhone">): SearchValue[] => [customerName, customerPhone];
