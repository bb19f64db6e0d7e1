import { classes } from "../../kit";
import { CATEGORY_COLORS } from "./expenseCategories";

/** The name of a category in its colour; one that the shop's list doesn't have stays plain. */
export function CategoryChip({ category }: { category: string }) {
  const tone = (CATEGORY_COLORS as Partial<Record<string, string>>)[category];
  return <span className={classes("badge", tone && `tone tone-${tone} tone-pastel`)}>{category}</span>;
}
