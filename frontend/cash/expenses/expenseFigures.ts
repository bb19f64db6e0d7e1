/*
 * Adds up expenses in whole paisa and hands the sums back in rupees, for a whole list or for each
 * known category.
 */
import { wholePaisa } from "../../../shared/money/money";
import type { Expense } from "../../../shared/records/cash";
import { EXPENSE_CATEGORIES } from "./expenseCategories";

/**
 * Rupees added as fractions would drift: 0.1 + 0.2 is not exactly 0.3, but 10 + 20 paisa is 30.
 */
const paisaOf = (expenses: readonly Expense[]) => expenses.reduce((paisa, { amount }) => paisa + wholePaisa(amount), 0);

export const totalOf = (expenses: readonly Expense[]): number => paisaOf(expenses) / 100;

/** What each category has cost, the dearest first. */
export function costByCategory(expenses: readonly Expense[]) {
  // An expense whose category is not in the list is left out here, though totalOf counts it. Equal
  // totals keep the list's order, since the sort is stable.
  return EXPENSE_CATEGORIES.map((category) => ({
    category,
    total: totalOf(expenses.filter((expense) => expense.category === category)),
  }))
    .filter(({ total }) => total > 0)
    .sort((a, b) => b.total - a.total);
}
