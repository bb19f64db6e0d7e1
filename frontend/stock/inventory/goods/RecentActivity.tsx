/*
 * Lists the latest transfers and write-offs with item, signed quantity, note and time. It keeps
 * nothing itself: the parent holds the activities, and an empty list renders nothing.
 */
import { type CatalogueItem, itemTitle } from "../../../catalogue";
import { formatTime } from "../../../core/text/format";
import { Card, classes } from "../../../kit";

/** Something that was done with the stock on this screen. */
export interface StockActivity {
  /**
   * Picks the label and its colour, while the colour of the quantity follows its sign: 3 shows as
   * "+3", -3 as it is.
   */
  type: "transfer" | "damage";
  item: CatalogueItem;
  /** Below 0 for what is gone. */
  qty: number;
  note: string;
}

/**
 * The dialogs report without a time, so it is added by whoever receives the activity. It also
 * serves as the React key, so entries need different times.
 */
export type TimedActivity = StockActivity & { time: Date };

/**
 * Cut from the front of the list, so new activities must be put before older ones.
 */
const MOST_SHOWN = 10;

/** What was done since the screen was opened, the newest first. */
export function RecentActivity({ activities }: { activities: readonly TimedActivity[] }) {
  if (activities.length === 0) return null;
  return (
    <Card title="Recent Activity" flush>
      <ul className="max-h-32 overflow-y-auto">
        {activities.slice(0, MOST_SHOWN).map(({ type, item, qty, note, time }) => (
          <li key={time.getTime()} className="flex items-center gap-3 border-t border-line px-3.5 py-1.5">
            <span className={classes("w-16 font-semibold", type === "damage" && "text-bad")}>
              {type === "damage" ? "Damage" : "Transfer"}
            </span>
            <span title={itemTitle(item)} className="min-w-0 flex-1 truncate">
              {itemTitle(item)}
            </span>
            <span className={classes("font-semibold", qty > 0 ? "text-good" : "text-bad")}>
              {qty > 0 ? `+${qty}` : qty}
            </span>
            <span title={note} className="w-72 truncate text-muted">
              {note}
            </span>
            <time className="text-muted">{formatTime(time)}</time>
          </li>
        ))}
      </ul>
    </Card>
  );
}
