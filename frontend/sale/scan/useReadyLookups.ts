import { useEffect } from "react";
import { type CatalogueItem, codeIndex } from "../../catalogue";
import { suggestionsFor } from "../search/suggestions";
import { searchTexts } from "./searchItems";

/** As long as a key press may have to wait. */
const SLICE_MS = 5;
let isRehearsed = false;

/** Reads the codes and words of the goods between the cashier's keys, so that the first scan and search are quick too. */
export function useReadyLookups(products: readonly CatalogueItem[]): void {
  useEffect(() => {
    let next = 0;
    const read = () => {
      const readText = searchTexts(products);
      const end = performance.now() + SLICE_MS;
      for (; next < products.length && performance.now() < end; next++) readText(next);
      if (next < products.length) timer = setTimeout(read);
      // The browser compiles the search while it runs for the first time: better now than under the first letter.
      else if (!isRehearsed) isRehearsed = suggestionsFor(products, "a").length > 0;
    };
    let timer = setTimeout(() => {
      codeIndex(products);
      read();
    });
    return () => clearTimeout(timer);
  }, [products]);
}
