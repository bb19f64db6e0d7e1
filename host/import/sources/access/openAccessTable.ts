import { setImmediate as pause } from "node:timers/promises";
import type { Column, default as MDBReader, Table, Value } from "mdb-reader";
import { Refusal } from "../../../../shared/refusal";
import { newRow, type SourceColumn, type SourceRow, type SourceTable, type SourceValue } from "../importSource";
import { toSourceValue } from "./accessValues";
import { calculatedKind, calculatedValue } from "./calculatedColumns";

const CHUNK = 500;
/** To find a chunk, the table is read from its start: a large one is cut into no more than this many. */
const MAX_CHUNKS = 100;
/** Earlier texts of a column that keeps them. */
const OLD_VERSIONS = /^VersionHistory_/;

const TYPES: Partial<Record<Column["type"], SourceColumn["type"]>> = {
  boolean: "bit",
  byte: "int",
  integer: "int",
  long: "int",
  bigint: "int",
  currency: "decimal",
  float: "decimal",
  double: "decimal",
  numeric: "decimal",
  datetime: "datetime",
  datetimextended: "datetime",
  binary: "binary",
  ole: "binary",
};

export function openAccessTable(
  database: MDBReader,
  name: string,
  warnings: string[],
  { signal, lost }: { signal?: AbortSignal; lost?: ReadonlySet<string> } = {},
): SourceTable {
  const table = database.getTable(name);
  const columns = table
    .getColumns()
    .filter((column) => !OLD_VERSIONS.test(column.name))
    .map((column) => asReadable(column, lost?.has(column.name)));
  const plainColumns = columns.filter(({ type }) => type !== "complex").map((column) => column.name);
  if (plainColumns.length < columns.length) {
    warnings.push(
      `Table "${name}" has attachment columns; attachments from selected tables will be saved with a provenance ` +
        "manifest; map an image column to use the first supported photo.",
    );
  }
  for (const { name: column } of columns.filter(({ isLost }) => isLost)) {
    warnings.push(`Table "${name}": the calculated column "${column}" can't be read and is left empty.`);
  }
  const unreadable = new Set<string>();
  const noteUnreadable = (column: string) => {
    if (unreadable.has(column)) return;
    unreadable.add(column);
    warnings.push(`Table "${name}": column "${column}" can't be read in some rows and is left empty there.`);
  };
  const rowCount = countRows(table);

  /** A damaged value, and one that is several at once, costs neither its row nor the rest of its column. */
  function readCell(column: ReadableColumn, rowOffset: number): SourceValue {
    try {
      const [values] = table.getData({ columns: [column.name], rowOffset, rowLimit: 1 });
      return readValue(column, values?.[column.name]);
    } catch {
      noteUnreadable(column.name);
      return null;
    }
  }

  function readValue(column: ReadableColumn, stored: Value | undefined): SourceValue {
    const value = column.read(stored);
    if (value === undefined) noteUnreadable(column.name);
    return value ?? null;
  }

  function readChunk(rowOffset: number, rowLimit: number) {
    const read = (names: string[]) => table.getData({ columns: names, rowOffset, rowLimit });
    try {
      return { values: read(plainColumns), names: plainColumns };
    } catch {
      const names = plainColumns.filter((column) => isReadable(() => read([column])));
      return { values: read(names), names };
    }
  }

  async function* rows(): AsyncGenerator<SourceRow> {
    const rowLimit = Math.max(CHUNK, Math.ceil(rowCount / MAX_CHUNKS));
    let chunk: ReturnType<typeof readChunk> | undefined;
    for (let rowOffset = 0; !chunk || chunk.values.length === rowLimit; rowOffset += rowLimit) {
      signal?.throwIfAborted();
      try {
        chunk = readChunk(rowOffset, rowLimit);
      } catch {
        throw new Refusal(`Table "${name}" is damaged and can't be read to its end.`);
      }
      const together = new Set(chunk.names);
      for (const [index, values] of chunk.values.entries()) {
        const row = newRow();
        for (const column of columns) {
          const { name } = column;
          if (!together.has(name)) defineLater(row, name, () => readCell(column, rowOffset + index));
          // The library loses a column that is called like an object's own parts.
          else row[name] = Object.hasOwn(values, name) ? readValue(column, values[name]) : null;
        }
        yield row;
      }
      await pause();
    }
  }

  return {
    name,
    rowCount,
    columns: columns.map((column) => ({
      name: column.name,
      declaredType: column.type,
      type: TYPES[column.type] ?? "text",
      nullable: column.nullable,
    })),
    rows,
  };
}

interface ReadableColumn extends Column {
  /** None of its values can be had. */
  isLost: boolean;
  /** Undefined where something else is stored than a value. */
  read(value: Value | undefined): SourceValue | undefined;
}

function asReadable(column: Column, isLost?: boolean): ReadableColumn {
  const kind = isLost ? { type: column.type } : calculatedKind(column);
  if (!kind) return { ...column, isLost: false, read: (value) => toSourceValue(value, column.type) };
  return { ...column, type: kind.type, isLost: !kind.read, read: (value) => calculatedValue(value, kind) };
}

/** Access doesn't always count the last rows in a table's description. */
function countRows(table: Table): number {
  const { rowCount } = table;
  try {
    return rowCount + table.getData({ columns: [], rowOffset: rowCount }).length;
  } catch {
    return rowCount;
  }
}

function isReadable(read: () => unknown): boolean {
  try {
    read();
    return true;
  } catch {
    return false;
  }
}

/** Each cell of files costs a search through all files of the table, and most readings don't look at them. */
function defineLater(row: SourceRow, name: string, read: () => SourceValue): void {
  let value: SourceValue | undefined;
  Object.defineProperty(row, name, {
    enumerable: true,
    get() {
      value ??= read();
      return value;
    },
  });
}
