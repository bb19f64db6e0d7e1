import { useState } from "react";
import type { Expense } from "../../../shared/records/cash";
import { useAuth } from "../../core/auth";
import { newExpenseId, useExpenses } from "../../core/providers/expenses";
import { useShopCustomers } from "../../core/shopServer/counterQueue";
import { showToast } from "../../core/showToast";
import { useAction, useFeatureGuard } from "../../kit";
import type { ExpenseEntry } from "./ExpenseModal";

/** The open dialog: for a new expense, whose id is made with it, or for a stored one. */
interface Opened {
  expense?: Expense;
  newId: string;
}

/** Adds, changes and removes expenses: here, or on the shop server, which keeps those of a shop with several counters. */
export function useExpenseWork() {
  const { user } = useAuth();
  const isShared = user?.multiCounter === true;
  const { addExpense, updateExpense, deleteExpense } = useExpenses();
  const [opened, setOpened] = useState<Opened | null>(null);
  const close = () => setOpened(null);
  const shop = useShopCustomers(isShared, close);
  const may = useFeatureGuard("Shop Expenses");
  const removal = useAction(`Expense could not be ${isShared ? "saved" : "deleted"}.`, showToast.error);

  const send = async (entry: ExpenseEntry, old: Expense | undefined, voided: boolean) => {
    const { date, category, description, amount, paymentMethod, paidTo = "", receipt = "", notes = "" } = entry;
    await shop.submit({
      kind: "expense",
      id: old?.id ?? null,
      expectedRevision: old?.serverExpenseRevision ?? null,
      voided,
      expense: { date, category, description, amount, paymentMethod, paidTo, receipt, notes },
    });
    showToast.success(voided ? "Shared expense removed; audit kept." : "Shared expense saved.");
  };

  return {
    isShared,
    panel: shop.panel,
    /** On the shop server only its administrator changes expenses. */
    mayChange: !isShared || (!shop.blocked && user?.role === "admin"),
    opened,
    open: (expense?: Expense) => setOpened({ expense, newId: newExpenseId() }),
    close,
    async save(entry: ExpenseEntry) {
      if (!opened || !may(opened.expense ? "edit" : "create")) return;
      const { expense, newId } = opened;
      if (isShared) await send(entry, expense, false);
      else if (expense) await updateExpense(expense.id, entry);
      else await addExpense({ ...entry, id: newId });
      close();
    },
    remove(expense: Expense) {
      if (!may("delete")) return;
      void removal.run(() => (isShared ? send(expense, expense, true) : deleteExpense(expense.id)));
    },
  };
}
