import type { ColorOption } from "../../../shared/catalogue/businessTypes";
import { type CatalogueItem, catalogueItem, UNKNOWN_COLOR } from "../../../shared/catalogue/catalogueItem";
import type { ProductHeader, Variant } from "../../../shared/records/product";

interface Joined {
  headers: readonly ProductHeader[];
  headerOf: ReadonlyMap<number, ProductHeader>;
  variants: readonly Variant[];
  /** One for each variant; none for one without a product. */
  items: readonly (CatalogueItem | undefined)[];
}

type Join = (
  headers: readonly ProductHeader[],
  variants: readonly Variant[],
  colors: readonly ColorOption[],
) => readonly CatalogueItem[];

/**
 * Joins variants with their products, in the order of the variants; one without a product is left out. Asked again, it
 * works out only what has changed, and everything else stays the same object.
 */
export function catalogueJoin(packName: string): Join {
  let last: Joined = { headers: [], headerOf: new Map(), variants: [], items: [] };

  return (headers, variants, colors) => {
    const headerOf = headers === last.headers ? last.headerOf : new Map(headers.map((header) => [header.id, header]));
    const hexOf = new Map(colors.map(({ name, hex }) => [name, hex]));
    const lastPlaceOf = placesIn(last.variants);

    const items = variants.map((variant, index) => {
      const header = headerOf.get(variant.productId);
      if (!header) return undefined;
      const hex = hexOf.get(variant.attributes?.color ?? "") ?? UNKNOWN_COLOR;
      const place = lastPlaceOf(variant, index);
      const old = last.items[place];
      // Rows that were read anew are other objects, mostly with the same values.
      const isUnchanged = isSame(variant, last.variants[place]) && isSame(header, last.headerOf.get(header.id));
      return isUnchanged && old?.color.hex === hex ? old : catalogueItem(header, variant, { packName, hex });
    });
    last = { headers, headerOf, variants, items };
    return items.filter((item) => item !== undefined);
  };
}

/** Finds variants in a list in which most stand where they are expected. */
function placesIn(variants: readonly Variant[]): (variant: Variant, expected: number) => number {
  let places: Map<number, number> | undefined;
  return ({ id }, expected) => {
    if (variants[expected]?.id === id) return expected;
    places ??= new Map(variants.map((variant, place) => [variant.id, place]));
    return places.get(id) ?? -1;
  };
}

function isSame(a: unknown, b: unknown): boolean {
  if (a === b) return true;
  if (!a || !b || typeof a !== "object" || typeof b !== "object") return false;
  const names = Object.keys(a);
  return names.length === Object.keys(b).length && names.every((name) => isSame(a[name as never], b[name as never]));
}
