/*
 * Reads the shop's lists afresh, checks the rows against them in pieces, and compares what was
 * read with the same lists.
 */
import type { SheetRow } from "../../../shared/catalogue/import/productFields";
import { checkRows, type ImportContext } from "../../../shared/catalogue/import/readRows";
import { type ReplacedProducts, replacedProducts } from "../../../shared/catalogue/import/replacedProducts";
import { inPieces } from "../../core/inPieces";
import { sharedRowsAsync } from "../../core/store/storeClient";

type Checked = Pick<ImportContext, "mapping" | "leftOut" | "businessTypeId">;

/** What the rows of a file would replace of what the shop has now. */
export async function findReplacedProducts(rows: readonly SheetRow[], checked: Checked): Promise<ReplacedProducts> {
  const [products, variants] = await Promise.all([sharedRowsAsync("pos_products"), sharedRowsAsync("pos_variants")]);
  // One context serves both steps, so the comparison can't see other products or variants than the
  // check did.
  const context = { ...checked, products, variants };
  const { read } = await inPieces(checkRows(rows, context));
  return inPieces(replacedProducts(read, context));
}
