/*
 * Draws one figure as a plain card, or as a button in the same card classes when it can be
 * clicked. Both forms share the same content and line beneath.
 */
import type { ComponentProps } from "react";
import { classes, StatCard, StatCardContent, statCardCls } from "../../kit";

interface Props extends Pick<ComponentProps<typeof StatCardContent>, "Icon" | "tone" | "label" | "value"> {
  note?: string;
  /** How the figure has changed. */
  badge?: string;
  /** Leads to what the figure counts. */
  onClick?(): void;
}

/** One of today's figures. */
export function DashboardSummaryCard({ note, badge, onClick, ...figure }: Props) {
  // Without a note this stays empty, so a badge given alone is not shown.
  const sub = note && (
    <>
      {note} {badge && <span className="font-semibold text-ink">{badge}</span>}
    </>
  );
  // A figure that leads nowhere must not take the keyboard focus as a button does.
  if (!onClick) return <StatCard {...figure} sub={sub} />;
  return (
    <button
      type="button"
      aria-label={`View ${figure.label.toLowerCase()}`}
      onClick={onClick}
      className={classes(statCardCls(figure.tone), "flex items-start")}
    >
      <StatCardContent {...figure} sub={sub} />
    </button>
  );
}
