/*
 * Turns the state of a small form, which is a group, a report and its filters, into one request
 * that the export buttons and the preview share. The preview is keyed by the request's JSON, so
 * another report, filter or period mounts a fresh one with an empty search. A narrower choice
 * doesn't outlive a wider one: another group clears report and filters, another report clears the
 * filters. Otherwise a filter for which the new report has no field would stay in the request.
 */
import { useState } from "react";
import type { ReportChoices } from "../../../shared/bridge/figureMethods";
import type { ReportFilters, ReportPeriod } from "../../../shared/reports/reportFile";
import type { ReportOption } from "../../../shared/reports/reportOptions";
import { Card, ClearFilterButton, ErrorLine, Field, SearchSelect, Tabs } from "../../kit";
import { ExportButtons } from "../../printing";
import { useFigures } from "../figures/useFigures";
import { periodProblem } from "../periodProblem";
import { useReportExport } from "../useReportExport";
import { ReportPreview } from "./ReportPreview";
import { GROUP_NOTES, periodText, REPORT_GROUPS, type ReportGroup, reportsOf } from "./reportGroups";

interface Props {
  period: ReportPeriod;
  /** The shared records are out of date: nothing is shown or exported from them. */
  isBlocked: boolean;
}

/** Any of the named reports, narrowed as somebody likes. */
export function ReportBuilder({ period, isBlocked }: Props) {
  const [group, setGroup] = useState<ReportGroup>("Sales");
  // Undefined stands for the first report of the group, so a change of group needn't know which
  // reports the next one has.
  const [chosen, choose] = useState<ReportOption["name"]>();
  const [filters, setFilters] = useState<ReportFilters>({});
  const exportReport = useReportExport(isBlocked);

  const reports = reportsOf(group);
  // A name that isn't in this group falls back to the group's first report. The groups on the tabs
  // are taken from the reports themselves, so each of them has at least one.
  const report = reports.find(({ name }) => name === chosen) ?? (reports[0] as ReportOption);
  const { name } = report;
  // The text typed into the preview's search isn't part of this, so an export from here is asked
  // for without it.
  const asked = { name, filters, ...period };
  // Empty when the period can be used. Otherwise its text is shown, the export is disabled and no
  // preview is mounted, so nothing is asked for such a period.
  const problem = periodProblem(period);

  return (
    <div className="list-room flex-1">
      <Card
        title="Build a report"
        subtitle="Choose a report and optionally narrow it to one record."
        actions={
          <ExportButtons disabled={isBlocked || problem !== ""} onExport={(format) => exportReport(asked, format)} />
        }
      >
        <Tabs
          label="Report categories"
          tabs={REPORT_GROUPS.map((id) => ({ id, label: `${id} (${reportsOf(id).length})` }))}
          value={group}
          onChange={(next) => {
            setGroup(next);
            choose(undefined);
            setFilters({});
          }}
        >
          <div className="report-filters">
            {group !== "Rate List" && (
              <Field label="Report">
                {(wiring) => (
                  <SearchSelect
                    {...wiring}
                    portal
                    placeholder="Search reports"
                    value={name}
                    options={reports.map((option) => ({ value: option.name, label: option.name }))}
                    onChange={(next) => {
                      choose(next as ReportOption["name"]);
                      setFilters({});
                    }}
                  />
                )}
              </Field>
            )}
            <Filters report={report} period={period} filters={filters} onChange={setFilters} />
            <ClearFilterButton active={Object.keys(filters).length > 0} onClick={() => setFilters({})} />
          </div>
          {GROUP_NOTES[group] && <p className="mt-2.5 text-sm text-muted">{GROUP_NOTES[group]}</p>}
        </Tabs>
      </Card>
      <ErrorLine>{problem}</ErrorLine>
      {isBlocked && (
        <p role="status" className="text-page-muted">
          Waiting for sales history...
        </p>
      )}
      {!isBlocked && !problem && (
        <ReportPreview key={JSON.stringify(asked)} asked={asked} period={periodText(name, period)} />
      )}
    </div>
  );
}

interface FiltersProps {
  report: ReportOption;
  period: ReportPeriod;
  filters: ReportFilters;
  onChange(filters: ReportFilters): void;
}

function Filters({ report, period, filters, onChange }: FiltersProps) {
  // Stands before the early return because hooks have to run in the same order on each render.
  // Until the answer is there, each select offers just its choice for everything.
  const { value: choices } = useFigures("reportChoices", period);
  if (report.filters.length === 0) return <p className="self-center text-muted">Uses the selected date range.</p>;
  return report.filters.map((filter) => {
    const { label, all } = filterLabels[filter];
    // Splits this filter from the rest. With `{ brand: "A", unit: "kg" }` the brand field has the
    // value "A" and `others` is `{ unit: "kg" }`. Choosing everything hands on `others` alone: the
    // key goes away instead of staying with an empty value, and the button that clears the filters
    // counts keys.
    const { [filter]: value = "", ...others } = filters;
    return (
      <Field key={filter} label={label}>
        {(wiring) => (
          <SearchSelect
            {...wiring}
            portal
            placeholder={all}
            value={value}
            options={[{ value: "", label: all }, ...(choices?.[filter] ?? [])]}
            onChange={(next) => onChange(next ? { ...others, [filter]: next } : others)}
          />
        )}
      </Field>
    );
  });
}

/** What each filter of a report asks for, and its choice that leaves everything. */
const filterLabels: Readonly<Record<keyof ReportChoices, { label: string; all: string }>> = {
  cashier: { label: "Salesperson / cashier", all: "All salespeople" },
  category: { label: "Category", all: "All categories" },
  productId: { label: "Product", all: "All products" },
  brand: { label: "Brand", all: "All brands" },
  unit: { label: "Sale unit", all: "All units" },
  availability: { label: "Availability", all: "All stock" },
  supplierId: { label: "Supplier", all: "All suppliers" },
  customerId: { label: "Customer", all: "All customers" },
};
