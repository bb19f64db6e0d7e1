/** Holds when the product's value of the attribute `key`, trimmed, is one of `values`. */
export interface FieldCondition {
  key: string;
  values: readonly string[];
}

/** One attribute of a product or of each of its variants, as the product form shows it. */
export interface AttributeField {
  /** The name inside the record's `attributes`. */
  key: string;
  label: string;
  kind: "text" | "select" | "date" | "number";
  required?: boolean;
  options?: readonly string[];
  optionLabels?: Readonly<Record<string, string>>;
  perVariant: boolean;
  requiredWhen?: FieldCondition;
  shownWhen?: FieldCondition;
}

export interface ColorOption {
  name: string;
  hex: string;
}

/** An entry of a shop's option list: a text, or a record with a name. */
export type AttributeOption = string | ColorOption | { name?: unknown; [field: string]: unknown };

export type AttributeList = "departments" | "categories" | "brands" | "sizes" | "colors" | "units";

/** The option lists that a new shop of a business type starts with; a missing one is empty. */
export type AttributeDefaults = Partial<Record<Exclude<AttributeList, "colors">, readonly string[]>> & {
  colors?: readonly ColorOption[];
};

export type BusinessTypeId =
  "garments" | "footwear" | "pharmacy" | "grocery" | "agri" | "electronics" | "cosmetics" | "other";

export interface BusinessType {
  id: BusinessTypeId;
  label: string;
  description: string;
  /** Key of the picture on the setup cards. */
  icon: string;
  /** Texts of the product form: heading and help of the variant rows, help of the unit choice. */
  formHelp: { rowsTitle: string; rows: string; unit: string };
  /** Products may be marked as sold loose. */
  looseChoice: boolean;
  variantAttributes: readonly AttributeField[];
  productAttributes: readonly AttributeField[];
  placeholders?: { name: string; description: string };
  /** The word for the larger pack. */
  packName?: string;
  defaults: AttributeDefaults;
}
