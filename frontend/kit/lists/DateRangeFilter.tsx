/*
 * Renders preset segments and two day fields for a range whose state stays with the caller: the
 * days come in as props, and each change goes out through `setPreset`, `setFrom` or `setTo`.
 */
import { DateField } from "../fields/DateField";
import { Segments } from "../fields/Segments";
import type { DatePreset, DateRange } from "./dateRange";

const PRESETS: { value: DatePreset; text: string; shortcutAction?: string }[] = [
  { value: "today", text: "Today", shortcutAction: "cash.today" },
  { value: "week", text: "This Week" },
  { value: "month", text: "This Month" },
  { value: "all", text: "All Time" },
];

/** The controls of a `useDateRange`. */
export function DateRangeFilter({
  from,
  to,
  preset,
  chosen,
  setPreset,
  setFrom,
  setTo,
  hidePresets = false,
}: DateRange & { hidePresets?: boolean }) {
  // `chosen` is part of both keys, so a new preset remounts the day fields and drops what was half
  // typed. Typing leaves it unchanged, so the field being typed in stays mounted.
  return (
    <div className="flex flex-wrap items-center gap-2">
      {!hidePresets && (
        <Segments
          label="Days"
          choices={PRESETS}
          value={preset === "custom" ? undefined : preset}
          onChange={setPreset}
        />
      )}
      <span className="text-muted" aria-hidden>
        from
      </span>
      <DateField key={`from ${chosen}`} hideLabel label="from" value={from} onChange={setFrom} className="day-field" />
      <span className="text-muted" aria-hidden>
        to
      </span>
      <DateField key={`to ${chosen}`} hideLabel label="to" value={to} onChange={setTo} className="day-field" />
    </div>
  );
}
