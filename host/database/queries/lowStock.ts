import type { Database } from "better-sqlite3";

/**
 * The variants of the products of which something may run low: one row does by itself, has expired or is off sale. Only
 * all rows of an article together tell, but a large shop's whole catalogue would hold up the till.
 */
export const lowStock =
  (connection: Database) =>
  (today: string): string[] => {
    const ids = connection
      .prepare<[string], string>(`
        SELECT id FROM variants WHERE product_id IN (
          SELECT product_id FROM stock JOIN variants ON variants.id = stock.id
          WHERE quantity <= max(low_stock_limit, 0)
            OR attributes ->> '$.expiry_date' < ?
            OR variants.payload ->> '$.status' <> 'Active')
        ORDER BY position`)
      .pluck()
      .all(today);
    return ids.map((id) => id.slice(id.indexOf(":") + 1));
  };
