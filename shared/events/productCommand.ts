import type { HeaderFields, VariantFields } from "../catalogue/editedRecords";
import { sameId } from "../ids";
import { money } from "../money/money";
import type { Complete } from "../records/common";
import type { Supplier } from "../records/party";
import type { ProductHeader, Variant } from "../records/product";
import { Refusal } from "../refusal";
import type { SentProduct } from "../shopServer/commandSchema";
import { serverIdOf } from "../shopServer/serverId";
import { stableEditJson } from "../stableJson";

/** What all packs of a product share, but for the status, which each has beside it. */
const SHARED_FIELDS: Readonly<Record<Exclude<keyof HeaderFields, "status">, true>> = {
  name: true,
  category: true,
  brand: true,
  description: true,
  image: true,
  supplierId: true,
  taxRate: true,
  attributes: true,
};

type PackFields = Pick<Variant, keyof VariantFields | "stock">;

/** One edited pack: a stored one by its id here, a new one by the id that the server is to give it. */
type EditedPack = PackFields & ({ id: number; shopId?: undefined } | { id?: undefined; shopId: string });

interface ProductEdit {
  /** The stored product; none when adding one. */
  product: ProductHeader | null;
  header: HeaderFields;
  rows: readonly EditedPack[];
  /** All packs of the catalogue. */
  variants: readonly Variant[];
  /** Only the pack of the first row was opened, not the whole product. */
  variantOnly: boolean;
  /** The server's id for a new product, or for a pack that leaves its product. */
  detachedId: string;
  /** The server applies a command at most once by this id. */
  requestId: string;
  suppliers?: readonly Supplier[];
  archived?: boolean;
}

type SentPack = SentProduct["variants"][number];

export type ProductCommand = Omit<SentProduct, "imageData" | "product" | "variants"> & {
  image: string;
  product: Complete<SentProduct["product"]>;
  variants: (Omit<SentPack, "record"> & { record: Complete<SentPack["record"]> })[];
};

/**
 * The edit of one product and its packs, as the shop server takes it: money in paisa, quantities in thousandths. The
 * picture itself takes the place of its reference on the way.
 */
export function productEditCommand(edit: ProductEdit): ProductCommand {
  const { product, header, variantOnly, archived = false } = edit;
  const sourceProduct = product && { id: serverId(product), expectedRevision: revision(product) };
  const attached = sourceProduct && !isDetached(edit) ? sourceProduct : null;
  const productId = attached?.id ?? edit.detachedId;
  const name = header.name.trim();
  // A product of an older version can lack all but its name.
  const { category, brand, description, image, attributes }: Partial<HeaderFields> = header;
  const newPackStep = attributes?.loose === "Yes" ? 1 : 1000;

  const packCommand = (row: EditedPack) => {
    const stored = storedPack(row, edit.variants);
    return {
      record: {
        id: stored ? serverId(stored) : (row.shopId as string),
        productId,
        expectedRevision: stored ? revision(stored) : null,
        name,
        barcode: row.barcode || row.sku || null,
        pricePaisa: amount(row.price, 100),
        // A piece out of a carton has cost parts of a paisa: what a purchase has said is no typing error.
        costPaisa: amount(stored ? money(row.cost) : row.cost, 100),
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
      category: category?.trim() ?? "",
      brand: brand?.trim() ?? "",
      description: description?.trim() ?? "",
      taxRateBasisPoints: header.taxRate == null ? null : amount(header.taxRate, 100),
      attributes: attributes ?? {},
      active: (variantOnly && attached && product ? product : header).status === "Active",
    },
    image: image ?? "",
    supplierName: supplierName(edit),
    variants: edit.rows.map(packCommand),
  };
}

/** A pack whose shared details were changed for it alone leaves its product, so that the other packs keep theirs. */
function isDetached({ product, header, rows, variants, variantOnly }: ProductEdit): boolean {
  if (!variantOnly || !product) return false;
  const isChanged = (Object.keys(SHARED_FIELDS) as (keyof typeof SHARED_FIELDS)[]).some(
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

function supplierName({ product, header, suppliers = [] }: ProductEdit): string {
  const supplier = suppliers.find(({ id }) => sameId(id, header.supplierId));
  // Some products of the shop server name a supplier whom this PC doesn't know.
  const isKept = (product?.supplierId ?? null) === header.supplierId;
  return supplier?.name ?? (isKept ? product?.supplierName : undefined) ?? "";
}

type CatalogueRow = Pick<ProductHeader, "externalId" | "serverRevision">;

function serverId({ externalId }: CatalogueRow): string {
  const id = serverIdOf(externalId);
  if (!id) throw new Refusal("This item is not in the shop catalogue. Refresh the Products page.");
  return id;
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
