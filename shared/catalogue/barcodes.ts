import type { Variant } from "../records/product";
import { Refusal } from "../refusal";
import { normalizeSearch } from "../searchText";

/** What the barcode rules read of a variant. */
export type CodedVariant = Pick<Variant, "id" | "sku" | "barcode" | "deletedAt"> & { name?: string };

/** Two codes are the same code when their keys are equal. */
export function barcodeKey(code: unknown): string {
  return normalizeSearch(code);
}

/** The codes to store for a typed one. A code left as it was keeps the variant's own sku. */
export function correctedBarcode(
  saved: Pick<Variant, "sku" | "barcode"> | null | undefined,
  typed: string,
): Pick<Variant, "sku" | "barcode"> {
  const code = typed.trim();
  const savedCode = saved?.barcode || saved?.sku;
  return saved && savedCode === code ? { sku: saved.sku, barcode: code } : { sku: code, barcode: code };
}

/** Whether a variant is new or carries another code than its stored row. */
export function hasNewCode(stored: Pick<Variant, "sku" | "barcode"> | undefined, variant: CodedVariant): boolean {
  return !stored || !sameCode(stored.sku, variant.sku) || !sameCode(stored.barcode, variant.barcode);
}

function sameCode(a: unknown, b: unknown): boolean {
  return String(a ?? "") === String(b ?? "");
}

/**
 * Refuses a code that another live variant has. Two variants that both keep their codes may go on sharing one: older
 * data holds such pairs, and a shop must still be able to sell them.
 */
export function assertBarcodeChanges<Row extends CodedVariant>(
  before: readonly Row[],
  incoming: readonly Row[],
  name: (row: Row) => string = (row) => row.name || row.sku || "another product",
): void {
  const stored = new Map(before.map((row) => [String(row.id), row]));
  const written = new Set(incoming.map((row) => String(row.id)));
  const owners = new Map<string, { row: Row; changed: boolean }>();
  for (const row of before) {
    if (row.deletedAt || written.has(String(row.id))) continue;
    for (const key of codesOf(row).map(barcodeKey)) owners.set(key, { row, changed: false });
  }
  for (const row of incoming) {
    if (row.deletedAt) continue;
    const changed = hasNewCode(stored.get(String(row.id)), row);
    for (const code of codesOf(row)) {
      const owner = owners.get(barcodeKey(code));
      if (owner && String(owner.row.id) !== String(row.id) && (changed || owner.changed)) {
        throw new Refusal(`Barcode "${code}" already belongs to "${name(owner.row)}". Use a different barcode.`);
      }
      owners.set(barcodeKey(code), { row, changed });
    }
  }
}

/** A variant's sku and barcode, without empty ones and each once. */
function codesOf(row: CodedVariant): string[] {
  return [...new Set([row.sku, row.barcode])].filter((code) => barcodeKey(code));
}
