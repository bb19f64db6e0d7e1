/*
 * Works out which names from an option list are in use, so that editors can protect them.
 * `CHOICES` tells whether a list is chosen on the product or on its variants, and `choicesOf`
 * reads the names from the matching rows.
 */
import { useMemo } from "react";
import type { OptionLists } from "../../../shared/events/optionLists";
import type { ProductHeader, Variant } from "../../../shared/records/product";
import { useProducts } from "../../catalogue";

/** Where a product carries its choice from each list. */
const CHOICES = {
  categories: { ofProduct: ({ category }: ProductHeader) => category },
  brands: { ofProduct: ({ brand }: ProductHeader) => brand },
  units: { ofProduct: ({ attributes }: ProductHeader) => attributes?.unit },
  departments: { ofProduct: ({ attributes }: ProductHeader) => attributes?.department },
  sizes: { ofVariant: ({ attributes }: Variant) => attributes?.size },
  colors: { ofVariant: ({ attributes }: Variant) => attributes?.color },
} as const satisfies Record<keyof OptionLists, object>;

interface Goods {
  productList: readonly ProductHeader[];
  variantList: readonly Variant[];
}

/** The names that the shop's goods carry from one of the lists, in their order. Removed goods don't count. */
function usedOptions(list: keyof OptionLists, { productList, variantList }: Goods): ReadonlySet<string> {
  const choice = CHOICES[list];
  // Testing for the key also tells TypeScript which row type the reader takes.
  const names =
    "ofProduct" in choice ? choicesOf(productList, choice.ofProduct) : choicesOf(variantList, choice.ofVariant);
  return new Set(names);
}

function choicesOf<Row extends { deletedAt?: string | null }>(
  rows: readonly Row[],
  choiceOf: (row: Row) => string | undefined,
): string[] {
  // An empty array adds nothing in `flatMap`, so deleted rows and rows without a choice both drop
  // out.
  return rows.flatMap((row) => (row.deletedAt ? [] : choiceOf(row) || []));
}

/**
 * The same set is returned until the list or the goods change, so memos that depend on it, as in
 * `ProductListsSettings`, aren't rerun needlessly.
 */
export function useUsedOptions(list: keyof OptionLists): ReadonlySet<string> {
  const { productList, variantList } = useProducts();
  return useMemo(() => usedOptions(list, { productList, variantList }), [list, productList, variantList]);
}
