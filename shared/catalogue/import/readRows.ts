import type { ColumnMapping } from "../../import/matchColumns";
import type { Piecewise } from "../../piecewise";
import type { ProductHeader, Variant } from "../../records/product";
import { Refusal } from "../../refusal";
import { stableEditJson } from "../../stableJson";
import { existingVariantFor, productIndex } from "./existingProducts";
import { type StoredNames, shopSpelling } from "./grownOptionLists";
import { attributesFromFields, fieldsOf, type RowFields, type SheetRow } from "./productFields";
import { productRowIssue } from "./productRowIssue";

/** A checked row of an import. */
export interface ReadRow {
  fields: RowFields;
  attributes: ReturnType<typeof attributesFromFields>;
  /** The variant that it means, when the shop has it already. */
  saved?: Variant;
  /** Shared by the rows of one product. */
  group: ProductGroup;
}

export interface ProductGroup {
  /** What all its rows must say alike. */
  details: string;
  /** The saved product that its rows belong to; none as long as none of them is saved. */
  productId?: number;
}

interface Context extends StoredNames {
  mapping: ColumnMapping;
  businessTypeId: string | null;
  products: readonly ProductHeader[];
  variants: readonly Variant[];
}

/** Reads every row against what is stored. Fails with the sentence for the first one that is wrong. */
export function* readRows(rows: readonly SheetRow[], context: Context): Piecewise<ReadRow[]> {
  const { mapping, businessTypeId } = context;
  const index = yield* productIndex(context.products, context.variants);
  const seen = new Set<string>();
  const checked: RowFields[] = [];
  for (const row of rows) {
    yield;
    const fields = fieldsOf(row, mapping);
    const issue = productRowIssue(fields, { businessTypeId, seen, index });
    if (issue) throw new Refusal(`Row ${checked.length + 2}: ${issue}`);
    checked.push(fields);
  }

  const spelled = shopSpelling(context, businessTypeId);
  const groups = new Map<string, ProductGroup>();
  const read: ReadRow[] = [];
  for (const row of checked) {
    yield;
    const fields = spelled(row);
    const attributes = attributesFromFields(fields, businessTypeId);
    const saved = existingVariantFor(fields, index);
    const details = stableEditJson([fields.name, fields.category || "", fields.brand || "", attributes.product]);
    const group = (fields.productGroup && groups.get(fields.productGroup)) || { details };
    if (fields.productGroup) groups.set(fields.productGroup, group);

    const isElsewhere = saved && group.productId !== undefined && group.productId !== saved.productId;
    if (group.details !== details || isElsewhere) throw new Refusal(`Row ${read.length + 2}: ${CONFLICT}`);
    group.productId ??= saved?.productId;
    read.push({ fields, attributes, saved, group });
  }
  return read;
}

const CONFLICT =
  "Product Group ID has conflicting product details or matches separate saved products. No products were imported.";
