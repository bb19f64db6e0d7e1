import { useEffect, useMemo, useState } from "react";
import type { SalesCriteria } from "../../../shared/bridge/storeChannel";
import { localDay, nextBusinessDate } from "../../../shared/day/businessDay";
import { withTimes } from "../../../shared/day/recordTime";
import { WINDOWED_KEYS } from "../../../shared/events/writes";
import type { StockMove } from "../../../shared/records/stock";
import { hasHost } from "../bridge";
import { type TimedSale, useOrders } from "../providers/orders";
import { useStockMoves } from "../providers/stockMoves";
import { heldMovesFrom, heldSalesFrom, noteHeldLists, queryMoves, querySales, withOlder } from "./historyQueries";
import { refreshDataKeys } from "./storeClient";

const CHECK_EVERY_MS = 600_000;

/** The host hands out the last 90 days of sales and stock movements: reads them again after midnight. */
export function installDailyWindowRefresh(): () => void {
  if (!hasHost()) return () => undefined;
  let day = localDay(Date.now());
  noteHeldLists();
  const timer = setInterval(() => {
    const today = localDay(Date.now());
    if (today === day) return;
    day = today;
    void refreshDataKeys(WINDOWED_KEYS).then(noteHeldLists);
  }, CHECK_EVERY_MS);
  return () => clearInterval(timer);
}

interface OlderRecords<Row> {
  older: readonly Row[];
  loading: boolean;
  error?: string;
}

/**
 * The records of a range that the screens do not hold; no range: there are none. Asked for again whenever `renewal`
 * changes; the ones already there are shown meanwhile.
 */
function useOlderRecords<Range, Row>(
  range: Range | null,
  query: (range: Range, isWanted: () => boolean) => Promise<Row[]>,
  failed: string,
  renewal?: unknown,
): OlderRecords<Row> {
  const [answer, setAnswer] = useState<{ range: Range | null; older: readonly Row[]; error?: string }>();

  // biome-ignore lint/correctness/useExhaustiveDependencies: a renewal asks again without being part of the question
  useEffect(() => {
    if (!range) return;
    let awaited = true;
    query(range, () => awaited).then(
      (older) => awaited && setAnswer({ range, older }),
      () => awaited && setAnswer({ range, older: [], error: failed }),
    );
    return () => {
      awaited = false;
    };
  }, [range, query, failed, renewal]);

  if (!range) return { older: NOTHING, loading: false };
  if (answer?.range !== range) return { older: NOTHING, loading: true };
  return { older: answer.older, loading: false, error: answer.error };
}

const NOTHING: readonly never[] = [];

const queryTimedSales = async (range: SalesCriteria, isWanted: () => boolean): Promise<TimedSale[]> =>
  withTimes(await querySales(range, isWanted));

/** The sales that fit, as `useOlderRecords` asks for them. */
export const useOlderSales = (range: SalesCriteria | null, renewal: unknown): OlderRecords<TimedSale> =>
  useOlderRecords(range, queryTimedSales, "Sales history could not be loaded. Refresh and retry.", renewal);

interface SalesAtHand {
  /** Newest first. */
  orders: readonly TimedSale[];
  loading: boolean;
  error?: string;
}

/**
 * All held sales and the older ones of these business dates, both included; an empty date leaves that end open. The
 * held sales are not cut to the range.
 */
export const useSalesRange = (from: string, to: string): SalesAtHand =>
  useSales({ businessFrom: from || undefined, businessTo: to || undefined });

/** All held sales and the older ones that fit; without criteria the held ones alone. */
export function useSales(criteria: Omit<SalesCriteria, "to" | "idsOnly"> | null): SalesAtHand {
  const { completedOrders, returns, loading } = useOrders();
  const before = heldSalesFrom();
  const wanted = criteria && JSON.stringify(criteria);
  const range = useMemo(() => (wanted && hasHost() ? { ...JSON.parse(wanted), to: before } : null), [wanted, before]);
  const { older, ...state } = useOlderSales(range, returns);
  // The held ones are not simply the newest: those in instalments are held however old they are.
  const orders = useMemo(
    () => withOlder(completedOrders, older).toSorted((a, b) => b.time.getTime() - a.time.getTime()),
    [completedOrders, older],
  );
  return { ...state, orders, loading: loading || state.loading };
}

/** Like `useSalesRange`, for the stock movements. */
export function useMovesRange(
  from: string,
  to: string,
): { moves: readonly StockMove[]; loading: boolean; error?: string } {
  const { moves: held, loading } = useStockMoves();
  const heldFrom = heldMovesFrom();
  const range = useMemo(() => {
    if (!heldFrom || (from && from >= heldFrom)) return null;
    const end = to && to < heldFrom ? nextBusinessDate(to) : heldFrom;
    return { from: from || undefined, to: end };
  }, [from, to, heldFrom]);
  const { older, ...state } = useOlderRecords(
    range,
    queryMoves,
    "Stock history could not be loaded. Refresh and retry.",
  );
  const moves = useMemo(() => withOlder(held, older), [held, older]);
  return { ...state, moves, loading: loading || state.loading };
}
