/*
 * Lists the spray lines sold in a period, one page at a time. The paged answer is handed on whole
 * to the register, which shows it with the columns below. The same period goes into the question
 * and the file.
 */
import { SprayCan } from "lucide-react";
import type { PesticideSaleRow } from "../../../shared/agri/registerRows";
import { grouped } from "../../../shared/money/grouped";
import type { ReportPeriod } from "../../../shared/reports/reportFile";
import { formatDate, howMany } from "../../core/text/format";
import { type Column, EmptyState, LongText } from "../../kit";
import { PagedRegister, usePagedAnswer } from "../../reports";
import { expiryDay, orDash } from "./registerText";

/**
 * Used for both the heading and the file, so the two can't drift apart.
 */
const TITLE = "Pesticide Sales Register";

/** Who has bought which pesticide. */
export function PesticideRegister({ period }: { period: ReportPeriod }) {
  // The note above the table takes its number from the total of the pages, so it speaks of the
  // whole period and not of the page in view.
  const answer = usePagedAnswer("pesticideRegister", period);
  return (
    <PagedRegister
      {...answer}
      title={TITLE}
      note={`${howMany(answer.pages.total, "spray line")} sold in these dates`}
      file={{ name: TITLE, ...period }}
      columns={COLUMNS}
      empty={<EmptyState icon={SprayCan} title="No spray sold in these dates." />}
      itemLabel="spray lines"
    />
  );
}

/**
 * Buyer, CNIC, village, registration number and batch may be missing from a sale, and go through
 * orDash. Invoice and product are shown as they come.
 */
const COLUMNS: readonly Column<PesticideSaleRow>[] = [
  { key: "date", title: "Date", width: "6.5rem", cell: ({ date }) => formatDate(date) },
  { key: "invoice", title: "Invoice", width: "6.75rem", cell: ({ invoice }) => invoice },
  { key: "buyer", title: "Buyer", cell: ({ buyer }) => <LongText>{orDash(buyer)}</LongText> },
  { key: "cnic", title: "CNIC", width: "8.75rem", cell: ({ cnic }) => orDash(cnic) },
  {
    key: "village",
    title: "Village",
    width: "6.5rem",
    // A long village name is left to LongText, as the column has a fixed width.
    cell: ({ village }) => <LongText>{orDash(village)}</LongText>,
  },
  { key: "product", title: "Product", cell: ({ product }) => <LongText>{product}</LongText> },
  { key: "registrationNo", title: "Reg no", width: "5.5rem", cell: ({ registrationNo }) => orDash(registrationNo) },
  { key: "batch", title: "Batch", width: "5rem", cell: ({ batch }) => orDash(batch) },
  { key: "expiry", title: "Expiry", width: "6.5rem", cell: ({ expiry }) => expiryDay(expiry) },
  { key: "quantity", title: "Qty", width: "4rem", right: true, cell: (row) => grouped(row.quantity) },
];
