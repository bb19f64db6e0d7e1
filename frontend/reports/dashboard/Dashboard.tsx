/*
 * Puts the figures of the business day on one page. A single question, `useFigures("dashboard")`,
 * feeds the sales cards, both charts and the recent sales, which all take undefined for "not known
 * yet". The count of low stock is worked out here from the catalogue instead, so it can be there
 * before the other figures or after them. Cards that lead somewhere are buttons, but only where
 * the user may open the target.
 */
import { Banknote, HandCoins, PackageX, ReceiptText, RotateCcw } from "lucide-react";
import { type ComponentProps, useDeferredValue, useEffect, useMemo } from "react";
import { useNavigate } from "react-router";
import type { DashboardFigures } from "../../../shared/bridge/figureMethods";
import { grouped } from "../../../shared/money/grouped";
import { KissanDueStrip } from "../../agri";
import { orderedArticles, stockStatus, useProducts } from "../../catalogue";
import { useBusinessDay } from "../../core/providers/businessDayClient";
import { formatLongDay, howMany } from "../../core/text/format";
import { rupees } from "../../core/text/rupees";
import { useCalendarDay } from "../../core/useCalendarDay";
import { Badge, Card, classes, ErrorLine, Page, StatCard, StatCardContent, statCardCls, useCanOpen } from "../../kit";
import { shortAmount } from "../amounts";
import { useFigures } from "../figures/useFigures";
import { BarChartSvg } from "./BarChartSvg";
import { DonutChart, shareText } from "./DonutChart";
import { categoryRows, changeLabel, closedNote, shortDay, unpaidBills } from "./dashboardText";
import { QuickStartCard } from "./QuickStartCard";
import { RecentSalesCard } from "./RecentSalesCard";
import "./dashboard.css";

/** What the shop has done today. */
export function Dashboard() {
  // The business day and the calendar day are kept apart, as they can differ: the figures are
  // asked for the first, and `closedNote` gets both.
  const today = useBusinessDay();
  const { value, isCurrent, problem } = useFigures("dashboard", { today });
  // The answer to the question before is dropped, not shown as outdated: after a change of day,
  // yesterday's amounts would otherwise stand under today's date.
  const figures = isCurrent ? value : undefined;
  const calendarDay = useCalendarDay();
  const closed = closedNote(today, calendarDay, figures?.closedSince);
  useReadySaleScreen();
  return (
    <Page
      title="Dashboard"
      subtitle={
        <>
          {formatLongDay(today)} {closed && <Badge>{closed}</Badge>}
        </>
      }
    >
      <ErrorLine>{problem}</ErrorLine>
      <QuickStartCard />
      <SummaryCards figures={figures} />
      <KissanDueStrip />
      <div className="dashboard-charts">
        <Card title="Today's Sales · Hourly breakdown" actions={<Badge>{shortDay(calendarDay)}</Badge>}>
          <BarChartSvg data={figures?.chartData} />
        </Card>
        <Card title="Sales by Category · Top 5 + Others">
          <Categories figures={figures} />
        </Card>
      </div>
      <RecentSalesCard sales={figures?.recentSales} />
    </Page>
  );
}

/** From here most people go on to the sale screen and scan at once: its code comes in the first idle moment. */
function useReadySaleScreen(): void {
  // Runs once, after the first render. The loaded module isn't used here; a later import of the
  // same module gets it without loading it again. A failure is swallowed because nothing on this
  // page depends on it.
  useEffect(() => {
    requestIdleCallback(() => import("../../sale/screen/POSSales").catch(() => undefined));
  }, []);
}

/** How many articles run low, as the bell counts them; undefined while the catalogue is read. */
function useLowStockCount(): number | undefined {
  const { products, loading } = useProducts();
  // Going through the whole catalogue may take a while. With the deferred value, a change of
  // products first renders with the old count, and the new one follows at lower priority.
  const counted = useDeferredValue(products);
  // The order depends on the day too, so the count is made again when the date changes, even if no
  // product has.
  const day = useCalendarDay();
  const count = useMemo(
    () => orderedArticles(counted, day).filter((article) => stockStatus(article) === "Low Stock").length,
    [counted, day],
  );
  // Not 0 while loading, which would read as if nothing ran low.
  return loading ? undefined : count;
}

function SummaryCards({ figures }: { figures?: DashboardFigures }) {
  const navigate = useNavigate();
  const canOpen = useCanOpen();
  const lowStockCount = useLowStockCount();
  // Gives undefined where the path may not be opened, and the card is then no button.
  // `opens("/inventory", "stock=low")` leads to "/inventory?stock=low", so the target opens with
  // its filter in the address.
  const opens = (path: string, search: string) => (canOpen(path) ? () => navigate(`${path}?${search}`) : undefined);
  const late = <span className="late">…</span>;
  // Takes a function instead of a text, so that the figures are read only once they are there;
  // until then the dots stand in the card.
  const show = (text: (figures: DashboardFigures) => string | number) => (figures ? text(figures) : late);
  return (
    <section aria-label="Today" className="today-figures">
      <DashboardSummaryCard
        Icon={Banknote}
        tone="emerald"
        label="Today's Sales"
        value={show(({ rangeTotal }) => rupees(rangeTotal))}
        note="vs yesterday"
        badge={figures && changeLabel(figures.salesChange)}
      />
      <DashboardSummaryCard
        Icon={ReceiptText}
        tone="blue"
        label="Today's Orders"
        value={show(({ orderCount }) => grouped(orderCount))}
        note="vs yesterday"
        badge={figures && changeLabel(figures.ordersChange)}
      />
      <DashboardSummaryCard
        Icon={HandCoins}
        tone="amber"
        label="Today's Credit Sales"
        value={show(({ creditAmount }) => rupees(creditAmount))}
        note={figures ? unpaidBills(figures.creditBillCount) : "Unpaid bills from today"}
        onClick={opens("/sales-history", "payment=Credit")}
      />
      <DashboardSummaryCard
        Icon={RotateCcw}
        tone="violet"
        label="Today's Returns"
        value={show(({ returnCount }) => grouped(returnCount))}
        note="Bills with returns / cancellations"
      />
      <DashboardSummaryCard
        Icon={PackageX}
        tone="red"
        label="Low Stock Alert"
        value={lowStockCount === undefined ? late : howMany(lowStockCount, "Item")}
        onClick={opens("/inventory", "stock=low")}
      />
    </section>
  );
}

function Categories({ figures }: { figures?: DashboardFigures }) {
  // The chart and the list beside it get the same rows, so the colour next to a name is that of
  // its part in the ring. Until the figures are there the list is empty and the total undefined,
  // which isn't the same as a total of 0.
  const rows = categoryRows(figures?.categoryData ?? []);
  const total = figures?.categoryTotal;
  return (
    <div className="flex h-44 items-center gap-3">
      <DonutChart data={rows} total={total} />
      <ul className="grid min-w-0 flex-1 grid-cols-[auto_1fr_auto_auto] gap-x-2">
        {rows.map(({ name, value, fill }) => (
          <li key={name} className="col-span-full grid grid-cols-subgrid items-center py-1">
            <span className="size-2.5 rounded-sm" style={{ background: fill }} aria-hidden />
            <span className="truncate" title={name}>
              {name}
            </span>
            <span className="text-right text-muted">{shareText(value, total)}</span>
            <span className="text-right font-semibold">{`Rs.${shortAmount(value)}`}</span>
          </li>
        ))}
      </ul>
    </div>
  );
}

/**
 * Everything but `note`, `badge` and `onClick` is handed on to the card as it is.
 */
interface SummaryCardProps extends Pick<ComponentProps<typeof StatCardContent>, "Icon" | "tone" | "label" | "value"> {
  note?: string;
  /** How the figure has changed. */
  badge?: string;
  /** Leads to what the figure counts. */
  onClick?(): void;
}

/** One of today's figures. */
function DashboardSummaryCard({ note, badge, onClick, ...figure }: SummaryCardProps) {
  // The badge stands within the note, so a badge without a note isn't shown.
  const sub = note && (
    <>
      {note} {badge && <span className="font-semibold text-ink">{badge}</span>}
    </>
  );
  // A card that leads nowhere stays out of the tab order. The button takes its look from
  // `statCardCls`, and its label replaces the content as the name that is read out: "View today's
  // credit sales".
  if (!onClick) return <StatCard {...figure} sub={sub} />;
  return (
    <button
      type="button"
      aria-label={`View ${figure.label.toLowerCase()}`}
      onClick={onClick}
      className={classes(statCardCls(figure.tone), "flex items-start")}
    >
      <StatCardContent {...figure} sub={sub} />
    </button>
  );
}
