import { SprayCan } from "lucide-react";
import type { PesticideSaleRow } from "../../../shared/agri/registerRows";
import type { ReportPeriod } from "../../../shared/reports/reportFile";
import { howMany } from "../../core/text/format";
import { type Column, DataTable, EmptyState, LongText, PaginationBar } from "../../kit";
import { Answered, Panel, usePagedAnswer, useReportExport } from "../../reports";
import { orDash, quantity } from "./registerText";

const TITLE = "Pesticide Sales Register";

/** Who has bought which pesticide. */
export function PesticideRegister({ period }: { period: ReportPeriod }) {
  const { figures, pages } = usePagedAnswer("pesticideRegister", period);
  const exportReport = useReportExport();
  return (
    <Panel
      title={TITLE}
      note={figures.isCurrent ? `${howMany(pages.total, "spray line")} sold in these dates` : undefined}
      onExport={pages.total > 0 ? (format) => exportReport({ name: TITLE, ...period }, format) : undefined}
    >
      <Answered figures={figures}>
        {({ rows }) => (
          <DataTable
            label={TITLE}
            columns={COLUMNS}
            rows={rows}
            rowKey={(_row, place) => place}
            empty={<EmptyState icon={SprayCan} title="No spray sold in these dates." />}
          />
        )}
      </Answered>
      <PaginationBar pages={pages} itemLabel="spray lines" />
    </Panel>
  );
}

const COLUMNS: readonly Column<PesticideSaleRow>[] = [
  { key: "date", title: "Date", width: "6.25rem", cell: ({ date }) => date },
  { key: "invoice", title: "Invoice", width: "6.75rem", cell: ({ invoice }) => invoice },
  { key: "buyer", title: "Buyer", cell: ({ buyer }) => <LongText>{orDash(buyer)}</LongText> },
  { key: "cnic", title: "CNIC", width: "8.75rem", cell: ({ cnic }) => orDash(cnic) },
  {
    key: "village",
    title: "Village",
    width: "6.5rem",
    cell: ({ village }) => <LongText>{orDash(village)}</LongText>,
  },
  { key: "product", title: "Product", cell: ({ product }) => <LongText>{product}</LongText> },
  { key: "registrationNo", title: "Reg no", width: "5.5rem", cell: ({ registrationNo }) => orDash(registrationNo) },
  { key: "batch", title: "Batch", width: "5rem", cell: ({ batch }) => orDash(batch) },
  { key: "expiry", title: "Expiry", width: "6.25rem", cell: ({ expiry }) => orDash(expiry) },
  { key: "quantity", title: "Qty", width: "4rem", right: true, cell: (row) => quantity(row.quantity) },
];
