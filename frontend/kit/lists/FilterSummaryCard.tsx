import { Check } from "lucide-react";
import type { ReactNode } from "react";
import { classes } from "../classes";

interface Props {
  label: string;
  selected: boolean;
  onClick(): void;
  /** Usually `statCardCls` of the card's tone. */
  className?: string;
  /** Usually a `StatCardContent`. */
  children: ReactNode;
}

/** A summary figure that shows only its own records when it is pressed. */
export function FilterSummaryCard({ label, selected, onClick, className, children }: Props) {
  return (
    <button
      type="button"
      aria-label={`Filter: ${label}`}
      aria-pressed={selected}
      onClick={onClick}
      className={classes("stat-filter", className)}
    >
      {children}
      {/* The room stays, so that the cards keep their height. */}
      <span className="flex h-6 items-end">
        {selected && (
          <span className="selected-mark">
            <Check size={11} strokeWidth={3} aria-hidden />
            Selected
          </span>
        )}
      </span>
    </button>
  );
}
