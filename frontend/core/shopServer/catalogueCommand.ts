import { sameId } from "../../../shared/ids";
import type { ProductHeader, Variant } from "../../../shared/records/product";
import { Refusal } from "../../../shared/refusal";
import { stableEditJson } from "../../../shared/stableJson";
import "../bridge";

const HEADER_FIELDS = [
  "name",
  "category",
  "brand",
  "description",
  "image",
  "supplierId",
  "taxRate",
  "attributes",
] as const;

type Header = Pick<ProductHeader, (typeof HEADER_FIELDS)[number] | "status">;

type PackFields = Pick<
  Variant,
  "sku" | "barcode" | "price" | "cost" | "discount" | "stock" | "lowStockLimit" | "attributes" | "status"
>;

/** One edited pack: a stored one by its id, a new one by the key of its form row. */
type EditedPack = PackFields & ({ id: number } | { id?: null; key: string });

interface ProductEdit {
  /** The stored product; none when adding one. */
  product: ProductHeader | null;
  header: Header;
  rows: readonly EditedPack[];
  /** All packs of the catalogue. */
  variants: readonly Variant[];
  /** Only the pack of the first row was opened, not the whole product. */
  variantOnly: boolean;
  /** The server's id for a new product, or for a pack that leaves its product. */
  detachedId: string;
  /** The server applies a command at most once by this id. */
  requestId: string;
  /** The server's ids of new packs by row key; filled here, so that a second try sends the same ones. */
  ids: Map<string, string>;
  imageData: string;
  supplierName: string;
  archived?: boolean;
}

export type CatalogueEditCommand = ReturnType<typeof productEditCommand>;

/** The edit of one product and its packs, as the shop server takes it: money in paisa, quantities in thousandths. */
export function productEditCommand(edit: ProductEdit) {
  const { product, header, variantOnly, archived = false } = edit;
  const sourceProduct = product && { id: serverId(product), expectedRevision: revision(product) };
  const attached = sourceProduct && !isDetached(edit) ? sourceProduct : null;
  const productId = attached?.id ?? edit.detachedId;
  const name = header.name.trim();
  const newPackStep = header.attributes.loose === "Yes" ? 1 : 1000;

  const packCommand = (row: EditedPack) => {
    const stored = storedPack(row, edit.variants);
    return {
      record: {
        id: stored ? serverId(stored) : newPackId(row, edit.ids),
        productId,
        expectedRevision: stored ? revision(stored) : null,
        name,
        barcode: row.barcode || row.sku || null,
        pricePaisa: amount(row.price, 100),
        costPaisa: amount(row.cost, 100),
        discountPaisa: amount(row.discount, 100),
        lowStockMilli: amount(row.lowStockLimit, 1000),
        quantityStepMilli: stored?.quantityStepMilli ?? newPackStep,
        attributes: row.attributes ?? {},
        active: !archived && (row.status ?? header.status) === "Active",
      },
      openingStockMilli: stored ? 0 : amount(row.stock, 1000),
      archived,
    };
  };

  return {
    requestId: edit.requestId,
    sourceProduct,
    product: {
      id: productId,
      expectedRevision: attached?.expectedRevision ?? null,
      name,
      category: header.category.trim(),
      brand: header.brand.trim(),
      description: header.description.trim(),
      taxRateBasisPoints: header.taxRate == null ? null : amount(header.taxRate, 100),
      attributes: header.attributes,
      active: (variantOnly && attached && product ? product : header).status === "Active",
    },
    imageData: edit.imageData,
    supplierName: edit.supplierName,
    variants: edit.rows.map(packCommand),
  };
}

/** A pack whose shared details were changed for it alone leaves its product, so that the other packs keep theirs. */
function isDetached({ product, header, rows, variants, variantOnly }: ProductEdit): boolean {
  if (!variantOnly || !product) return false;
  const isChanged = HEADER_FIELDS.some(
    (field) => stableEditJson(product[field] ?? null) !== stableEditJson(header[field] ?? null),
  );
  return isChanged && variants.some(({ id, productId }) => sameId(productId, product.id) && !sameId(id, rows[0]?.id));
}

function storedPack(row: EditedPack, variants: readonly Variant[]): Variant | null {
  if (row.id == null) return null;
  const stored = variants.find(({ id }) => sameId(id, row.id));
  if (!stored) throw new Refusal("Variant no longer exists. Reopen the product.");
  return stored;
}

function newPackId(row: EditedPack, ids: Map<string, string>): string {
  const key = "key" in row ? row.key : "";
  const id = ids.get(key) ?? crypto.randomUUID();
  ids.set(key, id);
  return id;
}

type CatalogueRow = Pick<ProductHeader, "externalId" | "serverRevision">;

function serverId({ externalId }: CatalogueRow): string {
  if (!externalId?.startsWith("mc:")) {
    throw new Refusal("This item is not in the shop catalogue. Refresh the Products page.");
  }
  return externalId.slice("mc:".length);
}

function revision({ serverRevision }: CatalogueRow): number {
  if (serverRevision == null) throw new Refusal("Refresh the shop catalogue before editing.");
  return serverRevision;
}

/** A price or quantity in whole parts of its unit. */
function amount(value: number, scale: number): number {
  const parts = Math.round(value * scale);
  if (value < 0 || !Number.isSafeInteger(parts) || Math.abs(parts / scale - value) > 1e-7) {
    throw new Refusal("Use at most two decimal places for prices and three for quantities.");
  }
  return parts;
}

/**
 * Sends an edit to the shop server. A failure without a code means that no answer came: the same command may be sent
 * again.
 */
export async function sendProductEdit(command: CatalogueEditCommand): Promise<void> {
  if (!window.posCounter) throw new Refusal("Shop connection is unavailable.");
  const answer = await window.posCounter.editCatalogue(command);
  if (!answer.ok) throw new Refusal(answer.error, answer.code);
}
