import { createContext, type ReactNode, useMemo } from "react";
import type { RecordChange } from "../../../shared/events/writes";
import { timedId } from "../../../shared/ids";
import type { StockMove } from "../../../shared/records/stock";
import { showFailure } from "../showFailure";
import { showToast } from "../showToast";
import { patchItemsAsync } from "../store/rowPatches";
import { useProvided, useStoredLists } from "./provider";

export interface StockMoves {
  /** Those of the last 90 days, newest first. */
  moves: readonly StockMove[];
  loading: boolean;
  /** Whether movements can be written. */
  ready: boolean;
  /** False when it was not stored; the user has been told why. */
  addMove(move: Omit<StockMove, "id" | "createdAt" | "updatedAt">): Promise<boolean>;
  removeMove(id: string): Promise<boolean>;
}

const StockMovesContext = createContext<StockMoves | null>(null);

export const useStockMoves = (): StockMoves =>
  useProvided(StockMovesContext, "useStockMoves must be used within StockMovesProvider");

const KEYS = { moves: "pos_stock_moves" } as const;

async function store(ready: boolean, change: RecordChange<StockMove>, failed: string): Promise<boolean> {
  if (!ready) {
    showToast.error("Stock movements are still loading. Wait for loading to finish and try again.");
    return false;
  }
  try {
    await patchItemsAsync({ pos_stock_moves: change });
    return true;
  } catch (error) {
    showFailure(error, failed);
    return false;
  }
}

export function StockMovesProvider({ children }: { children: ReactNode }) {
  const { lists, loading, ready } = useStoredLists(KEYS, "Stock movements could not be loaded.");
  const stockMoves = useMemo<StockMoves>(
    () => ({
      moves: lists.moves,
      loading,
      ready,
      addMove(move) {
        const now = new Date();
        const stamp = now.toISOString();
        const stored: StockMove = { ...move, id: timedId("SM-", now.getTime()), createdAt: stamp, updatedAt: stamp };
        return store(ready, { upsert: [stored], front: true }, "Stock movement could not be saved.");
      },
      removeMove: (id) => store(ready, { remove: [id] }, "Stock movement could not be removed."),
    }),
    [lists.moves, loading, ready],
  );
  return <StockMovesContext value={stockMoves}>{children}</StockMovesContext>;
}
