import type { Tone } from "../../kit";

/** The categories in their order, each with the colour of its chip. */
export const CATEGORY_COLORS = {
  Rent: "violet",
  Electricity: "yellow",
  Gas: "orange",
  Water: "blue",
  Internet: "sky",
  Telephone: "teal",
  Maintenance: "red",
  Cleaning: "emerald",
  Packaging: "amber",
  Transport: "indigo",
  Marketing: "pink",
  Miscellaneous: "slate",
} as const satisfies Record<string, Tone>;

export const EXPENSE_CATEGORIES = Object.keys(CATEGORY_COLORS) as (keyof typeof CATEGORY_COLORS)[];
