import { type CatalogueItem, catalogueItem } from "../../../shared/catalogue/catalogueItem";
import type { ProductHeader, Variant } from "../../../shared/records/product";

/** What a test sells: only the fields that it is about. */
export interface Goods extends Partial<Omit<Variant, "attributes">> {
  name?: string;
  category?: string;
  /** Of the product. */
  about?: Record<string, string>;
  /** Of the variant. */
  attributes?: Record<string, string>;
}

let lastId = 0;

function records({ name, category = "", about = {}, ...own }: Goods): [ProductHeader, Variant] {
  lastId += 1;
  const id = own.id ?? lastId;
  const header = {
    id: 1000 + id,
    name: name ?? `Item ${id}`,
    category,
    brand: "",
    supplierId: null,
    taxRate: null,
    image: "",
    status: "Active",
    description: "",
    attributes: { unit: "Piece", ...about },
  } satisfies ProductHeader;
  const code = `100${id}`;
  const variant = { sku: code, barcode: code, price: 100, cost: 60, discount: 0, stock: 10, lowStockLimit: 0 };
  return [header, { ...variant, ...own, id, productId: header.id }];
}

export function item(goods: Goods = {}): CatalogueItem {
  return catalogueItem(...records(goods), { packName: "pack" });
}

/** Goods as they are stored, and as the sale screen lists them. */
export function stockOf(...goods: Goods[]) {
  const rows = goods.map(records);
  return {
    stored: { pos_products: rows.map(([header]) => header), pos_variants: rows.map(([, variant]) => variant) },
    products: rows.map((row) => catalogueItem(...row, { packName: "pack" })),
  };
}
