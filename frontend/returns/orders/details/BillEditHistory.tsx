/*
 * Shows a bill's edits as a folded section that opens at a click. The heading needs only the
 * number of edits; the changes themselves are worked out by `billHistory` once the section is
 * open. Each edit becomes a list and each of its changes a row, whose mark and colour depend on
 * the kind of change.
 */
import { ArrowUpDown, ChevronDown, History, type LucideIcon, Minus, Percent, Plus, Tag } from "lucide-react";
import { useMemo, useState } from "react";
import type { SaleOrder } from "../../../../shared/records/sale";
import { Badge, classes } from "../../../kit";
import { type BillEditChange, billHistory } from "./billEditChanges";

/** What the edits of a bill changed, the newest first. */
export function BillEditHistory({ order }: { order: Pick<SaleOrder, "items" | "discount" | "billEdits"> }) {
  const [isOpen, setOpen] = useState(false);
  // Comparing the edits is put off until somebody opens the section, and is repeated only when the
  // order changes or the section is opened again.
  const edits = useMemo(() => (isOpen ? billHistory(order) : []), [isOpen, order]);
  const count = order.billEdits?.length ?? 0;
  // Has to stay below the hooks, which React needs to run in the same order at every render. A
  // bill without edits shows no section at all.
  if (count === 0) return null;
  return (
    <section aria-label="Edit history" className="rounded-lg border">
      <button
        type="button"
        aria-expanded={isOpen}
        className="flex w-full items-center gap-2 px-3 py-2 font-strong"
        onClick={() => setOpen(!isOpen)}
      >
        <History size={15} className="text-muted" aria-hidden />
        Edit history
        <Badge>{count}</Badge>
        <ChevronDown
          size={16}
          className={classes("ml-auto transition-transform", isOpen && "rotate-180")}
          aria-hidden
        />
      </button>
      {isOpen && (
        <div className="max-h-56 overflow-y-auto border-t border-line px-3">
          {edits.map(({ id, changes }) => (
            <ul key={id} className="grid gap-1.5 border-line py-2 not-first:border-t">
              {changes.map((change, place) => (
                // biome-ignore lint/suspicious/noArrayIndexKey: two units of one item may read alike, and an edit never changes
                <ChangeRow key={place} change={change} />
              ))}
            </ul>
          ))}
        </div>
      )}
    </section>
  );
}

/**
 * Keyed by every kind of change, so a new kind doesn't compile until it has an icon and a tone.
 * The tone becomes part of a class name in `ChangeRow`.
 */
const MARKS: Record<BillEditChange["kind"], [LucideIcon, tone: string]> = {
  added: [Plus, "emerald"],
  removed: [Minus, "red"],
  quantity: [ArrowUpDown, "blue"],
  trade: [Tag, "violet"],
  discount: [Percent, "amber"],
  note: [History, "slate"],
};

/**
 * A quantity reads as old → new, with the new number coloured by its direction; the other kinds
 * show their detail, if there is one.
 */
function ChangeRow({ change }: { change: BillEditChange }) {
  const { kind, label, item, detail, previous, current, increased } = change;
  const [Mark, tone] = MARKS[kind];
  return (
    <li className="flex flex-wrap items-center gap-x-2 gap-y-1">
      <span className={`badge tone tone-${tone} tone-pastel`}>
        <Mark size={12} aria-hidden />
        {label}
      </span>
      {item && <span className="font-medium wrap-anywhere">{item}</span>}
      {kind === "quantity" ? (
        <span>
          {`${previous} → `}
          <strong className={increased ? "text-good" : "text-bad"}>{current}</strong>
        </span>
      ) : (
        detail && <span className="text-muted">{detail}</span>
      )}
    </li>
  );
}
