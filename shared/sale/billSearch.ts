import type { SaleOrder } from "../records/sale";

/** What a search compares with: a text, a number, or nothing. */
type SearchValue = string | number | null | undefined;

/** Bills that were taken over from the shop's former program kept their number there beside the new one. */
interface ImportedBill {
  externalId?: string;
  invoiceNo?: string | number;
}

/** The number that the customer's old paper bill carries. */
export function oldInvoiceNumber({ externalId, invoiceNo }: ImportedBill): string {
  return externalId?.startsWith("candela:tblSales:") ? String(invoiceNo ?? "").trim() : "";
}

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
