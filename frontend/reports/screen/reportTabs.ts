/*
 * Picks the report tabs that a shop is offered. Sizes and prescriptions need at least one live
 * item that has them, the agri registers need the business type, and the rest pass unasked.
 */
import type { CatalogueItem } from "../../../shared/catalogue/catalogueItem";
import type { TabEntry } from "../../kit";

const TABS = [
  { id: "overview", label: "Overview" },
  { id: "inventory", label: "Inventory" },
  { id: "purchases", label: "Purchases" },
  { id: "expenses", label: "Expenses" },
  { id: "categories", label: "Categories" },
  { id: "sizes", label: "Sizes" },
  { id: "prescriptions", label: "Prescriptions" },
  { id: "agri", label: "Agri Registers" },
  { id: "builder", label: "Build a report" },
] as const satisfies TabEntry<string>[];

export type ReportTab = (typeof TABS)[number]["id"];

/** The tabs that mean something to a shop with these goods and of this business type. */
export function reportTabs(
  items: readonly Pick<CatalogueItem, "deletedAt" | "size" | "rx">[],
  businessType: string,
): TabEntry<ReportTab>[] {
  const live = items.filter(({ deletedAt }) => !deletedAt);
  // A tab left out here looks up as undefined, which the comparison with false lets through. An
  // agri shop without sized or prescription goods gets seven of the nine.
  const isOffered: Partial<Record<ReportTab, boolean>> = {
    sizes: live.some(({ size }) => size),
    prescriptions: live.some(({ rx }) => rx),
    agri: businessType === "agri",
  };
  return TABS.filter(({ id }) => isOffered[id] !== false);
}
