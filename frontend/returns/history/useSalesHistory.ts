/*
 * Holds what the user has chosen in the sales history and gathers the bills, their returns and the
 * sums that go with it. The choice and the date range go to useBills, which either finds the bills
 * among those at hand or answers with a filter for the store. Without a filter the sums are worked
 * out here by salesFigures; with one, useSalesSums asks the store for them. Either way the screen
 * gets them as the same `figures`, undefined until they are known.
 */
import { useEffect, useMemo, useState } from "react";
import { useSearchParams } from "react-router";
import type { SalesSums } from "../../../shared/bridge/storeChannel";
import { money } from "../../../shared/money/money";
import type { SaleStatus } from "../../../shared/records/sale";
import { netTotal } from "../../../shared/returns/netSale";
import { type GivenBack, NOTHING_GIVEN_BACK, returnsByBill } from "../../../shared/returns/returnsOfBills";
import { type TimedReturn, type TimedSale, useOrders } from "../../core/providers/orders";
import { useSalesSums } from "../../core/store/salesLists";
import { useDateRange, useWhileShown } from "../../kit";
import { useSalesVersion } from "./useBillPages";
import { useBills } from "./useBills";

const PAGE_SIZE = 50;

/** Empty texts stand for everything. */
const EVERYTHING = { search: "", status: "", payment: "", isAboveRate: false };
type SalesChoice = typeof EVERYTHING;

/** The sales of some days with what came back of them. */
export function useSalesHistory() {
  // Only "Credit" is taken from the address; any other payment there is ignored.
  const asked = useSearchParams()[0].get("payment") === "Credit" ? "Credit" : "";
  const [choice, setChoice] = useState<SalesChoice>({ ...EVERYTHING, payment: asked });
  const range = useDateRange("today");
  const { from, to } = range;
  const { search, status, payment, isAboveRate } = choice;
  // Memoised to keep the same array between renders, since useBills filters its bills anew
  // whenever it gets another one.
  const statuses = useMemo(() => (status ? [status as SaleStatus] : undefined), [status]);
  const bills = useBills({ from, to, search, statuses, paymentMethod: payment, isAboveRate }, PAGE_SIZE);
  const { found, filter, loading, isSearching } = bills;
  const returns = useWhileShown(useOrders().returns);

  const givenBack = useMemo(() => returnsByBill(returns), [returns]);
  const givenBackOf = (order: TimedSale): GivenBack => givenBack.get(String(order.id)) ?? NOTHING_GIVEN_BACK;
  // Until every sale is there, the sums would be wrong.
  const isPart = filter !== null || loading || isSearching;
  const figures = useMemo(
    () => (isPart ? undefined : salesFigures(found, returns, givenBack)),
    [isPart, found, returns, givenBack],
  );
  // Without a filter there is nothing to ask the store, and `figures` above stands instead.
  const sums = useSalesSums(filter, useSalesVersion());

  const choose = (changes: Partial<SalesChoice>) => setChoice((before) => ({ ...before, ...changes }));
  // The address can change while the screen is open, which the initial state would miss. When
  // "Credit" leaves the address, the choice stays as it is.
  useEffect(() => {
    if (asked) setChoice((before) => ({ ...before, payment: asked }));
  }, [asked]);

  const isFiltered = Boolean(search || from || to || status || payment || isAboveRate);
  return {
    choice,
    choose,
    range,
    isFiltered,
    // The range goes to "all" and not back to "today" where it began, because a from or to date
    // counts as a filter too.
    clear() {
      choose(EVERYTHING);
      range.setPreset("all");
    },
    /** The shop has no sale at all. */
    isEmpty: bills.total === 0 && !isFiltered,
    bills,
    figures: figures ?? (sums.isCurrent ? sums.value : undefined),
    returns,
    givenBackOf,
  };
}

/** The sums over all sales that are listed, in rupees. */
export function salesFigures(
  sales: readonly Pick<TimedSale, "id" | "total" | "tax" | "discount" | "status">[],
  returns: readonly Pick<TimedReturn, "originalOrderId" | "returnedTax">[],
  givenBack: ReadonlyMap<string, GivenBack>,
): SalesSums {
  // A bill can come back in several returns, so their tax is added up first: 40 and 20 make 60 for
  // the one bill.
  const returnedTax = new Map<string, number>();
  for (const { originalOrderId: id, returnedTax: tax = 0 } of returns) {
    returnedTax.set(String(id), (returnedTax.get(String(id)) ?? 0) + tax);
  }
  const figures = { total: 0, tax: 0, discounts: 0, returned: 0 };
  for (const sale of sales) {
    const id = String(sale.id);
    figures.total += netTotal(sale, givenBack.get(id) ?? NOTHING_GIVEN_BACK);
    // Held at zero bill by bill. With 49.5 billed and 60 returned, the -10.5 would otherwise be
    // taken from the tax of other bills.
    figures.tax += Math.max(0, (sale.tax ?? 0) - (returnedTax.get(id) ?? 0));
    figures.discounts += sale.discount ?? 0;
    // Counts bills and not returns: two returns of one bill add 1, and a partly returned bill
    // counts like a whole one.
    if (sale.status !== "completed") figures.returned += 1;
  }
  const { total, tax, discounts, returned } = figures;
  return { total: money(total), tax: money(tax), discounts: money(discounts), returned };
}
