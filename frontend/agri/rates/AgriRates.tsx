import { PriceHistory } from "./PriceHistory";
import { RateList } from "./RateList";
import { ScheduledRates } from "./ScheduledRates";
import { useMayEditRates } from "./useMayEditRates";
import "./rates.css";

/** What every pack costs, new rates for now or for later, and how they have changed. */
export function AgriRates() {
  const mayEdit = useMayEditRates();
  return (
    <div className="list-room rate-panels flex-1">
      <RateList mayEdit={mayEdit} />
      <ScheduledRates mayEdit={mayEdit} />
      <PriceHistory />
    </div>
  );
}
