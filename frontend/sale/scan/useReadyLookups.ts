import { useEffect } from "react";
import type { CatalogueItem } from "../../catalogue";
import { codeIndex } from "./codeIndex";
import { searchTextOf } from "./searchItems";

/** As long as a key press may have to wait. */
const SLICE_MS = 5;

/** Reads the codes and words of the goods between the cashier's keys, so that the first scan and search are quick too. */
export function useReadyLookups(products: readonly CatalogueItem[]): void {
  useEffect(() => {
    let next = 0;
    const read = () => {
      const end = performance.now() + SLICE_MS;
      for (; next < products.length && performance.now() < end; next++) searchTextOf(products[next] as CatalogueItem);
      if (next < products.length) timer = setTimeout(read);
    };
    let timer = setTimeout(() => {
      codeIndex(products);
      read();
    });
    return () => clearTimeout(timer);
  }, [products]);
}
