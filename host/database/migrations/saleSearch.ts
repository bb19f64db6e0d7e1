/*
 * Fills the search data for sales stored before it existed, as a one-time change. Sales are read
 * in pieces along their rowid, unpacked, given their lines where the record has none, and handed
 * to the row writer. Existing search rows are cleared first, so the result comes from the stored
 * sales alone.
 */
import { SALES_KEY } from "../../../shared/day/salesWindow";
import type { StoredRecord } from "../../../shared/records/common";
import { unpack } from "../engine/codec";
import type { RepositoryCore } from "../engine/core";
import { recordsOf } from "../engine/jsonValues";
import { createRows } from "../engine/rows";
import { once } from "./once";

/**
 * Sales read at a time, so that a long history is not held in memory at once.
 */
const PIECE = 1_000;

interface StoredSale {
  row: number;
  id: string;
  position: number;
  payload: string;
}

/** Makes the sales of an older version searchable. */
export function fillSaleSearch(core: RepositoryCore): void {
  once(core, "sale_search_v1", () => {
    const { connection, clock } = core;
    const rows = createRows(connection, clock);
    const sales = connection.prepare<[number], StoredSale>(
      `SELECT rowid AS row, id, position, payload FROM sales WHERE rowid > ? ORDER BY rowid LIMIT ${PIECE}`,
    );
    const lines = connection
      .prepare<[string, string], string>(
        "SELECT payload FROM sale_lines WHERE source_key = ? AND sale_id = ? ORDER BY position",
      )
      .pluck();
    connection.exec("DELETE FROM sale_search");
    let last = 0;
    // Each piece is read to its end before its sales are written. The next one starts after the
    // last rowid seen: a first piece ending at rowid 1,000 is followed by rows from 1,001 on. An
    // empty piece ends the loop.
    for (let piece = sales.all(last); piece.length > 0; piece = sales.all(last)) {
      for (const { row, id, position, payload } of piece) {
        const sale = unpack(payload) as StoredRecord;
        // Imported sales keep their lines only in rows of their own.
        if (recordsOf(sale.items).length === 0) sale.items = lines.all(SALES_KEY, id).map(unpack);
        // The added lines exist only in this unpacked copy; the stored payload is not rewritten
        // here.
        rows.insertParts(SALES_KEY, "sales", { id, position, record: sale });
        last = row;
      }
    }
  });
}
