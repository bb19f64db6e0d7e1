import { DailyEmailSettings } from "./DailyEmailSettings";
import { WhatsAppReportSettings } from "./WhatsAppReportSettings";

/** Who gets the day's report when the day is closed. */
export function DayCloseReports() {
  return (
    <div className="grid gap-2.5">
      <DailyEmailSettings />
      <WhatsAppReportSettings />
    </div>
  );
}
