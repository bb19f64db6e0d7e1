/*
 * Turns the rows of a product file into typed rows for the shop server. Columns are matched to
 * fields once for the file; then each row is mapped, respelled, checked and converted, in that
 * order. A single bad row stops everything, so a caller gets either all rows or none.
 */
import type { BusinessType } from "../../../shared/catalogue/businessTypes";
import { type StoredNames, shopSpelling } from "../../../shared/catalogue/import/grownOptionLists";
import { readStatus } from "../../../shared/catalogue/import/newProducts";
import {
  attributesFromFields,
  fieldsOf,
  productImportFields,
  type SheetRow,
} from "../../../shared/catalogue/import/productFields";
import { productRowIssue, readAmount } from "../../../shared/catalogue/import/productRowIssue";
import { matchColumns } from "../../../shared/import/matchColumns";
import type { ProductStatus } from "../../../shared/records/product";
import { Refusal } from "../../../shared/refusal";

/** A row of a file on its way into the shop server's catalogue. */
export interface ShopImportRow {
  /** Where it stands in the file. */
  row: number;
  /** Also its barcode. */
  sku: string;
  name: string;
  /**
   * "General" where the file leaves it empty.
   */
  category: string;
  brand: string;
  price: number;
  cost: number;
  stock: number;
  discount: number;
  lowStockLimit: number;
  status: ProductStatus;
  /** The rows that share one make one product. */
  productGroup: string;
  /**
   * What the whole product has in common, while `attributes` holds what belongs to this variant.
   */
  productAttributes: Record<string, string>;
  attributes: Record<string, string>;
}

/** Reads a whole file, or fails with the sentence for its first bad row. */
export function shopProductCsv(
  headers: readonly string[],
  rows: readonly SheetRow[],
  { id: businessTypeId }: BusinessType,
  names: StoredNames,
): ShopImportRow[] {
  const spelled = shopSpelling(names, businessTypeId);
  const mapping = matchColumns(headers, productImportFields(businessTypeId));
  // One set serves the whole file, so that the check of a row can take account of the rows before
  // it. A new set for each row would forget them.
  const seen = new Set<string>();
  return rows.map((cells, place) => {
    // Counted as in the file, where the headings take row 1: the first row of goods, at place 0,
    // is row 2.
    const row = place + 2;
    // Respelling comes before the check, so the values that are checked are the same ones that are
    // returned.
    const fields = spelled(fieldsOf(cells, mapping));
    // The general check speaks first; a missing barcode is reported only for a row that has passed
    // it.
    const issue =
      productRowIssue(fields, { businessTypeId, seen }) ||
      (fields.sku ? "" : "Barcode is required for shop-server import.");
    if (issue) throw new Refusal(`Row ${row}: ${issue}`);
    const { variant, product } = attributesFromFields(fields, businessTypeId);
    return {
      row,
      sku: fields.sku ?? "",
      name: fields.name ?? "",
      category: fields.category || "General",
      brand: fields.brand ?? "",
      price: readAmount(fields.price),
      cost: readAmount(fields.cost),
      stock: readAmount(fields.stock),
      discount: readAmount(fields.discount),
      lowStockLimit: readAmount(fields.lowStockLimit),
      status: readStatus(fields.status),
      productGroup: fields.productGroup ?? "",
      productAttributes: product,
      attributes: variant,
    };
  });
}
