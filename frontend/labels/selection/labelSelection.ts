import type { CatalogueItem } from "../../catalogue";

/** Goods that get labels, and how many. */
export interface LabelSelectionItem {
  product: CatalogueItem;
  qty: number;
}

type Selection = readonly LabelSelectionItem[];

export const isLabelCount = (count: number): boolean => Number.isSafeInteger(count) && count >= 1;

/** The selection with what is new among the additions. What is chosen already keeps its number of labels. */
export function addLabelSelection(current: Selection, additions: Selection): Selection {
  const chosen = new Set(current.map(({ product }) => product.id));
  const added = additions.filter(({ product, qty }) => {
    if (product.deletedAt || !isLabelCount(qty) || chosen.has(product.id)) return false;
    chosen.add(product.id);
    return true;
  });
  return [...current, ...added];
}

/** One label for each variant. */
export const oneOfEach = (products: readonly CatalogueItem[]): LabelSelectionItem[] =>
  products.map((product) => ({ product, qty: 1 }));

export const countLabels = (selection: Selection): number => selection.reduce((sum, { qty }) => sum + qty, 0);

/** As many labels as there are pieces in stock. Where that is no whole number, the number of labels stays. */
export function withStockCounts(selection: Selection): { selection: Selection; skipped: number } {
  const skipped = selection.filter(({ product }) => !isLabelCount(product.stock)).length;
  const counted = selection.map((entry) =>
    isLabelCount(entry.product.stock) ? { ...entry, qty: entry.product.stock } : entry,
  );
  return { selection: counted, skipped };
}
