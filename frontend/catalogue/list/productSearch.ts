import type { BusinessType } from "../../../shared/catalogue/businessTypes";
import type { CatalogueItem } from "../../../shared/catalogue/catalogueItem";
import { searchedOptions } from "../../../shared/catalogue/itemTitle";
import type { Variant } from "../../../shared/records/product";
import { normalizeSearch, within } from "../../../shared/searchText";
import { linesMatch, searchLines } from "../../../shared/searchWords";
import { recordSearcher } from "../../core/text/recordSearcher";
import { matchesAmountSearch, matchesTextPrefix, type SearchValue } from "../../core/text/searchMatching";
import { withOthersInBox } from "../codes/modelInBox";

/** What is typed into each search box, by its key: `query` looks for a name or a code, `price` for an amount. */
export type ProductSearch = Readonly<Record<string, string>>;

export interface SearchBox {
  key: string;
  label: string;
  placeholder: string;
}

const PLACEHOLDERS: Readonly<Record<string, string>> = {
  pack_size: "e.g. 500g / 1kg",
  size: "e.g. S / 45",
  color: "e.g. Black",
};

/** The boxes beside the one for names and codes: what the variants of this business type differ in. */
export function productSearchBoxes({ id, variantAttributes }: BusinessType): SearchBox[] {
  const attributes = variantAttributes
    .filter(({ kind }) => kind === "text" || kind === "select")
    .map(({ key, label }) => ({ key, label, placeholder: PLACEHOLDERS[key] ?? label }));
  const isWeighed = id === "grocery" || id === "agri";
  return [
    ...attributes,
    ...(isWeighed ? [{ key: "unit", label: "Unit", placeholder: "e.g. Kg / Litre" }] : []),
    { key: "price", label: "Price (Rs)", placeholder: "e.g. 2 / =250" },
  ];
}

/**
 * A search through goods by these values, the name first, and by size, colour and pack. Where these alone fit, so do goods
 * with the text anywhere inside: some have their colour in the name.
 */
export function goodsSearcher(items: readonly CatalogueItem[], valuesOf: (item: CatalogueItem) => SearchValue[]) {
  const { prepare, find } = recordSearcher(items, (item) => [...valuesOf(item), ...searchedOptions(item)]);
  return {
    prepare,
    find(text: string): readonly CatalogueItem[] {
      const found = find(text);
      const isCalled = found.some((item) => linesMatch(normalizeSearch(text), searchLines(valuesOf(item))));
      return isCalled ? found : [...new Set([...found, ...find(within(text))])];
    },
  };
}

/** A search through these items. */
export function productSearcher(items: readonly CatalogueItem[], variants: readonly Variant[]) {
  const byText = goodsSearcher(items, ({ name, barcode, sku, gtin, serial }) => [name, barcode, sku, gtin, serial]);
  let variantsById: ReadonlyMap<number, Variant> | undefined;

  /** A search that nobody sees: without it the first letter would wait until the browser has got going. */
  const prepare = () => void byText.find("a");

  function attributeOf(item: CatalogueItem, key: string): string | undefined {
    if (key === "unit") return item.unit;
    variantsById ??= new Map(variants.map((variant) => [variant.id, variant]));
    return variantsById.get(item.id)?.attributes?.[key];
  }

  /** Those that fit every filled box, the best names first. */
  function find({ query = "", price = "", ...attributes }: ProductSearch): readonly CatalogueItem[] {
    const wanted = normalizeSearch(query);
    let found = wanted ? withOthersInBox(byText.find(wanted), items, wanted) : items;
    if (price.trim()) found = found.filter((item) => matchesAmountSearch(item.price, price));
    for (const [key, text] of Object.entries(attributes)) {
      if (text.trim()) found = found.filter((item) => matchesTextPrefix(attributeOf(item, key), text));
    }
    return found;
  }

  return { prepare, find };
}
