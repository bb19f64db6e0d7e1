/*
 * Looks up each row of a file in an index of the shop's present products and variants, and counts
 * the hits.
 */
import { existingVariantFor, productIndex } from "../../../shared/catalogue/import/existingProducts";
import { fieldsOf, type SheetRow } from "../../../shared/catalogue/import/productFields";
import type { ColumnMapping } from "../../../shared/import/matchColumns";
import { inPieces } from "../../core/inPieces";
import { sharedRowsAsync } from "../../core/store/storeClient";

/** How many rows mean a variant that the shop already has. */
export async function countExistingProducts(rows: readonly SheetRow[], mapping: ColumnMapping): Promise<number> {
  const [products, variants] = await Promise.all([sharedRowsAsync("pos_products"), sharedRowsAsync("pos_variants")]);
  const index = await inPieces(productIndex(products, variants));
  // Rows are counted, not variants: two rows that mean the same variant make 2.
  return rows.filter((row) => existingVariantFor(fieldsOf(row, mapping), index)).length;
}
