/*
 * Sets four figures side by side as cards: how many purchases there are, the money of the month,
 * how many are pending, and the money in all. It computes nothing itself, since its props are
 * exactly what purchaseTotals returns.
 */
import { CalendarDays, Clock, PackagePlus, Wallet } from "lucide-react";
import { grouped } from "../../../shared/money/grouped";
import { rupees } from "../../core/text/rupees";
import { StatCard } from "../../kit";
import type { purchaseTotals } from "./usePurchaseList";

/** What the shop has bought, whatever the list is narrowed to. */
export function PurchaseSummary({ count, pending, inMonth, all }: ReturnType<typeof purchaseTotals>) {
  return (
    <div className="grid grid-cols-4 gap-2.5">
      <StatCard Icon={PackagePlus} tone="slate" label="Total Purchases" value={grouped(count)} />
      <StatCard Icon={CalendarDays} tone="sky" label="This Month" value={rupees(inMonth)} />
      <StatCard Icon={Clock} tone="amber" label="Pending" value={grouped(pending)} />
      <StatCard Icon={Wallet} tone="emerald" label="Total Value" value={rupees(all)} />
    </div>
  );
}
