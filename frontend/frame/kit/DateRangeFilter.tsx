/*
 * Draws preset buttons and two date inputs for a range that the caller holds; every press or edit
 * goes out through the setters, and nothing is stored here.
 */
import type { DatePreset, DateRange } from "./dateRange";

/**
 * The order here is the order of the buttons. Each id is both what `setPreset` receives and what
 * is compared with `preset` to mark the pressed button; "today" also carries the "cash.today"
 * shortcut mark.
 */
const PRESETS: [DatePreset, string][] = [
  ["today", "Today"],
  ["week", "This Week"],
  ["month", "This Month"],
  ["all", "All Time"],
];

/** The controls of a `useDateRange`. */
export function DateRangeFilter({
  from,
  to,
  preset,
  setPreset,
  setFrom,
  setTo,
  hidePresets = false,
}: DateRange & { hidePresets?: boolean }) {
  // A date input reports "YYYY-MM-DD", or an empty string once cleared, so the setters must accept
  // both.
  return (
    <div className="flex flex-wrap items-center gap-2">
      {!hidePresets && (
        <div className="segments">
          {PRESETS.map(([id, text]) => (
            <button
              key={id}
              type="button"
              aria-pressed={preset === id}
              data-shortcut-action={id === "today" ? "cash.today" : undefined}
              onClick={() => setPreset(id)}
              className="segment"
            >
              {text}
            </button>
          ))}
        </div>
      )}
      <label className="flex items-center gap-2 text-muted">
        from
        <input
          type="date"
          value={from}
          onChange={(event) => setFrom(event.target.value)}
          className="control day-field"
        />
      </label>
      <label className="flex items-center gap-2 text-muted">
        to
        <input type="date" value={to} onChange={(event) => setTo(event.target.value)} className="control day-field" />
      </label>
    </div>
  );
}
