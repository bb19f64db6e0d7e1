import { createContext, type ReactNode, useMemo } from "react";
import type { Expense } from "../../../shared/records/cash";
import { useProvided, useStoredLists } from "./provider";

/** The running costs of the shop. `recordExpense` changes them. */
export interface Expenses {
  expenses: readonly Expense[];
  loading: boolean;
  /** Whether they were read: without it, no expenses doesn't mean that there are none. */
  ready: boolean;
}

const ExpensesContext = createContext<Expenses | null>(null);

export const useExpenses = (): Expenses =>
  useProvided(ExpensesContext, "useExpenses must be used within ExpensesProvider");

const KEYS = { expenses: "pos_expenses" } as const;

export function ExpensesProvider({ children }: { children: ReactNode }) {
  const { lists, loading, ready } = useStoredLists(KEYS, "Expenses could not be loaded.");
  const expenses = useMemo(() => ({ expenses: lists.expenses, loading, ready }), [lists.expenses, loading, ready]);
  return <ExpensesContext value={expenses}>{children}</ExpensesContext>;
}
