import type { Database } from "better-sqlite3";
import { unpack } from "../engine/codec";
import { statementCache } from "../engine/statements";

/** Where the fields of a table's records stand that have a column of their own; the others stand in the record's text. */
interface ReadTable {
  name: string;
  columns: Readonly<Record<string, string>>;
}

const rupees = (column: string) => `${column} / 100.0`;
/** The id in a row's own id, or in a reference to one. */
const idIn = (column: string, key: string) => `substr(${column}, ${key.length + 2})`;

const SALES: ReadTable = {
  name: "sales",
  columns: {
    id: idIn("record.id", "pos_completed_orders"),
    businessDate: "coalesce(record.business_date, record.payload ->> '$.date')",
    subtotal: rupees("record.subtotal_paisa"),
    discount: rupees("record.discount_paisa"),
    tax: rupees("record.tax_paisa"),
    total: rupees("record.total_paisa"),
    paymentMethod: "record.payment_method",
    status: "record.status",
  },
};

const SALE_LINES: ReadTable = {
  name: "sale_lines",
  columns: {
    productId: idIn("record.variant_id", "pos_variants"),
    sku: "record.sku",
    quantity: "record.quantity",
    price: rupees("record.unit_price_paisa"),
    cost: rupees("record.cost_paisa"),
  },
};

const STOCK_MOVES: ReadTable = {
  name: "stock_moves",
  columns: {
    productId: idIn("record.variant_id", "pos_variants"),
    date: "record.date",
    type: "record.type",
    qty: "record.quantity",
    reason: "record.reason",
    user: "record.user",
  },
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

  const columnsOf = ({ columns }: ReadTable, fields: readonly string[]) =>
    fields.map((field) => columns[field] ?? `record.payload ->> '$.${field}'`).join(", ");

  function* pieces(rows: readonly number[]): Generator<string> {
    for (let start = 0; start < rows.length; start += PIECE) {
      goOn();
      yield JSON.stringify(rows.slice(start, start + PIECE));
    }
  }

  /** The lines of these sales, by the sales' rows. */
  function linesOf(wanted: string, fields: readonly string[]): Map<number, Fields[]> {
    const lines = new Map<number, Fields[]>();
    // In the order of the index, which is that of the lines.
    const read = statement(`
      SELECT sales.rowid, ${columnsOf(SALE_LINES, fields)} FROM json_each(?) AS wanted
      CROSS JOIN sales ON sales.rowid = wanted.value
      CROSS JOIN sale_lines AS record ON record.source_key = sales.source_key AND record.sale_id = sales.id`);
    for (const values of read.all(wanted) as [number, ...unknown[]][]) {
      const known = lines.get(values[0]);
      if (known) known.push(recordOf(fields, values));
      else lines.set(values[0], [recordOf(fields, values)]);
    }
    return lines;
  }

  return {
    *sales(rows: readonly number[], fields: readonly string[], lineFields: readonly string[]): Generator<Fields> {
      const read = statement(`
        SELECT record.rowid, ${columnsOf(SALES, fields)} FROM json_each(?) AS wanted
        CROSS JOIN sales AS record ON record.rowid = wanted.value`);
      for (const wanted of pieces(rows)) {
        const lines = lineFields.length > 0 ? linesOf(wanted, lineFields) : undefined;
        for (const values of read.all(wanted) as [number, ...unknown[]][]) {
          const sale = recordOf(fields, values);
          sale.items = lines?.get(values[0]) ?? [];
          yield sale;
        }
      }
    },

    *stockMoves(rows: readonly number[], fields: readonly string[]): Generator<Fields> {
      const read = statement(`
        SELECT record.rowid, ${columnsOf(STOCK_MOVES, fields)} FROM json_each(?) AS wanted
        CROSS JOIN stock_moves AS record ON record.rowid = wanted.value`);
      for (const wanted of pieces(rows)) {
        for (const values of read.all(wanted) as unknown[][]) yield recordOf(fields, values);
      }
    },
  };
}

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
