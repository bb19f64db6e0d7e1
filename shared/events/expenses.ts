import { BUSINESS_DAY, businessDays } from "../day/businessDays";
import { enteredDate } from "../day/cashDate";
import type { Expense } from "../records/cash";
import { Refusal } from "../refusal";
import { stableEditJson } from "../stableJson";
import { shopEvent } from "./event";

interface ExpenseRequest {
  /** A new one gets its id with the form that it is entered on, so that it is stored once however often it is sent. */
  id: string;
  /** What is entered; none when the expense is removed. */
  entry: Omit<Expense, "id"> | null;
  /** The expense as the screen has shown it; a new one without it. */
  shown?: Expense;
}

/** Adds, changes or removes a running cost of the shop. Answers the date under which it was stored. */
export const recordExpense = shopEvent({
  asks: ({ id }: ExpenseRequest) => ({ known: ["pos_expenses", id], ...BUSINESS_DAY }),

  plan({ id, entry, shown }, { known, ...day }, now) {
    if (!entry)
      return known ? { changes: { pos_expenses: { remove: [id] } }, answer: undefined } : { answer: undefined };
    if (shown && !known) {
      throw new Refusal("This expense is no longer available. Refresh the list and try again.");
    }
    const moved = ({ date, paymentMethod: by }: Omit<Expense, "id">) => ({ date, by });
    const { open } = businessDays(day, now.getTime());
    const date = enteredDate(moved(entry), known && moved(known), open, now.getTime());
    // Whether a later date had come when it was entered tells whether it was paid.
    const expense = { ...(known ?? { createdAt: now.toISOString() }), ...entry, date, id };
    if (known && stableEditJson(known) === stableEditJson(expense)) return { answer: date };
    return { changes: { pos_expenses: { upsert: [expense] } }, answer: date };
  },

  inShop: {
    command({ entry, shown }) {
      const expense = entry ?? shown;
      if (!expense) throw new Refusal("This expense is no longer available. Refresh the list and try again.");
      const { date, category, description, amount, paymentMethod, paidTo = "", receipt = "", notes = "" } = expense;
      return {
        to: "customer",
        request: {
          op: "submit",
          action: {
            kind: "expense",
            id: shown?.id ?? null,
            expectedRevision: shown?.serverExpenseRevision ?? null,
            voided: entry === null,
            expense: { date, category, description, amount, paymentMethod, paidTo, receipt, notes },
          },
        },
      };
    },
    answer: ({ date }) => date,
  },
});
