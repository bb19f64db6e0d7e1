import { useMemo, useState } from "react";
import type { MovementRow } from "../../../shared/bridge/figureMethods";
import { itemOptions, useGoodsSearch, useLinkedItem, useProducts } from "../../catalogue";
import { useDateRange } from "../../kit";
import { usePagedAnswer } from "../../reports";

const PAGE_SIZE = 50;

/** Empty texts stand for everything. */
const EVERYTHING = { search: "", product: "", type: "" };

/** What the stock movement screen shows, page by page: a shop's history has a million rows, which the host goes through. */
export function useStockMovement() {
  const { products } = useProducts();
  const [choice, setChoice] = useState(EVERYTHING);
  const range = useDateRange("month");
  const { from, to } = range;
  const { search, product, type } = choice;
  const wanted = useGoodsSearch(search);
  useLinkedItem(({ name }) => setChoice({ ...choice, product: name }));

  const asked = { search: wanted, product, type, from, to };
  const { figures, pages } = usePagedAnswer("stockMovement", asked, PAGE_SIZE);
  const otherNames = (figures.value?.otherNames ?? []).join("\n");
  const productNames = useMemo(
    () => [...new Set([...products.map(({ name }) => name), ...otherNames.split("\n")])].filter(Boolean).sort(),
    [products, otherNames],
  );
  const items = useMemo(() => new Map(products.map((item) => [String(item.id), item])), [products]);

  return {
    ...choice,
    choose: (changes: Partial<typeof EVERYTHING>) => setChoice({ ...choice, ...changes }),
    range,
    isFiltered: Boolean(search || product || type || from || to),
    clear() {
      setChoice(EVERYTHING);
      range.setPreset("all");
    },
    productNames,
    asked,
    figures,
    pages,
    /** A movement without a bill is of the article as it is now. */
    withVariant(row: MovementRow): MovementRow {
      const item = items.get(String(row.productId));
      return item ? { ...row, variant: itemOptions(item) } : row;
    },
  };
}

export type StockMovementList = ReturnType<typeof useStockMovement>;
