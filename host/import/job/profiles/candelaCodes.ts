import type { Fields, ImportedRecord, RowContext } from "../importProfile";

/** The codes of a Candela item: the barcode on the goods, else the code of the product. */
export function candelaCodes({ read, resolve }: RowContext): { sku: string; barcode: string } {
  const sku = String(resolve("tblDefProducts", read("product_id"))?.sku ?? "");
  return { sku, barcode: String(read("CustomerSKUCode") || sku) };
}

/** The codes for an item of an earlier import that had to make some up. */
export function repairedCodes({ id, sku, barcode }: ImportedRecord, context: RowContext): Fields | undefined {
  const codes = candelaCodes(context);
  const madeUp = `IMP-${id}`;
  const change = {
    ...(codes.sku && sku === madeUp && { sku: codes.sku }),
    ...(codes.barcode && (!barcode || barcode === madeUp) && { barcode: codes.barcode }),
  };
  return Object.keys(change).length > 0 ? change : undefined;
}
