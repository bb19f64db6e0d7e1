import { useMemo } from "react";
import { datesOf, salesOfPeriod } from "../../../shared/day/openPeriod";
import { money } from "../../../shared/money/money";
import { dashboardCredit } from "../../../shared/reports/dashboard/dashboardCredit";
import { useKissanReceivable } from "../../agri";
import { useLedger } from "../../core/providers/ledger";
import { useOrders } from "../../core/providers/orders";
import { useWhileShown } from "../../kit";
import type { DayCloseWork } from "./useDayClose";

/** What of a period's bills is still to come, in rupees: less what came back of them, and what was paid since. */
export interface StillOwed {
  byBank: number;
  byCustomers: number;
}

export function useStillOwed({ period, records }: Pick<DayCloseWork, "period" | "records">): StillOwed {
  const accounts = useWhileShown(useLedger().txns);
  // Another counter may have taken the goods back.
  const returns = useWhileShown(useOrders().returns);
  const { due } = useKissanReceivable();
  const sales = useMemo(() => salesOfPeriod(datesOf(period), records.sales), [period, records.sales]);

  const byCustomers = useMemo(() => dashboardCredit(sales, returns, accounts).amount, [sales, returns, accounts]);
  const byBank = useMemo(() => {
    const ids = new Set(sales.map(({ id }) => String(id)));
    return money(due.reduce((sum, { sale, amount }) => (ids.has(String(sale.id)) ? sum + amount : sum), 0));
  }, [sales, due]);
  return { byBank, byCustomers };
}
