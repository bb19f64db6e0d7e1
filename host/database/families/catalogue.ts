/*
 * Describes to the store how products, their variants and the option lists become table rows, and
 * what the log calls their changes. Nothing is read or written here: the functions only map a
 * record to columns, and `family` ties each list to its table. The four option lists share one
 * table, where the kind tells them apart.
 */
import type { StoredRecord } from "../../../shared/records/common";
import type { ListKey } from "../../../shared/records/stored";
import { paisa } from "../engine/codec";
import { amount, reference, text } from "../engine/columns";
import { isRecord } from "../engine/jsonValues";
import { family, type LogRule, type RecordTable } from "./family";

/** Screens know categories by their names alone; the store keeps records of them. */
export const CATEGORIES_KEY = "pos_categories" satisfies ListKey;

const products: RecordTable = {
  name: "products",
  // The category's id goes before its name, which stands in when there is no id. An empty status
  // becomes "Active" as well as a missing one.
  columns: (product) => ({
    name: text(product.name),
    category_id: reference("pos_categories", product.categoryId ?? product.category),
    brand: text(product.brand),
    status: text(product.status || "Active"),
    pct_code: text(product.pctCode),
  }),
};

/** Kept in columns of their own, which always have a value. */
const VARIANT_FIGURES = ["price", "cost", "discount", "stock", "lowStockLimit"];

const variants: RecordTable = {
  name: "variants",
  // A field of the variant itself goes before the one in its attributes, which counts only when
  // the first is null or undefined. An empty serial therefore doesn't fall back: "" beside an
  // attribute "X1" is stored as null. Without a `productId`, the variant's own id names the
  // product.
  columns(variant) {
    // Attributes that aren't an object are read as empty, so the lookups below find nothing
    // instead of failing on null.
    const attributes = isRecord(variant.attributes) ? variant.attributes : {};
    return {
      product_id: reference("pos_products", variant.productId ?? variant.id),
      sku: text(variant.sku || ""),
      barcode: text(variant.barcode),
      attributes: JSON.stringify(variant.attributes ?? {}),
      expiry_date: text(variant.expiryDate ?? attributes.expiryDate),
      batch_no: text(variant.batchNo ?? attributes.batchNo),
      serial: text((variant.serial ?? attributes.serial) || null),
      warranty_months: amount(variant.warrantyMonths ?? attributes.warrantyMonths),
    };
  },
  // Fills in the figures that are null or missing, so that the record agrees with its columns: a
  // variant with only a price of 50 also gets 0 for cost, discount, stock and limit. A complete
  // record is returned as it is.
  kept(variant) {
    const missing = VARIANT_FIGURES.filter((name) => variant[name] == null);
    return missing.length === 0 ? variant : { ...variant, ...Object.fromEntries(missing.map((name) => [name, 0])) };
  },
  parts: [
    {
      name: "prices",
      parent: "id",
      columns: (variant, id) => ({
        variant_id: id,
        price_paisa: paisa(variant.price),
        cost_paisa: paisa(variant.cost),
        discount_paisa: paisa(variant.discount),
      }),
    },
    {
      name: "stock",
      parent: "id",
      columns: (variant, id) => ({
        variant_id: id,
        quantity: amount(variant.stock ?? 0),
        low_stock_limit: amount(variant.lowStockLimit ?? 0),
      }),
    },
  ],
};

const categories: RecordTable = {
  name: "categories",
  // The kind is the key without its prefix: "pos_brands" gives "brands".
  columns: (option, key) => ({ name: text(option.name), kind: key.replace(/^pos_/, "") }),
};

/**
 * False for a record that is new or removed: only one present on both sides can have changed. The
 * comparison is strict, so 5 and "5" differ.
 */
const differs = (field: string, before?: StoredRecord, after?: StoredRecord) =>
  before !== undefined && after !== undefined && before[field] !== after[field];
const stockAction: LogRule["action"] = (before, after) =>
  differs("stock", before, after) ? "quantity-changed" : undefined;

/** What the shop sells, and the option lists that its products are described with. */
export const catalogue = family(
  { products, variants, categories },
  {
    pos_products: { table: "products", log: { action: stockAction, writtenWithDocument: "stock" } },
    pos_variants: {
      table: "variants",
      log: {
        // Stock goes before price: when one edit changes both, the entry is named
        // "quantity-changed". Without either, no special name is given.
        action: (before, after) =>
          stockAction(before, after) ?? (differs("price", before, after) ? "price-changed" : undefined),
        writtenWithDocument: "stock",
        productId: "of product",
      },
    },
    pos_categories: { table: "categories" },
    pos_brands: { table: "categories" },
    pos_sizes: { table: "categories" },
    pos_colors: { table: "categories" },
  },
);
