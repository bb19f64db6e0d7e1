import type { Database } from "better-sqlite3";
import type { StoredRecord } from "../../../shared/records/common";
import { type ChildRow, childRows, childTables, lineTable, partRows } from "./childRows";
import { pack } from "./codec";
import { collections, type Entity, fields, tables } from "./collections";
import { type Columns, instant, type Storable, text } from "./columns";
import type { WriteOptions } from "./core";
import { isRecord, recordsOf } from "./jsonValues";
import { type AnyStatement, statementCache } from "./statements";

export interface NewRow {
  id: string;
  record: Storable;
  position: number;
  /** The packed record, where it is known already. */
  payload?: string;
}

const STAMPS = new Set(["created_at", "updated_at"]);

/** Writes and deletes single records: a row of their table, and the rows of their lines, price and stock. */
export function createRows(connection: Database, clock: () => number) {
  const statement = statementCache(connection);
  const inserts = new Map<string, AnyStatement>();

  /** One table's columns always come in the same order, so that its first row prepares the statement for all. */
  function insertRow(table: string, columns: Columns): void {
    let insert = inserts.get(table);
    if (!insert) {
      const names = Object.keys(columns);
      const values = names.map(() => "?").join(", ");
      insert = connection.prepare<unknown[], unknown>(`INSERT INTO ${table} (${names.join(", ")}) VALUES (${values})`);
      inserts.set(table, insert);
    }
    insert.run(...Object.values(columns));
  }

  /**
   * Sets only what differs. A sale changes the stock of its variants and nothing else of them: none of their indexes is
   * touched, which is most of what a transaction writes to the disk.
   */
  function updateRow(table: string, columns: Columns): void {
    const stored = statement(`SELECT * FROM ${table} WHERE id = ?`).get(columns.id) as Columns | undefined;
    if (!stored) {
      insertRow(table, columns);
      return;
    }
    const changed = Object.entries(columns).filter(([name, value]) => value !== stored[name]);
    if (changed.every(([name]) => STAMPS.has(name))) return;
    const settings = changed.map(([name]) => `${name} = ?`).join(", ");
    statement(`UPDATE ${table} SET ${settings} WHERE id = ?`).run(...changed.map(([, value]) => value), columns.id);
  }

  function writeRecord(
    write: (table: string, columns: Columns) => void,
    key: string,
    entity: Entity,
    { id, record, position, payload }: NewRow,
    { cancel, auditRows = true }: WriteOptions,
  ): void {
    // The sales of a restored or imported history keep their lines only once.
    const own = entity === "sales" && !auditRows ? { ...(record as StoredRecord), items: [] } : record;
    const columns = Object.assign(head(key, id, position, record, payload ?? pack(own)), fields(entity, record, key));
    if (columns.serial && isSerialTaken(columns)) columns.serial = null;
    write(tables[entity], columns);
    if (!isRecord(record)) return;
    for (const child of childRows(entity, record, id)) {
      cancel?.();
      write(child.table, childColumns(key, id, position, child));
    }
  }

  function childColumns(key: string, id: string, position: number, child: ChildRow): Columns {
    const packed = child.line === undefined ? "{}" : pack(child.record);
    return Object.assign(head(key, id + child.idSuffix, child.line ?? position, child.record, packed), child.columns);
  }

  /** Only the first variant with a serial number has it in its column; the records of the others keep it all the same. */
  function isSerialTaken({ serial, id }: Columns): boolean {
    return (
      statement("SELECT 1 FROM variants WHERE serial = ? AND serial <> '' AND id <> ?").get(serial, id) !== undefined
    );
  }

  function head(key: string, id: string, position: number, record: Storable, payload: string): Columns {
    const { createdAt, updatedAt, externalId } = isRecord(record) ? record : {};
    const now = clock();
    return {
      id,
      shop_id: "default",
      created_at: createdAt ? instant(createdAt) : now,
      updated_at: updatedAt ? instant(updatedAt) : now,
      external_id: text(externalId),
      source_key: key,
      position,
      payload,
    };
  }

  return {
    insert(key: string, entity: Entity, row: NewRow, options: WriteOptions = {}): void {
      writeRecord(insertRow, key, entity, row, options);
    },

    /** Writes a record over its stored one. */
    replace(key: string, entity: Entity, row: NewRow, options: WriteOptions = {}): void {
      writeRecord(updateRow, key, entity, row, options);
      const lines = lineTable(entity);
      if (!lines || !isRecord(row.record)) return;
      // Lines that the record no longer has.
      statement(`DELETE FROM ${lines.name} WHERE ${lines.parent} = ? AND position >= ?`).run(
        row.id,
        recordsOf(row.record.items).length,
      );
    },

    /** Writes what a stored record has beside its lines, for tables that an older version did not have. */
    insertParts(key: string, entity: Entity, { id, record, position }: NewRow & { record: StoredRecord }): void {
      for (const part of partRows(entity, record, id)) insertRow(part.table, childColumns(key, id, position, part));
    },

    remove(entity: Entity, id: string): void {
      for (const { name, parent } of childTables(entity)) {
        statement(`DELETE FROM ${name} WHERE ${parent} = ?`).run(id);
      }
      statement(`DELETE FROM ${tables[entity]} WHERE id = ?`).run(id);
    },

    /** Every row of a key. */
    removeAll(key: string): void {
      const entity = collections.get(key);
      const children = entity ? childTables(entity).map(({ name }) => name) : [];
      for (const table of [...children, entity ? tables[entity] : "settings"]) {
        statement(`DELETE FROM ${table} WHERE source_key = ?`).run(key);
      }
    },
  };
}

export type Rows = ReturnType<typeof createRows>;
