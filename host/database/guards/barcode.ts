/*
 * Refuses a patch that would give a variant a code already held by another. It works from cheap to
 * costly: first the stored rows of the incoming variants, then, only if one of them brings a new
 * code, a scan of the stored variants for other holders. The shared rule then judges the stored
 * and incoming variants together, and asks for a product name through a callback.
 */
import { assertBarcodeChanges, barcodeKey, type CodedVariant, hasNewCode } from "../../../shared/catalogue/barcodes";
import { type Patch, recordsIn } from "../engine/changes";
import { rowId } from "../engine/collections";
import type { GuardStore } from "./store";

type ProductVariant = CodedVariant & { productId?: number | string };

/** No two live variants may be found by the same code. */
export function guardBarcode(store: GuardStore, { changes }: Patch): void {
  const incoming: ProductVariant[] = recordsIn(changes, "pos_variants");
  if (incoming.length === 0) return;

  // The substr drops the source key and one separator: pos_variants has 12 characters, so the id
  // starts at character 14.
  const findStored = store.statement(
    "SELECT substr(id, length(source_key) + 2) AS id, sku, barcode FROM variants WHERE id = ?",
  );
  // A variant that isn't stored yet yields no row and drops out here, so hasNewCode gets undefined
  // for it.
  const stored = incoming.flatMap((variant) => (findStored.get(rowOf(variant)) as ProductVariant) ?? []);
  const storedById = new Map(stored.map((variant) => [String(variant.id), variant]));
  const bringsCode = (variant: ProductVariant) =>
    !variant.deletedAt && hasNewCode(storedById.get(String(variant.id)), variant);
  // Selling writes variants all day long, with their codes as they were.
  if (!incoming.some(bringsCode)) return;

  assertBarcodeChanges([...stored, ...holdersOfCodes(store, incoming)], incoming, (variant) =>
    productName(store, variant),
  );
}

const rowOf = ({ id }: ProductVariant) => rowId("pos_variants", id);

/** The live stored variants that have one of the incoming codes. */
function holdersOfCodes(store: GuardStore, incoming: ProductVariant[]): ProductVariant[] {
  const wanted = new Set(incoming.flatMap((variant) => [barcodeKey(variant.sku), barcodeKey(variant.barcode)]));
  wanted.delete("");
  // Rows that the patch itself writes are no holders: their stored codes are about to be replaced,
  // and guardBarcode passes them on separately.
  const written = new Set(incoming.map(rowOf));
  // Codes are compared through barcodeKey, which SQL doesn't know, so the scan reads each row but
  // just three columns. The product and the JSON payload are read afterwards, for the holders
  // alone.
  const codes = store.connection.prepare<[], { id: string; sku: string; barcode: string | null }>(
    "SELECT id, sku, barcode FROM variants WHERE source_key = 'pos_variants' ORDER BY position",
  );
  const details = store.connection.prepare<[string], ProductVariant>(
    `SELECT substr(id, length(source_key) + 2) AS id, sku, barcode, substr(product_id, length('pos_products:') + 1) AS productId,
            json_extract(payload, '$.deletedAt') AS deletedAt
     FROM variants WHERE id = ?`,
  );
  const holders: string[] = [];
  for (const row of codes.iterate()) {
    const isHolder = wanted.has(barcodeKey(row.sku)) || wanted.has(barcodeKey(row.barcode));
    if (isHolder && !written.has(row.id)) holders.push(row.id);
  }
  return holders.flatMap((id) => details.get(id) ?? []);
}

/** Variants have no name of their own: people know them by their product's. */
function productName(store: GuardStore, variant: ProductVariant): string {
  // A missing product or an empty name falls back to the SKU, then to a general phrase, so a name
  // is found in every case.
  const findName = store.connection.prepare("SELECT name FROM products WHERE id = ?").pluck();
  const name = findName.get(`pos_products:${variant.productId}`);
  return String(name || variant.sku || "another product");
}
