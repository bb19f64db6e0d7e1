/*
 * Lists the samples of a period in the same movement register as the company claims, but without
 * cost value or reason. The answer supplies the rows, and the note needs only their number.
 */
import { FlaskConical } from "lucide-react";
import type { ClaimRow } from "../../../shared/agri/registerRows";
import type { ReportPeriod } from "../../../shared/reports/reportFile";
import { howMany } from "../../core/text/format";
import { type Column, EmptyState, LongText } from "../../kit";
import { useAnswer } from "../../reports";
import { COMPANY, DATE, GOODS } from "./claimColumns";
import { MovementRegister } from "./MovementRegister";
import { orDash } from "./registerText";

/** Stock that an agriculture inspector has taken. */
export function InspectorSamples({ period }: { period: ReportPeriod }) {
  return (
    <MovementRegister
      figures={useAnswer("inspectorSamples", period)}
      file={{ name: "Inspector Samples", ...period }}
      note={({ length }) =>
        `${howMany(length, "sample")} taken in these dates · keep the sealed portion and the analyst's report`
      }
      columns={COLUMNS}
      empty={
        <EmptyState
          icon={FlaskConical}
          title="No inspector samples in these dates."
          note={'Record one in Inventory → Stock adjustment → Remove, reason "Inspector sample".'}
        />
      }
    />
  );
}

/**
 * The rows have the same type as claims. The free note of the removal is shown under "Slip no /
 * inspector", since that is where those are written down for a sample.
 */
const COLUMNS: readonly Column<ClaimRow>[] = [
  DATE,
  COMPANY,
  ...GOODS,
  { key: "note", title: "Slip no / inspector", cell: ({ note }) => <LongText>{orDash(note)}</LongText> },
];
