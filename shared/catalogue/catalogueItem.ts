import { isLooseProduct } from "../money/quantities";
import type { ProductHeader, ProductStatus, Variant } from "../records/product";
import type { ColorOption } from "./businessTypes";
import { godownOf } from "./godown";
import { type ItemFields, itemFields } from "./itemFields";
import { getVariantStatus } from "./variants";

/** What screens list, search and sell: a variant with all that its product says of it. */
export interface CatalogueItem extends ItemFields {
  /** The variant's id, which carts, stock moves and purchases call `productId`. */
  id: number;
  headerId: number;
  name: string;
  sku: string;
  barcode: string;
  price: number;
  cost: number;
  /** Rupees off one unit. */
  discount: number;
  stock: number;
  godownStock: number;
  lowStockLimit: number;
  category: string;
  brand: string;
  image: string;
  status: ProductStatus;
  size: string;
  unit: string;
  /** Sold by weight or measure. */
  loose: boolean;
  color: ColorOption;
  /** Removed goods stay in the list: old bills and stock moves name them. */
  deletedAt: string | null;
}

/** The colour shown for a name that the shop's colours don't have. */
export const UNKNOWN_COLOR = "#64748b";

export function catalogueItem(
  header: ProductHeader,
  variant: Variant,
  { packName, hex = UNKNOWN_COLOR }: { packName: string; hex?: string },
): CatalogueItem {
  // Rows of old backups may have null in its place.
  const attributes = variant.attributes ?? {};
  return {
    id: variant.id,
    headerId: header.id,
    name: header.name,
    sku: variant.sku,
    barcode: variant.barcode,
    price: variant.price,
    cost: variant.cost,
    discount: variant.discount,
    stock: variant.stock,
    godownStock: godownOf(variant),
    lowStockLimit: variant.lowStockLimit,
    category: header.category,
    brand: header.brand,
    image: header.image ?? "",
    status: getVariantStatus(header, variant),
    size: attributes.size ?? "",
    unit: header.attributes?.unit ?? "",
    loose: isLooseProduct(header.attributes, attributes.pack_size),
    color: { name: attributes.color ?? "", hex },
    deletedAt: variant.deletedAt ?? header.deletedAt ?? null,
    // Last: what is added after a spread makes an object twenty times slower, and there are 20,000.
    ...itemFields(header, variant, packName),
  };
}
