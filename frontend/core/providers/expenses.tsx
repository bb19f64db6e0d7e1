import { createContext, type ReactNode, useMemo } from "react";
import { momentId } from "../../../shared/ids";
import type { Expense } from "../../../shared/records/cash";
import { patchItemsAsync } from "../store/rowPatches";
import { changeRecord, useProvided, useStoredLists } from "./provider";

type ExpenseFields = Omit<Expense, "id">;

const operations = {
  addExpense: (expense: ExpenseFields): Promise<void> =>
    patchItemsAsync({ pos_expenses: { upsert: [{ ...expense, id: momentId("exp-", Date.now()) }] } }),
  updateExpense: (id: string, changes: Partial<ExpenseFields>): Promise<void> =>
    changeRecord("pos_expenses", id, changes, "This expense is no longer available. Refresh the list and try again."),
  deleteExpense: (id: string): Promise<void> => patchItemsAsync({ pos_expenses: { remove: [id] } }),
};

export type Expenses = typeof operations & { expenses: readonly Expense[]; loading: boolean };

const ExpensesContext = createContext<Expenses | null>(null);

export const useExpenses = (): Expenses =>
  useProvided(ExpensesContext, "useExpenses must be used within ExpensesProvider");

const KEYS = { expenses: "pos_expenses" } as const;

export function ExpensesProvider({ children }: { children: ReactNode }) {
  const { lists, loading } = useStoredLists(KEYS, "Expenses could not be loaded.");
  const expenses = useMemo(() => ({ expenses: lists.expenses, loading, ...operations }), [lists.expenses, loading]);
  return <ExpensesContext value={expenses}>{children}</ExpensesContext>;
}
