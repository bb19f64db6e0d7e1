import type { Database } from "better-sqlite3";
import type { LongTable } from "../../../shared/reports/longTable";
import { unpack } from "../engine/codec";
import { statementCache } from "../engine/statements";

/** The fields of records that have a column of their own; the others stand in the record's text. */
type Columns = Readonly<Record<string, string>>;

const rupees = (column: string) => `${column} / 100.0`;
/** The id in a row's own id, or in a reference to one. */
const idIn = (column: string, key: string) => `substr(${column}, ${key.length + 2})`;

const SALES: Columns = {
  id: idIn("record.id", "pos_completed_orders"),
  businessDate: "coalesce(record.business_date, record.payload ->> '$.date')",
  subtotal: rupees("record.subtotal_paisa"),
  discount: rupees("record.discount_paisa"),
  tax: rupees("record.tax_paisa"),
  total: rupees("record.total_paisa"),
  paymentMethod: "record.payment_method",
  status: "record.status",
};

const SALE_LINES: Columns = {
  productId: `CAST(${idIn("record.variant_id", "pos_variants")} AS INTEGER)`,
  sku: "record.sku",
  quantity: "record.quantity",
  price: rupees("record.unit_price_paisa"),
  cost: rupees("record.cost_paisa"),
};

const STOCK_MOVES: Columns = {
  productId: `CAST(${idIn("record.variant_id", "pos_variants")} AS INTEGER)`,
  date: "record.date",
  type: "record.type",
  qty: "record.quantity",
  reason: "record.reason",
  user: "record.user",
  externalId: "record.external_id",
};

/** Fields that hold more than one value. */
const NESTED: ReadonlySet<string> = new Set([
  "payments",
  "khata",
  "exchange",
  "installment",
  "kissanCard",
  "agri",
  "rxInfo",
]);

/** So many records at a time: their ids and texts need little memory, whatever the history. */
const PIECE = 1_000;

type Fields = Record<string, unknown>;

/**
 * Reads some fields of many records, which is what takes long of a whole history: a record has ten times as much text as
 * a sum needs of it. `goOn` is called between pieces and ends the reading by throwing.
 */
export function createFieldReader(connection: Database, goOn: () => void = () => {}) {
  const statement = statementCache(connection, (prepared) => prepared.raw());

  const columnsOf = (columns: Columns, fields: readonly string[]) =>
    fields.map((field) => columns[field] ?? `record.payload ->> '$.${field}'`).join(", ");

  function* pieces(rows: readonly number[]): Generator<string> {
    for (let start = 0; start < rows.length; start += PIECE) {
      goOn();
      yield JSON.stringify(rows.slice(start, start + PIECE));
    }
  }

  /** The lines of these sales, by the sales' rows. */
  function linesOf(wanted: string, fields: readonly string[], needed: string | undefined): Map<number, Fields[]> {
    const lines = new Map<number, Fields[]>();
    // In the order of the index, which is that of the lines.
    const read = statement(`
      SELECT sales.rowid, ${columnsOf(SALE_LINES, fields)} FROM json_each(?) AS wanted
      CROSS JOIN sales ON sales.rowid = wanted.value
      CROSS JOIN sale_lines AS record ON record.source_key = sales.source_key AND record.sale_id = sales.id
      ${needed ? `WHERE record.payload ->> '$.${needed}' <> ''` : ""}`);
    for (const values of read.all(wanted) as [number, ...unknown[]][]) {
      const known = lines.get(values[0]);
      if (known) known.push(recordOf(fields, values));
      else lines.set(values[0], [recordOf(fields, values)]);
    }
    return lines;
  }

  function* readSales(
    rows: readonly number[],
    fields: readonly string[],
    lineFields: readonly string[],
    needed?: string,
  ) {
    const read = statement(`
      SELECT record.rowid, ${columnsOf(SALES, fields)} FROM json_each(?) AS wanted
      CROSS JOIN sales AS record ON record.rowid = wanted.value`);
    for (const wanted of pieces(rows)) {
      const lines = lineFields.length > 0 ? linesOf(wanted, lineFields, needed) : undefined;
      for (const values of read.all(wanted) as [number, ...unknown[]][]) {
        const sale = recordOf(fields, values);
        sale.items = lines?.get(values[0]) ?? [];
        yield sale;
      }
    }
  }

  function* readMoves(rows: readonly number[], fields: readonly string[]) {
    const read = statement(`
      SELECT record.rowid, ${columnsOf(STOCK_MOVES, fields)} FROM json_each(?) AS wanted
      CROSS JOIN stock_moves AS record ON record.rowid = wanted.value`);
    for (const wanted of pieces(rows)) {
      for (const values of read.all(wanted) as unknown[][]) yield recordOf(fields, values);
    }
  }

  return {
    /** Where a field of the lines is needed, those without it are left out. */
    sales: (
      rows: readonly number[],
      fields: readonly string[],
      lineFields: readonly string[],
      needed?: string,
    ): LongTable<Fields> => tableOf(rows, (some) => readSales(some, fields, lineFields, needed)),
    stockMoves: (rows: readonly number[], fields: readonly string[]): LongTable<Fields> =>
      tableOf(rows, (some) => readMoves(some, fields)),
  };
}

/** Records that are read when somebody takes them. */
const tableOf = (rows: readonly number[], read: (rows: readonly number[]) => Iterable<Fields>): LongTable<Fields> => ({
  length: rows.length,
  slice: (start, end) => [...read(rows.slice(start, end))],
  [Symbol.iterator]: () => read(rows)[Symbol.iterator](),
});

/** The record of a read row, whose first value is its place in the table. */
function recordOf(fields: readonly string[], values: readonly unknown[]): Fields {
  const record: Fields = {};
  for (let index = 0; index < fields.length; index += 1) {
    const field = fields[index] as string;
    const value = values[index + 1];
    record[field] = typeof value === "string" && NESTED.has(field) ? unpack(value) : value;
  }
  return record;
}
