import { FlaskConical } from "lucide-react";
import type { ClaimRow } from "../../../shared/agri/registerRows";
import type { ReportPeriod } from "../../../shared/reports/reportFile";
import { howMany } from "../../core/text/format";
import { type Column, DataTable, EmptyState, LongText } from "../../kit";
import { Answered, Panel, useAnswer, useReportExport } from "../../reports";
import { COMPANY, DATE, GOODS } from "./claimColumns";
import { orDash } from "./registerText";

const TITLE = "Inspector Samples";

/** Stock that an agriculture inspector has taken. */
export function InspectorSamples({ period }: { period: ReportPeriod }) {
  const exportReport = useReportExport();
  return (
    <Answered figures={useAnswer("inspectorSamples", period)} waiting="Loading stock movements…">
      {(rows) => (
        <Panel
          title={TITLE}
          note={`${howMany(rows.length, "sample")} taken in these dates · keep the sealed portion and the analyst's report`}
          onExport={rows.length > 0 ? (format) => exportReport({ name: TITLE, ...period }, format) : undefined}
        >
          <DataTable
            label={TITLE}
            columns={COLUMNS}
            rows={rows}
            rowKey={(_row, place) => place}
            empty={
              <EmptyState
                icon={FlaskConical}
                title="No inspector samples in these dates."
                note={'Record one in Inventory → Stock adjustment → Remove, reason "Inspector sample".'}
              />
            }
          />
        </Panel>
      )}
    </Answered>
  );
}

const COLUMNS: readonly Column<ClaimRow>[] = [
  DATE,
  COMPANY,
  ...GOODS,
  { key: "note", title: "Slip no / inspector", cell: ({ note }) => <LongText>{orDash(note)}</LongText> },
];
