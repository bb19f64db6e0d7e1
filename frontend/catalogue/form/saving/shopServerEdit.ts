import type { Supplier } from "../../../../shared/records/party";
import type { Variant } from "../../../../shared/records/product";
import { shopImage } from "../../../core/pictures/images";
import { type CatalogueEditCommand, productEditCommand } from "../../../core/shopServer/catalogueCommand";
import type { OpenedProduct } from "../formTypes";
import { withEdits } from "./editedRecords";
import type { ProductEdit } from "./planProductSave";

/** The ids that a form gives to what it adds: the same ones at every attempt, so that the server adds it once. */
export interface ServerIds {
  request: string;
  detached: string;
  /** Those of new variants, by row key. */
  rows: Map<string, string>;
}

export const newServerIds = (): ServerIds => ({
  request: crypto.randomUUID(),
  detached: crypto.randomUUID(),
  rows: new Map(),
});

/** The edit as the shop server takes it, against the revisions that the form was opened with. */
export async function shopServerEdit(
  edit: Omit<ProductEdit, "removedIds" | "userName">,
  { product, variants: opened }: OpenedProduct,
  catalogue: { variants: readonly Variant[]; suppliers: readonly Supplier[] },
  ids: ServerIds,
): Promise<CatalogueEditCommand> {
  const header = product ? withEdits(product, edit.before, edit.header) : edit.header;
  const supplier = catalogue.suppliers.find(({ id }) => id === header.supplierId);
  const keptName = product?.supplierId == null && header.supplierId == null ? product?.supplierName : undefined;
  const openedById = new Map(opened.map((variant) => [variant.id, variant]));
  return productEditCommand({
    product: product ?? null,
    header,
    rows: [
      ...edit.saved.map(({ id, fields }) => ({ ...fields, id, stock: 0 })),
      ...edit.added.map(({ key, stock, fields }) => ({ ...fields, key, stock })),
    ],
    variants: catalogue.variants.map((variant) => openedById.get(variant.id) ?? variant),
    variantOnly: edit.variantOnly,
    detachedId: ids.detached,
    requestId: ids.request,
    ids: ids.rows,
    imageData: await shopImage(header.image),
    supplierName: supplier?.name ?? keptName ?? "",
  });
}
