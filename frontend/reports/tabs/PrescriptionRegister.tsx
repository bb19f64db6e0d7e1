/*
 * Lists the prescription sales of a period page by page. The rows and the total come from a paged
 * answer, and PagedRegister is given them together with the columns and the file to export.
 */
import { Pill } from "lucide-react";
import type { PrescriptionRow } from "../../../shared/bridge/figureMethods";
import type { ReportPeriod } from "../../../shared/reports/reportFile";
import { howMany } from "../../core/text/format";
import { type Column, EmptyState, LongText } from "../../kit";
import { PagedRegister } from "../PagedRegister";
import { usePagedAnswer } from "../usePagedAnswer";

/**
 * Serves as the heading and as the name of the exported report, so the two stay the same.
 */
const TITLE = "Prescription Register";

/** The medicines that were sold on prescription in a period. */
export function PrescriptionRegister({ period }: { period: ReportPeriod }) {
  // The total in the note counts the whole period, not the page in view. The answer is spread
  // first, so the named props win over any of the same name.
  const answer = usePagedAnswer("prescriptions", period);
  return (
    <PagedRegister
      {...answer}
      title={TITLE}
      note={`${howMany(answer.pages.total, "prescription sale")} in this period`}
      file={{ name: TITLE, ...period }}
      columns={COLUMNS}
      empty={<EmptyState icon={Pill} title="No prescription medicines sold in this period." />}
      itemLabel="prescription sales"
    />
  );
}

/**
 * A sale without a prescription number shows a dash. The medicines may wrap, as one sale can hold
 * several.
 */
const COLUMNS: readonly Column<PrescriptionRow>[] = [
  { key: "date", title: "Date", width: "11.5rem", cell: ({ date }) => date },
  { key: "invoice", title: "Invoice", width: "8rem", cell: ({ invoice }) => invoice },
  { key: "patient", title: "Patient", cell: ({ patient }) => <LongText>{patient}</LongText> },
  { key: "doctor", title: "Doctor", cell: ({ doctor }) => <LongText>{`Dr. ${doctor}`}</LongText> },
  { key: "ref", title: "Rx no", width: "7rem", cell: ({ ref }) => ref || "—" },
  { key: "medicines", title: "Medicines", wrap: true, cell: ({ medicines }) => medicines },
];
