/*
 * Ranks the categories by what they sold and folds those beyond the limit into one last entry, so
 * the result has at most limit + 1 entries.
 */
import { money } from "../../money/money";
import { sumOf } from "../figures/reportRecords";

interface CategoryTotal {
  name: string;
  value: number;
}

/** The categories that have sold most, and all others as one. */
export function topSalesCategories(totals: ReadonlyMap<string, number>, limit = 5): CategoryTotal[] {
  // Categories at zero or below, as after returns, are dropped before ranking; equal amounts go by
  // name, which keeps the order stable.
  const sold = [...totals]
    .filter(([, value]) => Number.isFinite(value) && value > 0)
    .map(([name, value]) => ({ name, value }))
    .sort((a, b) => b.value - a.value || a.name.localeCompare(b.name));
  const top = sold.slice(0, limit);
  const rest = money(sumOf(sold.slice(limit), ({ value }) => value));
  if (rest <= 0) return top;
  // The shop may have a category called Others itself; the rest then takes another name, so that
  // the two stay apart.
  return [...top, { name: top.some(({ name }) => name === "Others") ? "Other categories" : "Others", value: rest }];
}
