/*
 * Draws the three tab buttons with their counts; the parent holds the chosen tab and learns of a
 * press through onChange.
 */
import { Ban, type LucideIcon, ReceiptText, RotateCcw } from "lucide-react";
import { grouped } from "../../../shared/money/grouped";
import type { OrdersTab } from "./useOrdersHistory";

const TABS: readonly [OrdersTab, label: string, LucideIcon][] = [
  ["completed", "Completed Orders", ReceiptText],
  ["returns", "Returns", RotateCcw],
  ["cancelled", "Cancelled", Ban],
];

interface Props {
  tab: OrdersTab;
  /**
   * The Record type demands a count for each OrdersTab. TABS has no such check, so a new tab must
   * be added there by hand to appear.
   */
  counts: Readonly<Record<OrdersTab, number>>;
  onChange(tab: OrdersTab): void;
}

export function RecordTabs({ tab, counts, onChange }: Props) {
  return (
    <fieldset aria-label="Order records" className="flex gap-1">
      {TABS.map(([id, label, Icon]) => (
        <button
          key={id}
          type="button"
          aria-pressed={id === tab}
          data-state={id === tab ? "active" : "inactive"}
          className="tab"
          onClick={() => onChange(id)}
        >
          <Icon size={15} aria-hidden />
          {label}
          <span className="badge badge-neutral">{grouped(counts[id])}</span>
        </button>
      ))}
    </fieldset>
  );
}
