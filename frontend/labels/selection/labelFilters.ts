import type { BusinessType } from "../../../shared/catalogue/businessTypes";

/** What the picker is narrowed to. Empty texts stand for everything. */
export interface LabelFilters {
  query: string;
  category: string;
  price: string;
  /** By the key of the attribute. */
  attributes: Readonly<Record<string, string>>;
}

export const emptyLabelFilters: LabelFilters = { query: "", category: "", price: "", attributes: {} };

export interface LabelFilterField {
  key: string;
  label: string;
}

/** Attributes that nobody looks for labels by. */
const LEFT_OUT: ReadonlySet<string> = new Set([
  "wholesale_price",
  "udhaar_price",
  "carton_qty",
  "gtin",
  "rx_required",
  "notified_price",
  "dose_per_acre",
  "germination_pct",
  "mfg_date",
]);
/** Trades whose goods are told apart by their units. */
const WITH_UNITS = ["grocery", "agri"];

/** The attributes by which goods of a trade are found. */
export function labelFilterFields({ id, productAttributes, variantAttributes }: BusinessType): LabelFilterField[] {
  const fields = [...productAttributes, ...variantAttributes]
    .filter(({ key }, place, all) => !LEFT_OUT.has(key) && all.findIndex((other) => other.key === key) === place)
    .map(({ key, label }) => ({ key, label }));
  return WITH_UNITS.includes(id) ? [...fields, { key: "unit", label: "Unit" }] : fields;
}

/** How many filters are set, beside the search. */
export const countLabelFilters = ({ category, price, attributes }: LabelFilters): number =>
  [category, price, ...Object.values(attributes)].filter((text) => text.trim()).length;
