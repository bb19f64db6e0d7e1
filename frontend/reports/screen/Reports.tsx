/*
 * Lays out the reports page around one date range and one chosen tab. The goods and the business
 * type decide which tabs are offered, and TabContent draws the report of the chosen one. The
 * overview figures are asked for by the page itself, because two tabs and the notice in the header
 * draw on the same answer. The other reports get the period and ask for their own figures. Exports
 * go through one function that knows whether the shop is blocked.
 */
import { lazy, Suspense, useMemo, useState } from "react";
import type { CatalogueItem } from "../../../shared/catalogue/catalogueItem";
import type { ReportPeriod } from "../../../shared/reports/reportFile";
import { useProducts } from "../../catalogue";
import { useBusinessType } from "../../core/settings";
import { useShop } from "../../core/shopServer/useShop";
import {
  DateRangeFilter,
  FilterBar,
  Page,
  type TabEntry,
  Tabs,
  useDateRange,
  useDesignerDiscard,
  useGlobalDirty,
  useWhileShown,
} from "../../kit";
import { ReportBuilder } from "../builder/ReportBuilder";
import { periodProblem } from "../periodProblem";
import { CategoryReport } from "../tabs/CategoryReport";
import { ExpenseReport } from "../tabs/ExpenseReport";
import { InventorySummary } from "../tabs/InventorySummary";
import { PrescriptionRegister } from "../tabs/PrescriptionRegister";
import { PurchaseReport } from "../tabs/PurchaseReport";
import { SalesOverview } from "../tabs/SalesOverview";
import { SizeSalesReport } from "../tabs/SizeSalesReport";
import { useAnswer } from "../useAnswer";
import { useReportExport } from "../useReportExport";

/**
 * The order here is the order on the screen, since filtering keeps it. The ids stay literal types
 * through as const, while satisfies still checks the shape of each entry.
 */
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

/**
 * Taken from the entries above, so a tab that is added there joins this union by itself.
 */
type ReportTab = (typeof TABS)[number]["id"];

/** The tabs that mean something to a shop with these goods and of this business type. */
function reportTabs(items: readonly CatalogueItem[], businessType: string): TabEntry<ReportTab>[] {
  // Deleted goods do not count: a shop whose only sized item has been deleted is not offered
  // Sizes.
  const live = items.filter(({ deletedAt }) => !deletedAt);
  // Only the tabs that depend on the shop are named here. The others give undefined when looked
  // up.
  const isOffered: Partial<Record<ReportTab, boolean>> = {
    sizes: live.some(({ size }) => size),
    prescriptions: live.some(({ rx }) => rx),
    agri: businessType === "agri",
  };
  // The comparison is with false and not a test for truth, because undefined has to pass. A
  // grocery without sizes or prescription goods keeps the six tabs that are not named above.
  return TABS.filter(({ id }) => isOffered[id] !== false);
}

/**
 * lazy expects a module with a default export, so the named component is handed over under that
 * name. Its code is fetched when the tab is first drawn.
 */
const AgriRegisters = lazy(async () => {
  const { AgriRegisters } = await import("../../agri/registers/AgriRegisters");
  return { default: AgriRegisters };
});

/** What the shop has sold, earned, bought and spent in any days. */
export function Reports() {
  const range = useDateRange("month");
  // Tabs and figures need just the two days, while the filter below gets the whole range with
  // whatever it uses to change it.
  const period = { from: range.from, to: range.to };
  const shop = useShop("accounts");
  const [tab, setTab] = useState<ReportTab>("overview");
  const products = useWhileShown(useProducts().products);
  const { id: businessType } = useBusinessType();
  const tabs = useMemo(() => reportTabs(products, businessType), [products, businessType]);
  // Asked for whichever tab is open, as the notice about missing costs stands above all of them.
  const overview = useAnswer("overview", period);
  const problem = periodProblem(period);
  // New rates of an agri shop are typed on one of the tabs.
  const { confirmChange, discardDialog } = useDesignerDiscard(useGlobalDirty().isDirty);

  // A wrong period takes the place of the notice about costs, and that notice shows only while the
  // overview belongs to the chosen days.
  return (
    <Page
      title="Reports"
      subtitle="Analytics and business insights"
      // Here no notice moves what stands below it.
      actions={
        problem ? (
          <p role="alert" className="font-semibold text-bad">
            {problem}
          </p>
        ) : (
          overview.isCurrent &&
          overview.value?.summary.missingCost && (
            <p role="status" className="max-w-136 text-right text-sm text-page-muted">
              Profit is incomplete: some historical sale lines have no recorded cost. Current product costs are not
              substituted.
            </p>
          )
        )
      }
    >
      {shop.panel}
      <FilterBar>
        <DateRangeFilter {...range} />
      </FilterBar>
      <Tabs<ReportTab>
        fill
        label="Reports"
        tabs={tabs}
        value={tab}
        onChange={(next) => confirmChange(() => setTab(next))}
      >
        <TabContent tab={tab} period={period} overview={overview} isBlocked={shop.blocked} />
      </Tabs>
      {discardDialog}
    </Page>
  );
}

interface ContentProps {
  tab: ReportTab;
  period: ReportPeriod;
  overview: ReturnType<typeof useAnswer<"overview">>;
  isBlocked: boolean;
}

function TabContent({ tab, period, overview, isBlocked }: ContentProps) {
  // Called ahead of the switch because it is a hook and has to run on every render, whichever tab
  // is drawn.
  const exportReport = useReportExport(isBlocked);
  switch (tab) {
    case "overview":
      return <SalesOverview figures={overview} />;
    case "inventory":
      // The figures on this tab do not follow the period, but it goes along with the name when the
      // list is exported.
      return <InventorySummary onExport={(format) => exportReport({ name: "Stock Valuation", ...period }, format)} />;
    case "purchases":
      return <PurchaseReport period={period} onExport={exportReport} />;
    case "expenses":
      return <ExpenseReport period={period} onExport={exportReport} />;
    case "categories":
      return <CategoryReport period={period} overview={overview} onExport={exportReport} />;
    case "sizes":
      return <SizeSalesReport period={period} />;
    case "prescriptions":
      return <PrescriptionRegister period={period} />;
    case "agri":
      // Without a fallback the tab stays empty until the code of the registers has arrived.
      return (
        <Suspense>
          <AgriRegisters period={period} />
        </Suspense>
      );
    case "builder":
      // The builder is told of the block itself, as it is not given the shared export function.
      return <ReportBuilder period={period} isBlocked={isBlocked} />;
  }
}
