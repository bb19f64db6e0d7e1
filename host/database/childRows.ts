import type { StoredRecord } from "../../shared/records/common";
import { paisa } from "./codec";
import { amount, type Columns, type Entity, reference, text } from "./collections";
import { recordsOf } from "./jsonValues";

/** A record's part that has a row of its own. */
export interface ChildRow {
  table: string;
  /** Added to the row id of the record it belongs to. */
  idSuffix: string;
  record: StoredRecord;
  columns: Columns;
  /** Lines have an order and a stored text of their own; the price and the stock of a variant don't. */
  line?: number;
}

/** A child table and its indexed column that names the row it belongs to. */
type ChildTable = readonly [table: string, parent: string];

export const lineTables = {
  sales: ["sale_lines", "sale_id"],
  purchases: ["purchase_lines", "purchase_id"],
} as const satisfies Partial<Record<Entity, ChildTable>>;

export const childTables: Readonly<Partial<Record<Entity, readonly ChildTable[]>>> = {
  variants: [
    ["prices", "id"],
    ["stock", "id"],
  ],
  sales: [lineTables.sales],
  purchases: [lineTables.purchases],
};

/** The child rows of a record whose row has this id. */
export function childRows(entity: Entity, record: StoredRecord, id: string): ChildRow[] {
  if (entity === "variants") return variantRows(record, id);
  if (entity !== "sales" && entity !== "purchases") return [];
  const [table] = lineTables[entity];
  const lineColumns = entity === "sales" ? saleLine : purchaseLine;
  return recordsOf(record.items).map((line, index) => ({
    table,
    idSuffix: `:line:${index}`,
    record: line,
    columns: lineColumns(line, id),
    line: index,
  }));
}

function variantRows(variant: StoredRecord, id: string): ChildRow[] {
  const price = {
    variant_id: id,
    price_paisa: paisa(variant.price),
    cost_paisa: paisa(variant.cost),
    discount_paisa: paisa(variant.discount),
  };
  const stock = {
    variant_id: id,
    quantity: amount(variant.stock ?? 0),
    low_stock_limit: amount(variant.lowStockLimit ?? 0),
  };
  return [
    { table: "prices", idSuffix: "", record: variant, columns: price },
    { table: "stock", idSuffix: "", record: variant, columns: stock },
  ];
}

const variantOf = (line: StoredRecord) => reference("pos_variants", line.variantId ?? line.productId);

const saleLine = (line: StoredRecord, saleId: string): Columns => ({
  sale_id: saleId,
  variant_id: variantOf(line),
  sku: text(line.sku),
  quantity: amount(line.quantity ?? 0),
  unit_price_paisa: paisa(line.price),
  discount_paisa: paisa(line.discount),
  // What a line has cost stays unknown when it was not known at the sale.
  cost_paisa: line.cost == null ? null : paisa(line.cost),
  tax_rate: amount(line.taxRate),
  tax_paisa: paisa(line.tax),
  uom: text(line.uom),
});

const purchaseLine = (line: StoredRecord, purchaseId: string): Columns => {
  const cost = line.cost ?? line.purchasePrice;
  return {
    purchase_id: purchaseId,
    variant_id: variantOf(line),
    qty: amount(line.qty),
    unit_cost_paisa: paisa(cost),
    line_total_paisa: paisa(Number(line.qty) * Number(cost ?? 0)),
    batch_no: text(line.batchNo),
    expiry_date: text(line.expiryDate),
  };
};
