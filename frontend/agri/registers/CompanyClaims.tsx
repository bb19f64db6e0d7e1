/*
 * Lists the removals that the companyClaims answer gives for a period, with their reason and cost
 * value. The answer goes to the shared movement register, which calls back for the note once the
 * rows are there and offers the file only if there are any. The period goes into both the question
 * and the file, so the two cover the same dates.
 */
import { PackageX } from "lucide-react";
import type { ClaimRow } from "../../../shared/agri/registerRows";
import type { ReportPeriod } from "../../../shared/reports/reportFile";
import { howMany } from "../../core/text/format";
import { formatMoney } from "../../core/text/rupees";
import { type Column, EmptyState, LongText } from "../../kit";
import { useAnswer } from "../../reports";
import { COMPANY, DATE, GOODS } from "./claimColumns";
import { MovementRegister } from "./MovementRegister";
import { orDash } from "./registerText";

/** Stock that was taken out as leaked, damaged or expired, for which its company may pay. */
export function CompanyClaims({ period }: { period: ReportPeriod }) {
  return (
    <MovementRegister
      figures={useAnswer("companyClaims", period)}
      file={{ name: "Company Claims", ...period }}
      note={claimText}
      columns={COLUMNS}
      empty={
        <EmptyState
          icon={PackageX}
          title="No leaked, damaged or expired stock removed in these dates."
          note={
            'Remove it in Inventory → Stock adjustment (reason "Leaked / damaged pack" or "Expired / returned to company") or with Write off expired in the Expiry view.'
          }
        />
      }
    />
  );
}

function claimText(rows: readonly ClaimRow[]): string {
  // Without rows the sum is 0, so the note can also be made for an empty register.
  const total = rows.reduce((sum, { value }) => sum + value, 0);
  return `${howMany(rows.length, "removal")} · cost value ${formatMoney(total)} · leaked, damaged or expired stock to claim from the company`;
}

/**
 * Company comes before date here, as a claim is made to a company; the goods columns are shared
 * with the inspector samples.
 */
const COLUMNS: readonly Column<ClaimRow>[] = [
  COMPANY,
  DATE,
  ...GOODS,
  { key: "value", title: "Cost value", width: "7rem", right: true, cell: ({ value }) => formatMoney(value) },
  { key: "reason", title: "Reason", width: "10rem", gives: true, cell: ({ reason }) => <LongText>{reason}</LongText> },
  { key: "note", title: "Note", cell: ({ note }) => <LongText>{orDash(note)}</LongText> },
];
