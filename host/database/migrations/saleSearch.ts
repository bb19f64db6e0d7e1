import { SALES_KEY } from "../../../shared/day/salesWindow";
import type { StoredRecord } from "../../../shared/records/common";
import { unpack } from "../engine/codec";
import type { RepositoryCore } from "../engine/core";
import { createRows } from "../engine/rows";
import { once } from "./once";

const PIECE = 1_000;

const picked = (fields: readonly string[]) => fields.map((name) => `'${name}', payload -> '$.${name}'`).join(", ");

/** Of each sale only what it is found, narrowed and summed by: hundreds of thousands are read at once. */
const SALES = `
  SELECT rowid AS row, id, position, json_object(
    ${picked(["id", "externalId", "invoiceNo", "time", "date", "businessDate", "status", "paymentMethod"])},
    ${picked(["total", "discount", "tax", "customerName", "customerPhone", "notifiedOverride"])},
    'items', (
      SELECT json_group_array(json_object(${picked(["name", "sku", "barcode"])}) ORDER BY position)
      FROM sale_lines
      WHERE source_key = sales.source_key AND sale_id = sales.id)) AS text
  FROM sales WHERE rowid > ? ORDER BY rowid LIMIT ${PIECE}`;

/** Makes the sales of an older version searchable. */
export function fillSaleSearch(core: RepositoryCore): void {
  once(core, "sale_search_v1", () => {
    const { connection, clock } = core;
    const rows = createRows(connection, clock);
    const read = connection.prepare<[number], { row: number; id: string; position: number; text: string }>(SALES);
    connection.exec("DELETE FROM sale_search");
    let last = 0;
    for (let sales = read.all(last); sales.length > 0; sales = read.all(last)) {
      for (const { row, id, position, text } of sales) {
        rows.insertParts(SALES_KEY, "sales", { id, position, record: unpack(text) as StoredRecord });
        last = row;
      }
    }
  });
}
