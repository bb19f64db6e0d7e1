import type { ProductHeader, Variant } from "../../../shared/records/product";

export type TypedAttributes = Readonly<Record<string, string>>;

/** What all variants share, as it is typed. */
export interface TypedHeader {
  name: string;
  category: string;
  brand: string;
  department: string;
  unit: string;
  description: string;
  /** What the product's record refers to its picture by. */
  image: string;
  /** The id of the usual supplier. */
  supplier: string;
  tax: string;
}

/** A variant on the form, as it is typed. */
export interface VariantRow {
  /** Stays the same while the form is open. */
  key: string;
  /** None until the variant is saved. */
  id?: number;
  attrs: TypedAttributes;
  /** What another row has lent it: typing replaces such a text as a whole. */
  copied?: TypedAttributes;
  sku: string;
  barcode: string;
  price: string;
  cost: string;
  discount: string;
  /** The opening stock of a new variant. That of a saved one is only shown. */
  stock: string;
  lowStock: string;
  status: SaveStatus;
}

/** All that stands on the form. */
export interface TypedProduct {
  header: TypedHeader;
  /** The product's own attributes for the business type, "loose" among them. */
  extra: TypedAttributes;
  rows: readonly VariantRow[];
}

/** What the form was opened with: a copy that later changes of the catalogue leave alone. */
export interface OpenedProduct {
  /** None while a product is added. */
  product?: ProductHeader;
  variants: readonly Variant[];
  /** One variant was opened, not its whole product. */
  variantOnly: boolean;
}

/** Whether goods can be sold. */
export type SaveStatus = "Active" | "Inactive";

/** How a product stands as a whole, here as in the list: on sale as soon as one variant is. */
export const statusOf = (rows: readonly Pick<VariantRow, "status">[]): SaveStatus =>
  rows.some(({ status }) => status === "Active") ? "Active" : "Inactive";

/** Why the form can't be saved as it stands. */
export interface FormProblem {
  message: string;
  /** The keys of the rows that it is about. */
  rows?: readonly string[];
  /** The name of the control that it is about. */
  field?: string;
  /** Another variant that already is what this one would be. */
  duplicateId?: number;
  /** Another product of the same name, which this may be a batch of. */
  namesakeId?: number;
}
