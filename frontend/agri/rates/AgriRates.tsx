import type { ReportPeriod } from "../../../shared/reports/reportFile";
import { PriceHistory } from "./PriceHistory";
import { RateList } from "./RateList";
import { ScheduledRates } from "./ScheduledRates";
import { useMayEditRates } from "./useMayEditRates";
import "./rates.css";

/** What every pack costs, new rates for now or for later, and how they have changed. */
export function AgriRates({ period }: { period: ReportPeriod }) {
  const mayEdit = useMayEditRates();
  return (
    <div className="list-room rate-panels flex-1">
      <RateList period={period} mayEdit={mayEdit} />
      <ScheduledRates mayEdit={mayEdit} />
      <PriceHistory period={period} />
    </div>
  );
}
