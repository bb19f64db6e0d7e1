import { createContext, type ReactNode, useMemo } from "react";
import type { StockMove } from "../../../shared/records/stock";
import { useProvided, useStoredLists } from "./provider";

/** Every change of the shop's stock. The events that make them write them. */
export interface StockMoves {
  /** Those of the last 90 days, newest first. */
  moves: readonly StockMove[];
  loading: boolean;
}

const StockMovesContext = createContext<StockMoves | null>(null);

export const useStockMoves = (): StockMoves =>
  useProvided(StockMovesContext, "useStockMoves must be used within StockMovesProvider");

const KEYS = { moves: "pos_stock_moves" } as const;

export function StockMovesProvider({ children }: { children: ReactNode }) {
  const { lists, loading } = useStoredLists(KEYS, "Stock movements could not be loaded.");
  const stockMoves = useMemo(() => ({ moves: lists.moves, loading }), [lists.moves, loading]);
  return <StockMovesContext value={stockMoves}>{children}</StockMovesContext>;
}
