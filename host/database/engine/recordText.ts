import { type Entity, tables } from "./collections";

/** Where SQLite finds the stored texts of records. */
interface RecordSource {
  /** The rows of the records, as `record`, and those that belong to them. */
  tables: string;
  text: string;
}

/** An amount as it stands in stored texts. */
const money = (column: string) => `json_object('$paisa', ${column})`;

/**
 * The records of a table as they read. What stands in a row or a column of its own counts, and takes the place of what
 * the record's own text says. `app` leaves out what screens never see.
 */
export function recordSource(entity: Entity, app = false): RecordSource {
  switch (entity) {
    case "variants":
      return variants;
    case "customers":
      return withBalance("customers", "customer");
    case "suppliers":
      return withBalance("suppliers", "supplier");
    case "sales":
      return { tables: "sales AS record", text: app ? `json_remove(${sale(app)}, '$.legacy')` : `json(${sale(app)})` };
    default:
      return { tables: `${tables[entity]} AS record`, text: "record.payload" };
  }
}

const price = `CASE WHEN prices.id IS NULL THEN record.payload ELSE jsonb_set(record.payload,
    '$.price', ${money("price_paisa")},
    '$.cost', ${money("cost_paisa")},
    '$.discount', ${money("discount_paisa")}) END`;

const variants: RecordSource = {
  tables: `variants AS record
    LEFT JOIN prices ON prices.id = record.id
    LEFT JOIN stock ON stock.id = record.id`,
  text: `CASE WHEN stock.id IS NULL THEN json(${price}) ELSE json_set(${price},
    '$.stock', quantity,
    '$.lowStockLimit', low_stock_limit) END`,
};

/** What a party owes the shop counts as negative here; the ledger alone knows it. */
function withBalance(table: string, party: string): RecordSource {
  const owed = `SELECT sum(amount_paisa) FROM ledger WHERE party_type = '${party}' AND party_id = record.id`;
  return {
    tables: `${table} AS record`,
    text: `json_set(record.payload, '$.balance', ${money(`-coalesce((${owed}), 0)`)})`,
  };
}

function sale(app: boolean): string {
  const line = `jsonb_set(line.payload,
      '$.price', ${money("unit_price_paisa")},
      '$.discount', ${money("line.discount_paisa")},
      '$.quantity', quantity)`;
  return `jsonb_set(record.payload,
    '$.items', (
      SELECT jsonb_group_array(${app ? `jsonb_remove(${line}, '$.legacy')` : line} ORDER BY line.position)
      FROM sale_lines AS line
      WHERE line.source_key = record.source_key AND line.sale_id = record.id),
    '$.total', ${money("total_paisa")},
    '$.subtotal', ${money("subtotal_paisa")},
    '$.discount', ${money("record.discount_paisa")},
    '$.tax', ${money("record.tax_paisa")})`;
}
