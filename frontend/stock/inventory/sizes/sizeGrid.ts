import { roundQty } from "../../../../shared/money/quantities";
import type { CatalogueItem } from "../../../catalogue";
import type { CsvRow } from "../../../printing";

/** Where items stand in a chart of the whole shop; a chart of some of them leaves out what stays empty. */
export interface ChartPlan {
  rowCount: number;
  /** All sizes, in the order of the shop's own list; those that it doesn't have come last. */
  sizes: readonly string[];
  /** The row and the column of each item by its id. */
  places: ReadonlyMap<number, readonly [row: number, column: number]>;
}

/** A product in one colour. */
export interface Article {
  /** The one that it is called after. */
  first: CatalogueItem;
  /** By column. */
  cells: (CatalogueItem | undefined)[];
  /** The stock of all its variants. */
  total: number;
}

export interface SizeGrid {
  columns: readonly { size: string; column: number; total: number }[];
  articles: readonly Article[];
  total: number;
  /** How many sizes of articles have run out. */
  outOfStock: number;
}

const inLocaleOrder = new Intl.Collator().compare;
const inNaturalOrder = new Intl.Collator(undefined, { numeric: true }).compare;

/** To be made once for all charts, since every letter of a search asks for another one. */
export function chartPlan(items: readonly CatalogueItem[], sizeList: readonly string[]): ChartPlan {
  const articles = new Map<string, CatalogueItem[]>();
  for (const item of items) {
    if (!item.size) continue;
    const key = `${item.headerId}|${item.color.name}`;
    const article = articles.get(key);
    if (article) article.push(item);
    else articles.set(key, [item]);
  }
  const rows = [...articles.values()].sort(
    ([a], [b]) =>
      inLocaleOrder(a?.name ?? "", b?.name ?? "") || inLocaleOrder(a?.color.name ?? "", b?.color.name ?? ""),
  );

  const listed = new Map(sizeList.map((size, place) => [size, place]));
  const placeOf = (size: string) => listed.get(size) ?? sizeList.length;
  const sizes = [...new Set(rows.flat().map(({ size }) => size))].sort(
    (a, b) => placeOf(a) - placeOf(b) || inNaturalOrder(a, b),
  );
  const columns = new Map(sizes.map((size, column) => [size, column]));
  const places = rows.flatMap((row, index) =>
    row.map(({ id, size }) => [id, [index, columns.get(size) ?? 0]] as const),
  );
  return { rowCount: rows.length, sizes, places: new Map(places) };
}

/** The stock of articles by their sizes. Of two variants in the same cell the later one is shown. */
export function sizeGrid(items: readonly CatalogueItem[], { rowCount, sizes, places }: ChartPlan): SizeGrid {
  const rows = new Array<Article | undefined>(rowCount);
  for (const item of items) {
    const [row, column] = places.get(item.id) ?? [];
    if (row === undefined || column === undefined) continue;
    const article = rows[row] ?? { first: item, cells: new Array(sizes.length), total: 0 };
    rows[row] = article;
    article.cells[column] = item;
    article.total = roundQty(article.total + Math.max(0, item.stock));
  }
  const articles = rows.filter((article) => article !== undefined);

  let outOfStock = 0;
  const columns = sizes.flatMap((size, column) => {
    let isEmpty = true;
    let total = 0;
    for (const { cells } of articles) {
      const stock = cells[column]?.stock;
      if (stock === undefined) continue;
      isEmpty = false;
      if (stock > 0) total += stock;
      else outOfStock += 1;
    }
    return isEmpty ? [] : [{ size, column, total: roundQty(total) }];
  });
  return {
    columns,
    articles,
    total: roundQty(columns.reduce((sum, { total }) => sum + total, 0)),
    outOfStock,
  };
}

export function sizeTable({ columns, articles, total }: SizeGrid): CsvRow[] {
  return [
    ["Article", "Color", "Category", ...columns.map(({ size }) => size), "Total"],
    ...articles.map(({ first, cells, total }) => [
      first.name,
      first.color.name,
      first.category,
      ...columns.map(({ column }) => cells[column]?.stock),
      total,
    ]),
    ["Total per size", "", "", ...columns.map(({ total }) => total), total],
  ];
}
