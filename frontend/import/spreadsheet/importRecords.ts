import { importedRecords, importTabular, marksOf, type TabularImport } from "../../../shared/import/importTabular";
import type { StoredRecord } from "../../../shared/records/common";
import { inPieces } from "../../core/inPieces";
import { heldSalesFrom, salesInPieces } from "../../core/store/historyQueries";
import { performEvent, readAnswers } from "../../core/store/performEvent";
import { stageChange } from "../../core/store/stageChange";

/**
 * Imports rows of anything but products, and answers how many are new. Long work is done beforehand and a little at a
 * time, so that a cashier can go on selling.
 */
export async function importRecords(request: TabularImport): Promise<number> {
  const whole = await withOlderMarks(request);
  const stored = await readAnswers(importTabular.asks(whole));
  const changes = await inPieces(importedRecords(whole, stored));
  const staged = await stageChange(changes);
  return performEvent(importTabular, { ...whole, prepared: { stored, changes, staged } });
}

/** The import with what tells whether the shop has a row already. */
export async function withOlderMarks(request: TabularImport): Promise<TabularImport> {
  return request.module === "Sales" ? { ...request, olderMarks: await marksOfOlderSales() } : request;
}

/** The page holds the sales of the last 90 days alone, and old ones are what people import. */
async function marksOfOlderSales(): Promise<string[]> {
  const marks: string[] = [];
  for await (const sales of salesInPieces({ to: heldSalesFrom() })) {
    for (const sale of sales) marks.push(...marksOf(sale as unknown as StoredRecord));
  }
  return marks;
}
