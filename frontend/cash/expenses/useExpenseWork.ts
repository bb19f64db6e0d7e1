import { recordExpense } from "../../../shared/events/expenses";
import { momentId } from "../../../shared/ids";
import type { Expense } from "../../../shared/records/cash";
import { useAuth } from "../../core/auth";
import { sayOtherDay } from "../../core/sayOtherDay";
import { useShop } from "../../core/shopServer/useShop";
import { showToast } from "../../core/showToast";
import { useAction, useFeatureGuard, useOpened } from "../../kit";
import type { ExpenseEntry } from "./ExpenseModal";

/** The open dialog: the expense that it changes, or the id that a new one gets. */
interface Opened {
  expense?: Expense;
  newId: string;
}

/** What the screen does with expenses, on this PC or on the shop server, whoever keeps them. */
export function useExpenseWork() {
  const { isShared, user } = useAuth();
  const [opened, setOpened, close] = useOpened<Opened>();
  const [deleted, askToDelete, closeQuestion] = useOpened<Expense>();
  const shop = useShop("accounts");
  const may = useFeatureGuard("Shop Expenses");
  const removal = useAction(`Expense could not be ${isShared ? "saved" : "deleted"}.`, showToast.error);

  return {
    isShared,
    panel: shop.panel,
    /** On the shop server only its administrator changes expenses. */
    mayChange: !isShared || (!shop.blocked && user?.role === "admin"),
    isBlocked: shop.blocked,
    opened,
    open: (expense?: Expense) => setOpened({ expense, newId: momentId("exp-", Date.now()) }),
    close,
    async save(entry: ExpenseEntry) {
      if (!opened || !may(opened.expense ? "edit" : "create")) return;
      const { expense, newId } = opened;
      const date = await shop.perform(recordExpense, { id: expense?.id ?? newId, entry, shown: expense }, close);
      if (isShared) showToast.success("Shared expense saved.");
      sayOtherDay(entry.description || entry.category, date ?? entry.date);
      close();
    },
    deleted,
    askToDelete,
    async confirmDeletion() {
      if (!deleted || !may("delete")) return;
      await removal.run(async () => {
        await shop.perform(recordExpense, { id: deleted.id, entry: null, shown: deleted }, closeQuestion);
        if (isShared) showToast.success("Shared expense removed; audit kept.");
        closeQuestion();
      });
    },
  };
}
