/*
 * Narrows the provider's expenses in two steps, first to the chosen days and then by category and
 * search text. The screen's list, its pages and its figures are all derived from these two
 * results, so a changed filter reaches them without being stored twice.
 */
import { useMemo, useState } from "react";
import { useExpenses } from "../../core/providers/expenses";
import { foundOrWithin } from "../../core/text/recordSearcher";
import { matchesRecordSearch } from "../../core/text/searchMatching";
import { dateInRange, useDateRange, usePagination, useWhileShown } from "../../kit";
import { costByCategory, totalOf } from "./expenseFigures";

const PAGE_SIZE = 25;

/** The expenses of some days, as they are searched and filtered. */
export function useExpenseList() {
  const expenses = useWhileShown(useExpenses().expenses);
  const range = useDateRange("month");
  const { from, to } = range;
  const [search, setSearch] = useState("");
  const [category, setCategory] = useState("All");

  // Kept as a step of its own, since the total of the days needs it before category and search are
  // applied.
  const inDays = useMemo(() => expenses.filter(({ date }) => dateInRange(date, from, to)), [expenses, from, to]);
  const listed = useMemo(() => {
    const chosen = inDays.filter((expense) => category === "All" || expense.category === category);
    const find = (text: string) =>
      chosen.filter(({ description, paidTo, amount }) => matchesRecordSearch(text, description, paidTo, amount));
    return foundOrWithin(find, search);
  }, [inDays, category, search]);
  // `spent` and `byCategory` follow the filters, `rangeTotal` only the days. With Gas 5 and Rent
  // 7, choosing Gas gives 5 and 12.
  const figures = useMemo(
    () => ({ spent: totalOf(listed), byCategory: costByCategory(listed), rangeTotal: totalOf(inDays) }),
    [listed, inDays],
  );
  const pages = usePagination(listed, PAGE_SIZE, [from, to, category, search]);
  return {
    range,
    search,
    setSearch,
    category,
    /** The chosen one again: all of them. */
    pressCategory: (pressed: string) => setCategory(pressed === category ? "All" : pressed),
    isFiltered: category !== "All" || from !== "" || to !== "" || search !== "",
    // Goes to all days, not back to the month that the hook starts with.
    clear() {
      setCategory("All");
      setSearch("");
      range.setPreset("all");
    },
    listed,
    ...figures,
    ...pages,
  };
}

export type ExpenseList = ReturnType<typeof useExpenseList>;
