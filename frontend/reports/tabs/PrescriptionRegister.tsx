import { Pill } from "lucide-react";
import type { PrescriptionRow } from "../../../shared/bridge/figureMethods";
import type { ReportPeriod } from "../../../shared/reports/reportFile";
import { howMany } from "../../core/text/format";
import { type Column, DataTable, EmptyState, LongText, PaginationBar } from "../../kit";
import { Answered } from "../Answered";
import { Panel } from "../Panel";
import { usePagedAnswer } from "../usePagedAnswer";
import { useReportExport } from "../useReportExport";

const TITLE = "Prescription Register";

/** The medicines that were sold on prescription in a period. */
export function PrescriptionRegister({ period }: { period: ReportPeriod }) {
  const { figures, pages } = usePagedAnswer("prescriptions", period);
  const exportReport = useReportExport();
  return (
    <Panel
      title={TITLE}
      note={figures.isCurrent ? `${howMany(pages.total, "prescription sale")} in this period` : undefined}
      onExport={pages.total > 0 ? (format) => exportReport({ name: TITLE, ...period }, format) : undefined}
    >
      <Answered figures={figures}>
        {({ rows }) => (
          <DataTable
            label={TITLE}
            columns={COLUMNS}
            rows={rows}
            rowKey={({ invoice }) => invoice}
            empty={<EmptyState icon={Pill} title="No prescription medicines sold in this period." />}
          />
        )}
      </Answered>
      <PaginationBar pages={pages} itemLabel="prescription sales" />
    </Panel>
  );
}

const COLUMNS: readonly Column<PrescriptionRow>[] = [
  { key: "date", title: "Date", width: "11.5rem", cell: ({ date }) => date },
  { key: "invoice", title: "Invoice", width: "8rem", cell: ({ invoice }) => invoice },
  { key: "patient", title: "Patient", cell: ({ patient }) => <LongText>{patient}</LongText> },
  { key: "doctor", title: "Doctor", cell: ({ doctor }) => <LongText>{`Dr. ${doctor}`}</LongText> },
  { key: "ref", title: "Rx no", width: "7rem", cell: ({ ref }) => ref || "—" },
  { key: "medicines", title: "Medicines", wrap: true, cell: ({ medicines }) => medicines },
];
