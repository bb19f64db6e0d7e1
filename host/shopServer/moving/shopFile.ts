import Database from "better-sqlite3";
import type { StoredRecord } from "../../../shared/records/common";
import type { ListKey } from "../../../shared/records/stored";
import { Refusal } from "../../../shared/refusal";
import { backupShop } from "../../backup/writing/backupShop";
import { photosIn } from "../../backup/writing/photos";
import { collections, tables } from "../../database/engine/collections";
import { createHistory } from "../../database/engine/history";
import { parseOrNull, recordsOf } from "../../database/engine/jsonValues";
import { createReads } from "../../database/engine/reads";
import { createRecordReader } from "../../database/engine/records";
import { counterWork } from "../../database/queries/counterWork";
import type { ShopSums } from "./shopSums";

/** The shop of a single PC, to be read whole. What is written meanwhile is not seen. */
export function openShopFile(file: string) {
  const connection = new Database(file, { readonly: true, fileMustExist: true });
  connection.exec("BEGIN");
  if (connection.prepare("SELECT 1 FROM sqlite_schema WHERE name = 'import_progress'").get()) {
    connection.close();
    throw new Refusal("Records of an import are still coming in. Wait until it has ended, then try again.");
  }
  const keys = connection.prepare<[], string>("SELECT key FROM storage_keys ORDER BY rowid").pluck().all();
  const hasKey = (key: string) => keys.includes(key);
  const records = createRecordReader(connection);
  const history = createHistory(connection, Date.now, hasKey, records);
  const reads = createReads(connection, hasKey, () => keys, records, history);
  const pictures = new Set<string>();
  const notePictures = (text: Buffer) => {
    for (const name of photosIn(text)) pictures.add(name);
  };
  const sum = (sql: string) => (connection.prepare(sql).pluck().safeIntegers().get() as bigint | null) ?? 0n;
  const milli = (quantity: string) => `sum(CAST(round(${quantity} * 1000) AS INTEGER))`;
  const owed = (party: string) => sum(`SELECT sum(amount_paisa) FROM ledger WHERE party_type = '${party}'`);

  return {
    keys,
    /** Which shared shop it is, or was. */
    shop: backupShop(connection),
    /** When the backup was made that it was restored from. */
    fromBackup: counterWork(connection).note("fromBackup"),
    /** The names of all pictures in what was read. */
    pictures: pictures as ReadonlySet<string>,

    text(key: string): string | null {
      const text = reads.get(key);
      if (text) notePictures(Buffer.from(text));
      return text;
    },

    count(key: ListKey): number {
      const entity = collections.get(key);
      if (!entity) return recordsOf(parseOrNull(reads.get(key))).length;
      const rows = connection.prepare(`SELECT count(*) FROM ${tables[entity]} WHERE source_key = ?`).pluck();
      return rows.get(key) as number;
    },

    /** The records of a list in its order, some hundred at a time. */
    *records(key: ListKey): Generator<StoredRecord[]> {
      const entity = collections.get(key);
      if (!entity) {
        yield recordsOf(parseOrNull(this.text(key)));
        return;
      }
      const rows = history.rowsOf(key, entity, false);
      if (rows.length === 0) return;
      // Each piece begins with the list's bracket or a comma; the last one is the closing bracket.
      for (const piece of records.pieces(entity, rows)) {
        notePictures(piece);
        yield recordsOf(JSON.parse(`[${piece.subarray(1)}]`));
      }
    },

    /** Whose bills a counter has copied. */
    otherCounters: () =>
      connection
        .prepare<[], string>(
          `SELECT DISTINCT payload ->> '$.counterId' AS counter FROM sales
           WHERE source_key = 'pos_completed_orders' AND payload ->> '$.mirrored' ORDER BY counter`,
        )
        .pluck()
        .all(),

    /** By the columns that the PC itself counts with, not by the records that are copied. */
    sums: (): ShopSums => ({
      stockMilli: sum(`SELECT ${milli("quantity")} FROM stock`),
      godownMilli: sum(`
        SELECT ${milli("max(0, min(coalesce(variants.payload ->> '$.godownStock', 0), quantity))")}
        FROM stock JOIN variants USING (id)`),
      salesPaisa: sum("SELECT sum(total_paisa) FROM sales"),
      customersPaisa: owed("customer"),
      suppliersPaisa: -owed("supplier"),
    }),

    close(): void {
      connection.close();
    },
  };
}

export type ShopFile = ReturnType<typeof openShopFile>;

/** Refuses a copy that can't be relied on. Nothing beside the file belongs to it afterwards. */
export function checkShopFile(file: string): void {
  const connection = new Database(file, { fileMustExist: true });
  try {
    connection.pragma("journal_mode = DELETE");
    const found = connection.pragma("quick_check(1)", { simple: true });
    if (found !== "ok")
      throw new Refusal(`The copy of the shop's database is broken. Choose another drive. (${found})`);
  } finally {
    connection.close();
  }
}
