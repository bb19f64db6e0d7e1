/*
 * Builds the value and label pairs for each filter of the reports from the records at hand.
 * Removed products are dropped first, so they add no product, category, brand or unit, while
 * suppliers and customers are taken as they are handed in.
 */
import type { Choice, ReportChoices } from "../../bridge/figureMethods";
import { itemTitle } from "../../catalogue/itemTitle";
import { customerCodeIndex } from "../../events/customerCodes";
import type { ReportData } from "../reportData";
import { rateUnit } from "../tables/stockTables";

const named = (names: Iterable<string>): Choice[] => [...names].map((name) => ({ value: name, label: name }));
/**
 * Empty names are dropped, so goods without a brand or category add no blank choice.
 */
const distinct = (names: readonly string[]): string[] => [...new Set(names.filter(Boolean))];
/**
 * Sorts the array in place, which is harmless here because distinct has just made a new one.
 */
const inLocaleOrder = (names: string[]) => names.sort((a, b) => a.localeCompare(b));

/** What the reports can be narrowed to. `cashiers` are those who have sold something. */
export function reportChoices(
  { products, expenses, suppliers, customers }: Pick<ReportData, "products" | "expenses" | "suppliers" | "customers">,
  cashiers: readonly string[],
): ReportChoices {
  const items = products.filter(({ deletedAt }) => !deletedAt);
  // Keyed by the customer's id as text, hence the String(id) at the lookup.
  const codes = customerCodeIndex(customers);
  return {
    cashier: named(inLocaleOrder(distinct(cashiers.map((name) => name.trim())))),
    category: named(inLocaleOrder(distinct([...items, ...expenses].map(({ category }) => category)))),
    productId: items.map((item) => ({ value: String(item.id), label: `${itemTitle(item)} · ${item.sku}` })),
    brand: named(distinct(items.map(({ brand }) => brand)).sort()),
    unit: named(distinct(items.map(rateUnit)).sort()),
    availability: [
      { value: "in", label: "In stock" },
      { value: "out", label: "Out of stock" },
    ],
    supplierId: suppliers.map(({ id, name }) => ({ value: String(id), label: name })),
    customerId: customers.map(({ id, name }) => ({ value: String(id), label: `${codes.get(String(id))} · ${name}` })),
  };
}
