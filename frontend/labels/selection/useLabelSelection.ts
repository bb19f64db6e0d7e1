/*
 * Keeps the goods chosen for labels in draft state and matches them with the current catalogue by
 * id. Two effects change the choice on their own: one adds the variants named in the address, once
 * for each visit, and the other drops goods that the catalogue no longer has. Both wait until
 * loading is over. The remaining changes go through the functions returned.
 */
import { useEffect, useMemo } from "react";
import { useLocation, useSearchParams } from "react-router";
import type { CatalogueItem } from "../../catalogue";
import { usePosDraftState } from "../../core/posDrafts";
import { showToast } from "../../core/showToast";
import { addLabelSelection, isLabelCount, type LabelSelectionItem, oneOfEach, withStockCounts } from "./labelSelection";

const MOST_IN_ADDRESS = 100;

/**
 * One shared empty list, so that the starting value and `clear` give the same reference each time.
 */
const NONE: readonly LabelSelectionItem[] = [];

/** The goods that get labels, also after a look at the settings. `products` are those of the catalogue that were not removed. */
export function useLabelSelection(products: readonly CatalogueItem[], isLoading: boolean) {
  const [chosen, setChosen] = usePosDraftState("labels.chosen", NONE);
  const byId = useMemo(() => new Map(products.map((item) => [item.id, item])), [products]);
  // With the prices, stocks and codes of now.
  const selection = useMemo(
    () =>
      chosen.flatMap(({ product: { id }, qty }) => {
        // A product missing from the map is passed over here at once; the effect below then takes
        // it out of the draft too.
        const product = byId.get(id);
        return product ? { product, qty } : [];
      }),
    [chosen, byId],
  );

  // Whoever comes back to this address has the goods already.
  const { key: visit } = useLocation();
  const [applied, setApplied] = usePosDraftState("labels.asked", "");
  const [address] = useSearchParams();
  const asked = address.get("variants") ?? "";
  useEffect(() => {
    // While loading, the products may be incomplete, and the visit would be marked as done without
    // its goods.
    if (isLoading || !asked || visit === applied) return;
    setApplied(visit);
    // Takes "12,15,x" as 12, 15 and NaN; what matches no product id is passed over. Ids after the
    // first hundred are ignored.
    const ids = new Set(asked.split(",").slice(0, MOST_IN_ADDRESS).map(Number));
    const wanted = products.filter(({ id }) => ids.has(id));
    setChosen((now) => addLabelSelection(now, oneOfEach(wanted)));
  }, [isLoading, asked, visit, applied, products, setApplied, setChosen]);

  // Without the wait for loading, an empty catalogue would make every chosen product look deleted.
  useEffect(() => {
    if (isLoading) return;
    const gone = chosen.filter(({ product }) => !byId.has(product.id));
    const [first] = gone;
    if (!first) return;
    const what = gone.length === 1 ? `${first.product.name} was` : `${gone.length} products were`;
    showToast.warning(`${what} deleted meanwhile and left the list. The other labels are still selected.`);
    // Compares the entries themselves, not their ids, so an entry replaced in the meantime stays
    // until the effect looks again.
    setChosen((now) => now.filter((entry) => !gone.includes(entry)));
  }, [isLoading, chosen, byId, setChosen]);

  const chosenIds = useMemo(() => new Set(selection.map(({ product }) => product.id)), [selection]);
  return {
    selection,
    isChosen: ({ id }: CatalogueItem) => chosenIds.has(id),
    add: (additions: readonly LabelSelectionItem[]) => setChosen((now) => addLabelSelection(now, additions)),
    remove: (products: readonly CatalogueItem[]) => {
      const ids = new Set(products.map(({ id }) => id));
      setChosen((now) => now.filter(({ product }) => !ids.has(product.id)));
    },
    clear: () => setChosen(NONE),
    // A count such as 0 or 1.5 changes nothing, and the former number stays.
    setQty: (id: number, qty: number) =>
      isLabelCount(qty) &&
      setChosen((now) => now.map((entry) => (entry.product.id === id ? { ...entry, qty } : entry))),
    oneEach: () => setChosen((now) => now.map((entry) => ({ ...entry, qty: 1 }))),
    takeStock() {
      // Counts from `selection`, since the products kept in `chosen` may carry older stocks.
      // Storing the result also renews those products.
      const counted = withStockCounts(selection);
      setChosen(counted.selection);
      if (counted.skipped === 0) return;
      showToast.info(`${counted.skipped} zero/fractional stock quantities kept for manual entry.`);
    },
  };
}

export type LabelSelection = ReturnType<typeof useLabelSelection>;
