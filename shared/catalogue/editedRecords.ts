import type { Bookkeeping } from "../records/common";
import type { ProductHeader, ProductStatus, Variant } from "../records/product";

/** What the form writes of a product: all that the shop doesn't note itself. */
export type HeaderFields = Omit<ProductHeader, Bookkeeping | "serverRevision" | "supplierName">;

type NotOnForm = Bookkeeping | "serverRevision" | "productId" | "stock" | "godownStock" | "quantityStepMilli";
/** What the form writes of a variant; the stock only of a new one. */
export type VariantFields = Omit<Variant, NotOnForm | "status" | "attributes"> & {
  status: ProductStatus;
  attributes: Record<string, string>;
};

/** The form's text of what is not set is empty, a record has none or null. */
const isSame = (a: unknown, b: unknown) => (a ?? "") === (b ?? "");

function withChanges<Fields extends object>(stored: Fields, before: Fields, after: Fields): Fields {
  const names = Object.keys({ ...before, ...after }) as (keyof Fields)[];
  const changed = names.filter((name) => !isSame(before[name], after[name]) && !isSame(stored[name], after[name]));
  if (changed.length === 0) return stored;
  const result = { ...stored };
  for (const name of changed) {
    if (name in after) result[name] = after[name];
    else delete result[name];
  }
  return result;
}

/**
 * The stored record with what was changed between `before` and `after`, and nothing else: prices, attributes and
 * whatever other screens have written since the form opened stay. The same object when nothing is left to change.
 */
export function withEdits<Stored extends { attributes?: Record<string, string> }>(
  stored: Stored,
  before: NoInfer<Partial<Stored>>,
  after: NoInfer<Partial<Stored>>,
): Stored {
  const { attributes = {}, ...fields } = after;
  const names = Object.keys(fields) as (keyof Stored)[];
  const pick = (record: Partial<Stored>) => Object.fromEntries(names.map((name) => [name, record[name]]));
  const own = pick(stored);
  const ownAfter = withChanges(own, pick(before), pick(after));
  const kept = stored.attributes ?? {};
  const keptAfter = withChanges(kept, before.attributes ?? {}, attributes);
  if (ownAfter === own && keptAfter === kept) return stored;
  return { ...stored, ...ownAfter, attributes: keptAfter };
}
