/*
 * Shows one report a page at a time and opens all of its matching rows for printing. The search
 * text joins the request for the pages as well as the one for paper, so a print follows the search
 * on screen, whichever page is open. Titles and rows of the current page go through
 * `reportColumns`, which sets the widths from them, so these can differ from page to page.
 */
import { FileText, Printer } from "lucide-react";
import { useMemo, useState } from "react";
import type { ReportAsked } from "../../../shared/bridge/figureMethods";
import type { ReportCell } from "../../../shared/reports/reportFile";
import { getShopProfile } from "../../core/settings";
import { showToast } from "../../core/showToast";
import { howMany } from "../../core/text/format";
import {
  Button,
  classes,
  DataTable,
  EmptyState,
  PaginationBar,
  SearchField,
  useAction,
  useFeatureGuard,
} from "../../kit";
import { openHtmlWindow } from "../../printing";
import { Answered } from "../Answered";
import { reportOnPaper } from "../figures/exportReport";
import { usePagedAnswer } from "../usePagedAnswer";
import { isWide, reportColumns } from "./reportColumns";
import { reportHtml } from "./reportHtml";

const PAGE_SIZE = 25;

/** A report as a table that can be searched and printed. */
export function ReportPreview({ asked, period }: { asked: ReportAsked; period: string }) {
  const [search, setSearch] = useState("");
  // The search goes along with the question instead of filtering `rows` here: they are one page,
  // and matches on the other pages would be missed. A report of 60 matches takes three pages.
  const { figures, pages } = usePagedAnswer("report", { ...asked, search }, PAGE_SIZE);
  const printing = useAction("Report could not be printed.", showToast.error);
  const may = useFeatureGuard("Reports");

  const print = () => {
    // The right to export is asked for at the click; without it nothing is fetched and no window
    // opens.
    if (may("export")) void printing.run(() => printReport({ ...asked, search }, period));
  };

  return (
    <section aria-label={asked.name} className="list-room flex-1">
      <header className="flex items-center gap-2.5 text-page-ink">
        <div className="min-w-0 flex-1">
          <h2 className="font-strong">{asked.name}</h2>
          <p className="text-sm text-page-muted">
            {`${period} · ${figures.value ? howMany(figures.value.total, "record") : "…"}`}
          </p>
        </div>
        <SearchField
          className="max-w-80"
          label="Search report"
          placeholder="Search report…"
          value={search}
          onChange={setSearch}
        />
        <Button icon={Printer} busy={printing.busy} disabled={!printing.busy && pages.total === 0} onClick={print}>
          {printing.busy ? "Opening…" : "Print / PDF"}
        </Button>
      </header>
      <Answered figures={figures} waiting="Waiting for sales history...">
        {({ columns, rows }) => (
          <ReportTable
            name={asked.name}
            columns={columns}
            rows={rows}
            empty={
              search ? "No matching records. Try another search." : "No records for this report and selected filters."
            }
          />
        )}
      </Answered>
      <PaginationBar pages={pages} itemLabel="records" />
      <p className="text-sm text-page-muted">
        CSV exports all filtered records. Print / PDF includes all search matches across pages.
      </p>
    </section>
  );
}

interface TableProps {
  name: string;
  columns: readonly string[];
  rows: readonly (readonly ReportCell[])[];
  empty: string;
}

/**
 * Finding the widths means reading each cell of the page, so it is done again only when `columns`
 * or `rows` is another array, not on each render. Rows are keyed by their place, since their cells
 * hold nothing that is sure to be unique.
 */
function ReportTable({ name, columns, rows, empty }: TableProps) {
  return (
    <div className={classes("list-room report-table", isWide(columns) && "wide-report")}>
      <DataTable
        label={name}
        columns={useMemo(() => reportColumns(columns, rows), [columns, rows])}
        rows={rows}
        rowKey={(_row, place) => place}
        empty={<EmptyState icon={FileText} title={empty} />}
      />
    </div>
  );
}

/** Opens a report for printing, with all rows that its search leaves. */
async function printReport(asked: ReportAsked, period: string): Promise<void> {
  // A missing search becomes empty text, which `reportHtml` leaves out of its line about the
  // report.
  const { name, search = "" } = asked;
  // Fetched anew, apart from the page on screen. The first row holds the titles, as `reportHtml`
  // expects.
  const { rows } = await reportOnPaper(asked);
  await openHtmlWindow(reportHtml({ shopName: getShopProfile().name, name, period, search, rows }), name);
}
