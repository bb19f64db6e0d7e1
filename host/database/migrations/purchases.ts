/*
 * Links old purchases to suppliers and variants by id or, failing that, by name. A link is made
 * only where exactly one record fits; otherwise the purchase keeps its own words and gets a note
 * of what is left to settle. Lookups are built once from the catalogue and then used for each
 * purchase, and nothing is written here: the caller stores the result.
 */
import type { StoredRecord } from "../../../shared/records/common";
import { recordsOf } from "../engine/jsonValues";

export interface Catalogue {
  products: StoredRecord[];
  variants: StoredRecord[];
  suppliers: StoredRecord[];
}

/** Purchases of older versions, which named suppliers and goods in words, tied to the records that they mean. */
export function reviewPurchases(purchases: StoredRecord[], catalogue: Catalogue): StoredRecord[] {
  const { suppliers, variants } = catalogue;
  const productNames = new Map(catalogue.products.map(({ id, name }) => [String(id), name]));
  const supplierById = onlyOne(suppliers, ({ id }) => id);
  const supplierByName = onlyOne(suppliers, ({ name }) => name);
  const variantsById = groups(variants, ({ id }) => id);
  // Variants are filed under their product's name, so a product with three variants gives three
  // candidates for that name. A variant whose product is unknown is left out.
  const variantsByName = groups(variants, ({ productId }) => productNames.get(String(productId)));

  function variantOf(item: StoredRecord): StoredRecord | undefined {
    // An item's product id is looked up among variant ids too, which fits the result below, where
    // the variant's id is stored as the item's product id.
    const id = item.variantId || item.productId;
    const candidates = (id ? variantsById.get(String(id)) : variantsByName.get(String(item.name))) ?? [];
    // The sku narrows the candidates: Soap with two variants is ambiguous, Soap with the sku
    // EDITED finds one. A sku that fits none leaves the item unmatched.
    const matching = item.sku ? candidates.filter(({ sku }) => sku === item.sku) : candidates;
    return matching.length === 1 ? matching[0] : undefined;
  }

  return purchases.map((purchase) => {
    const { supplierId, supplier: supplierName } = purchase;
    const supplier = supplierId ? supplierById(supplierId) : supplierByName(supplierName);
    // The list is extended while the items are mapped, so they have to be worked through before
    // the purchase is put together.
    const needsReview = supplier ? [] : ["Supplier could not be matched uniquely"];
    const items = recordsOf(purchase.items).map((item) => {
      const variant = variantOf(item);
      if (variant) return { ...item, productId: variant.id, sku: variant.sku };
      needsReview.push(`Item needs a unique catalog match: ${item.name || item.sku || "unnamed"}`);
      return item;
    });
    // An old supplier id that matches nothing is kept rather than lost; without one the field is
    // null.
    return { ...purchase, supplierId: supplier?.id ?? supplierId ?? null, items, needsReview };
  });
}

/**
 * Keys are compared as text, so the ids 7 and "7" meet.
 */
function groups(records: StoredRecord[], name: (record: StoredRecord) => unknown): Map<string, StoredRecord[]> {
  const found = new Map<string, StoredRecord[]>();
  for (const record of records) {
    const key = name(record);
    if (key == null) continue;
    const others = found.get(String(key));
    if (others) others.push(record);
    else found.set(String(key), [record]);
  }
  return found;
}

/** Finds the record of a name, unless several have it. */
function onlyOne(records: StoredRecord[], name: (record: StoredRecord) => unknown) {
  const found = groups(records, name);
  return (wanted: unknown): StoredRecord | undefined => {
    const matching = found.get(String(wanted));
    return matching?.length === 1 ? matching[0] : undefined;
  };
}
