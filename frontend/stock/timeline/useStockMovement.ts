import { useMemo, useState } from "react";
import { useGoodsSearch, useLinkedItem, useProducts } from "../../catalogue";
import { useOrders } from "../../core/providers/orders";
import { useMovesRange, useSales } from "../../core/store/historyRange";
import { useDateRange, usePagination, useWhileShown } from "../../kit";
import { filteredMovements, type MovementRow, movementRows, movementTotals, runningQuantities } from "./movements";

const PAGE_SIZE = 50;

/** Empty texts stand for everything. */
const EVERYTHING = { search: "", product: "", type: "" };

/** What the stock movement screen shows, page by page. */
export function useStockMovement() {
  const { products } = useProducts();
  const { returns } = useOrders();
  const [choice, setChoice] = useState(EVERYTHING);
  const range = useDateRange("month");
  const { from, to } = range;
  const { search, product, type } = choice;
  const wanted = useGoodsSearch(search);
  useLinkedItem(({ name }) => setChoice({ ...choice, product: name }));

  // What was there of a product follows from all that ever happened to it.
  const since = product ? "" : from;
  const productIds = useMemo(
    () => (product ? products.filter(({ name }) => name === product).map(({ id }) => id) : undefined),
    [products, product],
  );
  const sales = useSales({
    businessFrom: since || undefined,
    businessTo: to || undefined,
    productName: product || undefined,
  });
  const stockMoves = useMovesRange(since, to, productIds);
  const loading = sales.loading || stockMoves.loading;
  const error = sales.error ?? stockMoves.error ?? "";

  const sources = useWhileShown(
    useMemo(
      () => ({ orders: sales.orders, returns, moves: stockMoves.moves, products }),
      [sales.orders, returns, stockMoves.moves, products],
    ),
  );
  const all = useMemo(() => movementRows(sources.orders, sources.returns, sources.moves, sources.products), [sources]);
  const productNames = useMemo(() => [...new Set(all.map(({ productName }) => productName))].sort(), [all]);
  const rows = useMemo(
    () => filteredMovements(all, { search: wanted, product, type, from, to }),
    [all, wanted, product, type, from, to],
  );
  // While older records are missing, nobody can say how much was there.
  const isWhole = !loading && !error;
  const running = useMemo(
    () => (product && isWhole ? runningQuantities(all, product) : new Map<MovementRow, number>()),
    [all, product, isWhole],
  );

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
    isEmpty: all.length === 0,
    loading,
    /** Why older records are missing. */
    error,
    rows,
    running,
    totals: useMemo(() => movementTotals(rows), [rows]),
    ...usePagination(rows, PAGE_SIZE, [search, product, type, from, to]),
  };
}
