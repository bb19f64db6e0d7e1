import { isLooseProduct, roundQty } from "../../money/quantities";
import type { Piecewise } from "../../piecewise";
import type { ProductHeader, Variant } from "../../records/product";
import { clampGodown } from "../godown";
import { type ImportEvent, type ImportedRows, importMove, readMoney, readQuantity, readStatus } from "./newProducts";
import type { ReadRow } from "./readRows";

export interface UpdateEvent extends ImportEvent {
  /** Whether the file's stock counts. */
  takesStock?: boolean;
}

/** The saved records after the rows that mean them. Where several rows mean one record, the last one decides. */
export function* updatedProducts(
  rows: readonly ReadRow[],
  stored: readonly ProductHeader[],
  event: UpdateEvent,
): Piecewise<ImportedRows> {
  const storedById = new Map(stored.map((product) => [Number(product.id), product]));
  const products = new Map<number, ProductHeader>();
  const variants = new Map<number, Variant>();
  const moves = new Map<number, ImportedRows["moves"][number]>();

  for (const row of rows) {
    yield;
    if (!row.saved) continue;
    const product = storedById.get(Number(row.saved.productId));
    if (product) products.set(product.id, updatedProduct(product, row, event));

    const variant = updatedVariant(row.saved, row, event);
    variants.set(variant.id, variant);
    const qty = roundQty(variant.stock - (row.saved.stock || 0));
    const change = { qty, type: "adjustment", reason: "Stock replaced by re-import", idEnd: "upd" } as const;
    if (qty === 0) moves.delete(variant.id);
    else moves.set(variant.id, importMove(variant, change, event));
  }
  return { products: [...products.values()], variants: [...variants.values()], moves: [...moves.values()] };
}

function updatedProduct(
  product: ProductHeader,
  { fields, attributes, saved }: ReadRow,
  { at }: ImportEvent,
): ProductHeader {
  const { loose, ...given } = attributes.product;
  // Where nobody has chosen it, the unit goes on deciding.
  const isLoose = isLooseProduct(product.attributes, saved?.attributes?.pack_size);
  const isChosen = loose && (product.attributes?.loose || loose !== (isLoose ? "Yes" : "No"));
  return {
    ...product,
    name: fields.name || product.name,
    category: fields.category || product.category,
    brand: fields.brand || product.brand,
    attributes: { ...product.attributes, ...given, ...(isChosen && { loose }) },
    updatedAt: at,
  };
}

/** A list of the stock calls what is on the shelf "In Stock", also when it was withdrawn from sale. */
const STATUS = /^(?:active|inactive|draft)$/i;

function updatedVariant(saved: Variant, { fields, attributes }: ReadRow, { at, takesStock }: UpdateEvent): Variant {
  const given = <Value>(text: string | undefined, read: (text: string) => Value, otherwise: Value) =>
    text ? read(text) : otherwise;
  return clampGodown({
    ...saved,
    attributes: { ...saved.attributes, ...attributes.variant },
    price: given(fields.price, readMoney, saved.price),
    cost: given(fields.cost, readMoney, saved.cost),
    discount: given(fields.discount, readMoney, saved.discount),
    stock: takesStock ? given(fields.stock, readQuantity, saved.stock) : saved.stock,
    lowStockLimit: given(fields.lowStockLimit, readQuantity, saved.lowStockLimit),
    status: STATUS.test(fields.status ?? "") ? readStatus(fields.status) : saved.status,
    updatedAt: at,
  });
}
