/*
 * Shows the figures of the count as cards that also filter the list, and a warning when stock has
 * moved since counting. One key ties each card together: it picks the number out of the progress,
 * marks the chosen card and is handed to choose when pressed. The component keeps no state; both
 * the figures and the chosen filter come from the parent.
 */
import { Boxes, CircleCheck, ClipboardCheck, Hourglass, TrendingDown, TrendingUp, TriangleAlert } from "lucide-react";
import { grouped } from "../../../../shared/money/grouped";
import { Button, FilterSummaryCard, StatCardContent, statCardCls } from "../../../kit";
import type { AuditProgress, RowFilter } from "./countProgress";

/**
 * Each filter must be a row filter and also the name of a figure in the progress. A new card needs
 * both, or there is no number to show on it.
 */
const CARDS = [
  { filter: "all", label: "Total", icon: Boxes, tone: "slate" },
  { filter: "counted", label: "Counted", icon: ClipboardCheck, tone: "sky" },
  { filter: "uncounted", label: "Remaining", icon: Hourglass, tone: "amber" },
  { filter: "match", label: "Matched", icon: CircleCheck, tone: "emerald" },
  { filter: "shortage", label: "Shortage", icon: TrendingDown, tone: "red" },
  { filter: "overage", label: "Overage", icon: TrendingUp, tone: "blue" },
] as const;
/**
 * The figures that would give away how the counts compare with the recorded stock. In a blind
 * audit these cards show a dash, while total, counted and remaining keep their numbers.
 */
const RESULTS: readonly RowFilter[] = ["match", "shortage", "overage"];

interface Props {
  progress: AuditProgress;
  chosen: RowFilter;
  /**
   * Takes only the filter, so a search already typed isn't mentioned in the change.
   */
  choose(changes: { filter: RowFilter }): void;
  isBlind: boolean;
}

/** How the count stands; a press lists only that. */
export function CountSummary({ progress, chosen, choose, isBlind }: Props) {
  // With 10 items, 4 counted and 1 short, the cards read 10, 4 and 6, and Shortage reads 1, or a
  // dash if the audit is blind. The warning below appears only from one changed item on, and in
  // blind audits too, as it says nothing of amounts.
  return (
    <>
      <div className="count-figures">
        {CARDS.map(({ filter, label, icon, tone }) => (
          <FilterSummaryCard
            key={filter}
            label={label}
            selected={filter === chosen}
            onClick={() => choose({ filter })}
            className={statCardCls(tone)}
          >
            <StatCardContent
              Icon={icon}
              tone={tone}
              label={label}
              value={isBlind && RESULTS.includes(filter) ? "—" : grouped(progress[filter])}
            />
          </FilterSummaryCard>
        ))}
      </div>
      {progress.changed > 0 && (
        <div role="status" className="card flex items-center gap-2 px-3 py-1.5 text-warn">
          <TriangleAlert size={16} className="flex-none" aria-hidden />
          <p className="flex-1">
            Stock changed after counting (sale, purchase or transfer): <b>{progress.changed} item(s)</b>. Check them
            again before completing.
          </p>
          <Button size="sm" onClick={() => choose({ filter: "changed" })}>
            Show them
          </Button>
        </div>
      )}
    </>
  );
}
