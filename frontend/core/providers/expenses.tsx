import { createContext, type ReactNode, useMemo } from "react";
import { momentId } from "../../../shared/ids";
import type { Expense } from "../../../shared/records/cash";
import { withSerializedDataWrite } from "../store/withSerializedDataWrite";
import { changeRecord, useProvided, useStoredLists } from "./provider";

type ExpenseFields = Omit<Expense, "id">;

export const newExpenseId = (): string => momentId("exp-", Date.now());

const operations = {
  /** An `id` that is made once for each opened form stores the same expense once, however often it is sent. */
  async addExpense({ id = newExpenseId(), ...expense }: ExpenseFields & { id?: string }): Promise<void> {
    await withSerializedDataWrite({}, () => ({ changes: { pos_expenses: { upsert: [{ ...expense, id }] } } }));
  },
  updateExpense: (id: string, changes: Partial<ExpenseFields>): Promise<void> =>
    changeRecord("pos_expenses", id, changes, "This expense is no longer available. Refresh the list and try again."),
  async deleteExpense(id: string): Promise<void> {
    await withSerializedDataWrite({}, () => ({ changes: { pos_expenses: { remove: [id] } } }));
  },
};

export type Expenses = typeof operations & {
  expenses: readonly Expense[];
  loading: boolean;
  /** Whether they were read: without it, no expenses doesn't mean that there are none. */
  ready: boolean;
};

const ExpensesContext = createContext<Expenses | null>(null);

export const useExpenses = (): Expenses =>
  useProvided(ExpensesContext, "useExpenses must be used within ExpensesProvider");

const KEYS = { expenses: "pos_expenses" } as const;

export function ExpensesProvider({ children }: { children: ReactNode }) {
  const { lists, loading, ready } = useStoredLists(KEYS, "Expenses could not be loaded.");
  const expenses = useMemo(
    () => ({ expenses: lists.expenses, loading, ready, ...operations }),
    [lists.expenses, loading, ready],
  );
  return <ExpensesContext value={expenses}>{children}</ExpensesContext>;
}
