/*
 * Sums up the sales of farm goods under one chosen dimension. Each line of a sale that was not
 * fully returned gets a key from the `KEYS` function of that dimension, and lines with the same
 * key add up in one row. `ANALYSED` and `ANALYSED_LINE` name the fields read here and also shape
 * the parameter's type, so a new key function that needs another field must have it added there.
 */
import { agriKindLabel } from "../catalogue/businessTypes/agriKinds";
import { localDay } from "../day/businessDay";
import { wholeRupees } from "../money/money";
import { roundQty } from "../money/quantities";
import type { CartLine, SaleOrder } from "../records/sale";
import type { ReadSale } from "../reports/figures/reportRecords";
import { isFullyReturned } from "../sale/saleStatus";
import type { AnalysisDimension, SalesAnalysisRow } from "./registerRows";
import { seasonOf } from "./seasons";

export const ANALYSED = ["time", "status"] as const satisfies (keyof SaleOrder)[];
export const ANALYSED_LINE = ["agri", "brand", "category", "price", "quantity"] as const satisfies (keyof CartLine)[];

type Line = Pick<CartLine, (typeof ANALYSED_LINE)[number]>;

/** What a line counts under; nothing where it names no crop but has a list of them. */
const KEYS: Readonly<Record<AnalysisDimension, (line: Line, day: string) => string | undefined>> = {
  company: ({ brand }) => brand?.trim() || "No company",
  category: ({ category }) => category?.trim() || "No category",
  kind: ({ agri }) => agriKindLabel(agri?.kind),
  // When its credit is due changes nothing about a season's name.
  season: (_line, day) => seasonOf(day, { kharifDue: "", rabiDue: "" }).label,
  crop({ agri }) {
    const crops = agri?.crops?.trim();
    // The first name that isn't blank counts, so "Wheat, Cotton" goes under Wheat alone and its
    // value isn't counted twice.
    return crops
      ? crops
          .split(",")
          .map((crop) => crop.trim())
          .find(Boolean)
      : "No crop";
  },
};

/** What was sold of fertilizers, pesticides and seeds, the highest value first. */
export function salesAnalysis(
  orders: Iterable<ReadSale<(typeof ANALYSED)[number], (typeof ANALYSED_LINE)[number]>>,
  dimension: AnalysisDimension,
): SalesAnalysisRow[] {
  const rows = new Map<string, { quantity: number; value: number; bills: Set<string> }>();
  for (const sale of orders) {
    if (isFullyReturned(sale)) continue;
    for (const line of sale.items ?? []) {
      // Goods without a farm kind have no key in any dimension and drop out here.
      const key = line.agri?.kind && KEYS[dimension](line, localDay(sale.time));
      if (!key) continue;
      const row = rows.get(key) ?? { quantity: 0, value: 0, bills: new Set() };
      row.quantity += line.quantity;
      row.value += line.price * line.quantity;
      // A set of ids, so that two lines of one bill count as one bill.
      row.bills.add(String(sale.id));
      rows.set(key, row);
    }
  }
  // Rounding waits until the sums are complete, so that small differences don't pile up line by
  // line.
  return [...rows]
    .map(([key, { quantity, value, bills }]) => ({
      key,
      quantity: roundQty(quantity),
      value: wholeRupees(value),
      bills: bills.size,
    }))
    .sort((a, b) => b.value - a.value);
}
