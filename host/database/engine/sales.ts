import type { Database } from "better-sqlite3";
import { inRupees } from "./codec";
import { hideFromApp, mayHide } from "./hiddenFields";
import { fieldSetter } from "./recordText";
import { statementCache } from "./statements";

type SaleRow = [id: string, payload: string, total: number, subtotal: number, discount: number, tax: number];
type LineRow = [saleId: string, payload: string, quantity: unknown, price: number, discount: number];

/** So many sales at a time: the rows of a whole history would not fit into the memory of a shop PC. */
const CHUNK = 500;

/** An amount as it stands in stored texts. */
export const packedMoney = (paisa: number): string => `{"$paisa":${paisa}}`;

const setLineFigures = fieldSetter("price", "discount", "quantity");
const setSaleFigures = fieldSetter("items", "total", "subtotal", "discount", "tax");

const SALES = `
  SELECT sales.id, payload, total_paisa, subtotal_paisa, discount_paisa, tax_paisa
  FROM json_each(?) AS wanted CROSS JOIN sales ON sales.id = wanted.value
  ORDER BY wanted.key`;
const LINES = `
  SELECT sale_id, payload, quantity, unit_price_paisa, discount_paisa
  FROM sale_lines
  WHERE source_key = ? AND sale_id IN (SELECT value FROM json_each(?))
  ORDER BY sale_id, position`;

/** Reads whole sales: their totals and lines stand in columns and rows of their own, which count. */
export function createSaleReader(connection: Database) {
  const rows = statementCache(connection, (statement) => statement.raw());

  function packedSales(key: string, ids: readonly string[]): string[] {
    const wanted = JSON.stringify(ids);
    const sales = rows(SALES).all(wanted) as SaleRow[];
    // Every new sale is looked for before it is written.
    if (sales.length === 0) return [];
    const lines = new Map<string, string[]>();
    for (const [saleId, payload, quantity, price, discount] of rows(LINES).all(key, wanted) as LineRow[]) {
      const line = setLineFigures(payload, packedMoney(price), packedMoney(discount), JSON.stringify(quantity));
      const known = lines.get(saleId);
      if (known) known.push(line);
      else lines.set(saleId, [line]);
    }
    return sales.map(([id, payload, total, subtotal, discount, tax]) =>
      setSaleFigures(
        payload,
        `[${lines.get(id)?.join(",") ?? ""}]`,
        packedMoney(total),
        packedMoney(subtotal),
        packedMoney(discount),
        packedMoney(tax),
      ),
    );
  }

  return {
    /** The JSON text of the sales with these row ids, in their order; without hidden fields for the screens. */
    list(key: string, ids: readonly string[], app = false): string {
      const parts: string[] = [];
      for (let start = 0; start < ids.length; start += CHUNK) {
        const sales = inRupees(packedSales(key, ids.slice(start, start + CHUNK)).join(","));
        if (!sales) continue;
        parts.push(parts.length === 0 ? "[" : ",");
        parts.push(app && mayHide(sales) ? hideFromApp(`[${sales}]`).slice(1, -1) : sales);
      }
      // Joined with the rest: put around the whole history, the brackets would cost another copy of it.
      return parts.length === 0 ? "[]" : [...parts, "]"].join("");
    },
  };
}

export type SaleReader = ReturnType<typeof createSaleReader>;
