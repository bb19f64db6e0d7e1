export interface Index {
  name: string;
  table: string;
  columns: string;
  unique?: boolean;
  where?: string;
}

/** Tables whose rows are read in the order of their key. */
const orderedTables = [
  "products",
  "variants",
  "prices",
  "stock",
  "categories",
  "suppliers",
  "customers",
  "purchases",
  "sales",
  "sale_lines",
  "ledger",
  "cash_txns",
  "stock_moves",
  "employees",
  "expenses",
  "users",
  "settings",
  "activity_log",
  "purchase_lines",
  "sale_returns",
  "attendance",
];

const index = (table: string, name: string, columns: string): Index => ({ name, table, columns });

/** Bills of this PC that carry their business date: others were copied from the shop's other counters, or are older. */
export const OWN_BILLS = `instr(payload, '"mirrored":true') = 0 AND instr(payload, '"businessDate":"') > 0`;

/** Movements that belong to no bill. */
export const OTHER_MOVES = "type NOT IN ('sale', 'return')";

export const indexes: readonly Index[] = [
  index("purchase_lines", "purchase_lines_shop_source_idx", "shop_id, source_key"),
  ...orderedTables.map((table) => index(table, `${table}_source_pos_idx`, "source_key, position")),
  // The lines of many sales in one read.
  index("sale_lines", "sale_lines_source_sale_idx", "source_key, sale_id, position"),
  index("sale_lines", "sale_lines_sale_idx", "sale_id"),
  index("sale_lines", "sale_lines_variant_idx", "variant_id"),
  index("purchase_lines", "purchase_lines_purchase_idx", "purchase_id"),
  index("sales", "sales_business_date_idx", "source_key, business_date"),
  index("sales", "sales_time_idx", "time"),
  // The recent sales that screens hold, without reading the whole history.
  index("sales", "sales_source_time_idx", "source_key, time"),
  index("sales", "sales_customer_total_idx", "source_key, customer_id, total_paisa"),
  index("variants", "variants_barcode_idx", "barcode"),
  index("variants", "variants_sku_idx", "sku"),
  index("variants", "variants_product_idx", "product_id"),
  index("ledger", "ledger_party_idx", "party_type, party_id"),
  // Balances are summed from this index alone.
  index("ledger", "ledger_party_amount_idx", "party_type, party_id, amount_paisa"),
  index("stock_moves", "stock_moves_variant_idx", "variant_id"),
  index("stock_moves", "stock_moves_date_idx", "date"),
  index("cash_txns", "cash_txns_date_idx", "date"),
  index("sales", "sales_external_idx", "external_id"),
  index("products", "products_external_idx", "external_id"),
  index("variants", "variants_external_idx", "external_id"),
  index("customers", "customers_external_idx", "external_id"),
  index("suppliers", "suppliers_external_idx", "external_id"),
  index("purchases", "purchases_external_idx", "external_id"),
  index("sale_returns", "sale_returns_order_idx", "source_key, original_order_id"),
  index("sales", "sales_fbr_queue_idx", "shop_id, fbr_status"),
  index("activity_log", "activity_log_time_idx", "created_at, user_id, id"),
  index("activity_log", "activity_log_record_idx", "entity_id"),
  // Instalment sales stay at hand however old they are.
  { name: "sales_installment_idx", table: "sales", columns: "has_installment", where: "has_installment = 1" },
  // What a bank may still owe is counted however old it is.
  { name: "sales_kissan_idx", table: "sales", columns: "payment_method", where: "payment_method = 'Kissan Card'" },
  // What has changed the stock without a bill, among a million movements that bills have written.
  { name: "stock_moves_other_idx", table: "stock_moves", columns: "source_key, date", where: OTHER_MOVES },
  { name: "sales_own_day_idx", table: "sales", columns: "source_key, business_date", where: OWN_BILLS },
];

/** One row a serial number; made by the data upgrade that first clears what older shops entered twice. */
export const serialIndex: Index = {
  name: "variants_serial_idx",
  table: "variants",
  columns: "serial",
  unique: true,
  where: "serial IS NOT NULL AND serial <> ''",
};
