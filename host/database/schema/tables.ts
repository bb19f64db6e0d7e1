/** A column's name and its declaration. */
export type Column = readonly [name: string, declaration: string];

/**
 * These tables get exactly the columns listed, without the head and storage columns of the
 * business tables. createTables makes them only where they are missing and doesn't compare the
 * columns of existing ones, so a column added here reaches new tables only. The declaration of
 * storage_keys is repeated in migrateStorageKeys, which builds a replacement table and renames it;
 * the two must stay alike. That rebuilding also relies on the implicit rowid, which a table with a
 * TEXT primary key still has, to keep the keys in their order.
 */
export const plainTables: Readonly<Record<string, readonly Column[]>> = {
  app_storage: [
    ["key", "TEXT PRIMARY KEY"],
    ["value", "TEXT NOT NULL"],
    ["updated_at", "INTEGER NOT NULL"],
  ],
  storage_migrations: [["id", "TEXT PRIMARY KEY"]],
  storage_keys: [["key", "TEXT PRIMARY KEY"]],
};

/** The columns that every business table begins with. */
export const headColumns: readonly Column[] = [
  ["id", "TEXT PRIMARY KEY"],
  ["shop_id", "TEXT NOT NULL DEFAULT 'default'"],
  ["created_at", "INTEGER NOT NULL"],
  ["updated_at", "INTEGER NOT NULL"],
  ["external_id", "TEXT"],
];

/** What places a row under its storage key, after the table's own columns. */
export const storageColumns: readonly Column[] = [
  ["source_key", "TEXT NOT NULL DEFAULT ''"],
  ["position", "INTEGER NOT NULL DEFAULT 0"],
  ["payload", "TEXT NOT NULL DEFAULT '{}'"],
];

/**
 * Suppliers and customers share this one list, so a change here applies to both tables. In a new
 * table these columns stand between the head columns and the storage columns. An existing table
 * gets only missing storage columns from createTables. That is why a dropped balance_paisa doesn't
 * come back at the next start, and why a further party column belongs in addedColumns, once under
 * each table's name. If such a column is NOT NULL it also needs a default other than null, or
 * SQLite refuses to add it. Only the name has to be given for a row; the contact details may stay
 * null.
 */
const partyColumns: readonly Column[] = [
  ["name", "TEXT NOT NULL"],
  ["phone", "TEXT"],
  ["address", "TEXT"],
  ["email", "TEXT"],
  // Dropped again by the first data upgrade: balances are summed from the ledger.
  ["balance_paisa", "INTEGER NOT NULL DEFAULT 0"],
];

/** The business tables of the first layout with their own columns, in the order of their creation. */
export const businessTables: Readonly<Record<string, readonly Column[]>> = {
  products: [
    ["name", "TEXT NOT NULL"],
    ["category_id", "TEXT"],
    ["brand", "TEXT"],
    ["status", "TEXT NOT NULL DEFAULT 'Active'"],
  ],
  variants: [
    ["product_id", "TEXT NOT NULL"],
    ["sku", "TEXT NOT NULL"],
    ["barcode", "TEXT"],
    ["attributes", "TEXT NOT NULL DEFAULT '{}'"],
  ],
  prices: [
    ["variant_id", "TEXT NOT NULL"],
    ["price_paisa", "INTEGER NOT NULL DEFAULT 0"],
    ["cost_paisa", "INTEGER NOT NULL DEFAULT 0"],
    ["discount_paisa", "INTEGER NOT NULL DEFAULT 0"],
  ],
  stock: [
    ["variant_id", "TEXT NOT NULL"],
    ["quantity", "INTEGER NOT NULL DEFAULT 0"],
    ["low_stock_limit", "INTEGER NOT NULL DEFAULT 0"],
  ],
  categories: [
    ["name", "TEXT NOT NULL"],
    ["kind", "TEXT NOT NULL DEFAULT 'category'"],
  ],
  suppliers: partyColumns,
  customers: partyColumns,
  purchases: [
    ["supplier_id", "TEXT"],
    ["total_paisa", "INTEGER NOT NULL DEFAULT 0"],
    ["date", "TEXT"],
    ["notes", "TEXT"],
  ],
  sales: [
    ["customer_id", "TEXT"],
    ["total_paisa", "INTEGER NOT NULL DEFAULT 0"],
    ["subtotal_paisa", "INTEGER NOT NULL DEFAULT 0"],
    ["discount_paisa", "INTEGER NOT NULL DEFAULT 0"],
    ["tax_paisa", "INTEGER NOT NULL DEFAULT 0"],
    ["payment_method", "TEXT"],
    ["status", "TEXT NOT NULL DEFAULT 'completed'"],
    ["time", "INTEGER"],
  ],
  sale_lines: [
    ["sale_id", "TEXT NOT NULL"],
    ["variant_id", "TEXT"],
    ["sku", "TEXT"],
    ["quantity", "INTEGER NOT NULL DEFAULT 0"],
    ["unit_price_paisa", "INTEGER NOT NULL DEFAULT 0"],
    ["discount_paisa", "INTEGER NOT NULL DEFAULT 0"],
  ],
  ledger: [
    ["party_id", "TEXT"],
    ["party_type", "TEXT"],
    ["type", "TEXT NOT NULL"],
    ["amount_paisa", "INTEGER NOT NULL DEFAULT 0"],
    ["description", "TEXT"],
    ["date", "TEXT"],
  ],
  cash_txns: [
    ["direction", "TEXT NOT NULL"],
    ["method", "TEXT"],
    ["amount_paisa", "INTEGER NOT NULL DEFAULT 0"],
    ["description", "TEXT"],
    ["date", "TEXT"],
    ["account_head", "TEXT"],
  ],
  stock_moves: [
    ["variant_id", "TEXT"],
    ["type", "TEXT NOT NULL"],
    ["quantity", "INTEGER NOT NULL DEFAULT 0"],
    ["reason", "TEXT"],
    ["date", "TEXT"],
    ["user", "TEXT"],
  ],
  employees: [
    ["name", "TEXT NOT NULL"],
    ["phone", "TEXT"],
    ["role", "TEXT"],
    ["status", "TEXT"],
  ],
  expenses: [
    ["category", "TEXT NOT NULL"],
    ["description", "TEXT"],
    ["amount_paisa", "INTEGER NOT NULL DEFAULT 0"],
    ["date", "TEXT"],
  ],
  users: [
    ["username", "TEXT NOT NULL"],
    ["name", "TEXT"],
    ["role", "TEXT"],
    ["password_hash", "TEXT"],
    ["status", "TEXT"],
  ],
  settings: [
    ["key", "TEXT NOT NULL"],
    ["value", "TEXT NOT NULL"],
  ],
  activity_log: [
    ["user_id", "TEXT"],
    ["action", "TEXT NOT NULL"],
    ["entity", "TEXT"],
    ["entity_id", "TEXT"],
    ["metadata", "TEXT"],
  ],
  sale_returns: [["original_order_id", "TEXT"]],
  attendance: [],
};

/** Columns that later versions added, in their physical order. */
export const addedColumns: Readonly<Record<string, readonly Column[]>> = {
  products: [["pct_code", "TEXT"]],
  variants: [
    ["expiry_date", "TEXT"],
    ["batch_no", "TEXT"],
    ["serial", "TEXT"],
    ["warranty_months", "INTEGER"],
  ],
  purchases: [
    ["invoice_no", "TEXT"],
    ["payment_mode", "TEXT NOT NULL DEFAULT 'credit'"],
    ["status", "TEXT NOT NULL DEFAULT 'pending'"],
    ["subtotal_paisa", "INTEGER NOT NULL DEFAULT 0"],
    ["discount_paisa", "INTEGER NOT NULL DEFAULT 0"],
    ["tax_paisa", "INTEGER NOT NULL DEFAULT 0"],
    ["other_charges_paisa", "INTEGER NOT NULL DEFAULT 0"],
  ],
  sales: [
    ["business_date", "TEXT"],
    ["fbr_status", "TEXT NOT NULL DEFAULT 'disabled'"],
    ["fbr_invoice_number", "TEXT"],
    ["fbr_posted_at", "TEXT"],
    ["fbr_last_error", "TEXT"],
    ["invoice_type", "TEXT NOT NULL DEFAULT 'sale'"],
    ["has_installment", "INTEGER NOT NULL DEFAULT 0"],
  ],
  sale_lines: [
    // No default: a line whose cost is unknown keeps it empty for good.
    ["cost_paisa", "INTEGER"],
    ["tax_rate", "REAL"],
    ["tax_paisa", "INTEGER NOT NULL DEFAULT 0"],
    ["uom", "TEXT"],
  ],
};

/** What lists search, narrow and sum sales by; a row for each. */
export const saleSearchColumns: readonly Column[] = [
  ...headColumns,
  ...storageColumns,
  ["business_date", "TEXT"],
  ["time", "INTEGER"],
  ["status", "TEXT NOT NULL"],
  ["payment_method", "TEXT NOT NULL"],
  ["is_above_rate", "INTEGER NOT NULL"],
  ["total_paisa", "INTEGER NOT NULL"],
  ["discount_paisa", "INTEGER NOT NULL"],
  ["tax_paisa", "INTEGER NOT NULL"],
  ["bill_texts", "TEXT NOT NULL"],
  ["buyer_texts", "TEXT NOT NULL"],
];

/**
 * Here the storage columns come before the table's own, unlike in the business tables.
 * migrateBusinessSchema creates the table after its loop over addedColumns, so an entry for
 * purchase_lines there would fail in a new shop: no column would be found present, and ALTER TABLE
 * would meet a missing table. Because the table isn't in businessTables either, migrateStorageKeys
 * doesn't collect its source_key values. An insert must name purchase_id and qty, which have no
 * default, while variant_id may stay null. An omitted unit cost becomes 0 and can't be told from a
 * real 0, whereas cost_paisa of a sale line stays empty.
 */
export const purchaseLineColumns: readonly Column[] = [
  ...headColumns,
  ...storageColumns,
  ["purchase_id", "TEXT NOT NULL"],
  ["variant_id", "TEXT"],
  ["qty", "INTEGER NOT NULL"],
  ["unit_cost_paisa", "INTEGER NOT NULL DEFAULT 0"],
  ["line_total_paisa", "INTEGER NOT NULL DEFAULT 0"],
  ["batch_no", "TEXT"],
  ["expiry_date", "TEXT"],
];
