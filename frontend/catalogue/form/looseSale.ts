import { type BusinessType, withoutHiddenFields } from "../../../shared/catalogue/businessTypes";
import { isLength, isLooseUnit } from "../../../shared/money/quantities";
import type { TypedAttributes, TypedProduct, VariantRow } from "./formTypes";

type Typed = Pick<TypedProduct, "header" | "extra">;

/** What a product sold loose has no use for. */
export const LOOSE_OFF: ReadonlySet<string> = new Set(["pack_size", "carton_qty"]);

/** Whether the product on the form is sold by weight or measure. */
export function isSoldLoose(type: BusinessType, extra: TypedAttributes): boolean {
  return type.looseChoice && extra.loose === "Yes";
}

/** The unit for goods sold loose: a pack that nobody chose, such as the bag that stands first, gives way to the Kg. */
export function looseUnitFor(unit: string, [usual, ...others]: readonly string[]): string {
  return unit === usual && !isLooseUnit(unit) && others.includes("Kg") ? "Kg" : unit;
}

/** Whether goods with this unit are cut off or weighed. Where packs have a size, "Kg" can be that of a bag. */
const isMeasure = (unit: string, { variantAttributes }: BusinessType): boolean =>
  isLength(unit) || (isLooseUnit(unit) && !variantAttributes.some(({ key }) => key === "pack_size"));

/** The product's attributes once another unit is chosen: wire by the metre is sold loose, as it is after an import. */
export function extraForUnit(unit: string, type: BusinessType, { header, extra }: Typed): TypedAttributes {
  const loose = isMeasure(unit, type);
  return loose === isMeasure(header.unit, type) ? extra : { ...extra, loose: loose ? "Yes" : "No" };
}

/** The product's attributes, the department and unit among them, as the conditions of its fields read them. */
export function productValues({ header, extra }: Typed): TypedAttributes {
  return { ...extra, department: header.department, unit: header.unit };
}

/** A row's attributes without those that this product doesn't have. */
export function variantValues(row: VariantRow, type: BusinessType, product: TypedAttributes): TypedAttributes {
  const shown = withoutHiddenFields(type.variantAttributes, row.attrs, product);
  if (!isSoldLoose(type, product)) return shown;
  return Object.fromEntries(Object.entries(shown).map(([key, value]) => [key, LOOSE_OFF.has(key) ? "" : value]));
}
