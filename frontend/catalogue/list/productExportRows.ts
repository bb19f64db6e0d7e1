/*
 * Turns catalogue items into a table: one row of headings, then one row of cells for each item, in
 * the order given. A row draws on three sources: the item itself, its variant's attributes looked
 * up by item id, and its product's attributes looked up by header id. The lookups and the sets of
 * loose and packed products are built once, before the rows that read them.
 */
import type { BusinessType } from "../../../shared/catalogue/businessTypes";
import type { CatalogueItem } from "../../../shared/catalogue/catalogueItem";
import type { ProductHeader, Variant } from "../../../shared/records/product";

type Cell = string | number;

/** A table of the catalogue under the names that the product import reads back. */
export function productExportRows(
  items: readonly CatalogueItem[],
  variants: readonly Variant[],
  { id: businessTypeId, variantAttributes, productAttributes }: BusinessType,
  products: readonly ProductHeader[],
): Cell[][] {
  const variantById = new Map(variants.map((variant) => [variant.id, variant]));
  const productById = new Map(products.map((product) => [product.id, product]));
  const labels = (fields: typeof variantAttributes) => fields.map(({ label }) => label);
  // Headings and cells are matched by position alone, so a column that is added, moved or dropped
  // here needs the same change in `cells`.
  const headings = [
    ...["ID", "Barcode", "Name", "Category", "Brand", "Price", "Cost", "Stock", "Low Stock Limit", "Status", "Unit"],
    ...labels(variantAttributes),
    ...["Product Group ID", "Business Type", "Discount", "Sold Loose"],
    ...labels(productAttributes),
  ];
  const idsOf = (isLoose: boolean) =>
    new Set(items.flatMap(({ loose, headerId }) => (loose === isLoose ? headerId : [])));
  const [loose, packed] = [idsOf(true), idsOf(false)];
  /** One word for the whole product; none where its unit and its packs decide, as they do again after an import. */
  const soldLoose = ({ headerId }: CatalogueItem) => {
    if (loose.has(headerId) && packed.has(headerId)) return "";
    return loose.has(headerId) ? "Yes" : "No";
  };
  const cells = (item: CatalogueItem): Cell[] => {
    // Without a stored variant or product the lookup gives undefined, and the attribute cells turn
    // into empty text, so the row keeps its width.
    const own = variantById.get(item.id)?.attributes;
    const shared = productById.get(item.headerId)?.attributes;
    return [
      ...[item.id, item.barcode.trim() || item.sku, item.name, item.category, item.brand],
      ...[item.price, item.cost, item.stock, item.lowStockLimit, item.status, item.unit],
      ...variantAttributes.map(({ key }) => own?.[key] ?? ""),
      ...[item.headerId, businessTypeId, item.discount, soldLoose(item)],
      ...productAttributes.map(({ key }) => shared?.[key] ?? ""),
    ];
  };
  return [headings, ...items.map(cells)];
}
