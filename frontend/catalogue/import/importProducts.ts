import {
  importedChanges,
  importedRecords,
  importProductRows,
  type ProductImport,
} from "../../../shared/events/productImport";
import { inPieces } from "../../core/inPieces";
import { performEvent, readAnswers } from "../../core/store/performEvent";
import { stageChange } from "../../core/store/stageChange";
import { sharedRowsAsync } from "../../core/store/storeClient";

/** Imports a spreadsheet. Long work is done beforehand and a little at a time, so that a cashier can go on selling. */
export async function importProducts(request: ProductImport): Promise<{ added: number; updated: number }> {
  const [products, variants] = await Promise.all([sharedRowsAsync("pos_products"), sharedRowsAsync("pos_variants")]);
  const { categories, brands, codesFrom } = await readAnswers(importProductRows.asks(request));
  const records = await inPieces(importedRecords(request, { products, variants, categories, brands, codesFrom }));
  const staged = await stageChange(importedChanges(records));
  return performEvent(importProductRows, { ...request, prepared: { products, variants, records, staged } });
}
