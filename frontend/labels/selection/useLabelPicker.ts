/*
 * Holds the filters and the opened groups of the label picker and derives what it shows from them.
 * A change of filter runs the products through `labelGroups`, and the resulting groups go on to
 * the pagination. The attributes come from the product and variant lists, apart from the products
 * handed in.
 */
import { useMemo, useState } from "react";
import { type CatalogueItem, useProducts } from "../../catalogue";
import { useBusinessType } from "../../core/settings";
import { usePagination, useReadySearch } from "../../kit";
import { toggled } from "../toggled";
import { countLabelFilters, emptyLabelFilters, type LabelFilters, labelFilterFields } from "./labelFilters";
import { labelGroups, searchedLines } from "./labelGroups";

const GROUPS_ON_PAGE = 50;

/** What the picker is narrowed to, and the products that fit. */
export function useLabelPicker(products: readonly CatalogueItem[]) {
  const { productList, variantList } = useProducts();
  const business = useBusinessType();
  const [filters, setFilters] = useState(emptyLabelFilters);
  const [opened, setOpened] = useState<ReadonlySet<number>>(new Set());

  // Fills the cache of `searchedLines` ahead of the first search. The memo hands over the same
  // object until the products change.
  useReadySearch(useMemo(() => ({ prepare: () => products.forEach(searchedLines) }), [products]));
  const attributesOf = useMemo(() => {
    const headers = new Map(productList.map(({ id, attributes }) => [id, attributes]));
    const variants = new Map(variantList.map(({ id, attributes }) => [id, attributes]));
    // The variant is spread last, so its value wins where both have the same key. An id without an
    // entry adds nothing.
    return ({ id, headerId }: CatalogueItem) => ({ ...headers.get(headerId), ...variants.get(id) });
  }, [productList, variantList]);
  const groups = useMemo(() => labelGroups(products, filters, attributesOf), [products, filters, attributesOf]);
  const categories = useMemo(
    () => [...new Set(products.map(({ category }) => category))].filter(Boolean).sort(),
    [products],
  );

  return {
    products,
    filters,
    fields: useMemo(() => labelFilterFields(business), [business]),
    categories,
    filterCount: countLabelFilters(filters),
    // Merges the top level only: a change to `attributes` replaces the whole record, so the caller
    // has to pass the other attributes along.
    choose: (changes: Partial<LabelFilters>) => setFilters({ ...filters, ...changes }),
    clearFilters: () => setFilters(emptyLabelFilters),
    groups,
    ...usePagination(groups, GROUPS_ON_PAGE, [filters]),
    isOpen: (group: number) => opened.has(group),
    toggle: (group: number) => setOpened(toggled(opened, group)),
  };
}

export type LabelPicker = ReturnType<typeof useLabelPicker>;
