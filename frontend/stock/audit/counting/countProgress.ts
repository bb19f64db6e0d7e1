import { type Counts, isClosed } from "../../../../shared/events/stockAuditCounts";
import {
  changedPlaces,
  getDiff,
  isPartlyCounted,
  keepCounts,
  newEntry,
} from "../../../../shared/events/stockAuditEntries";
import type { AuditEntry, StockAuditSession } from "../../../../shared/records/stock";
import type { CatalogueItem } from "../../../catalogue";

/** An item with its count. */
export interface CountedRow {
  item: CatalogueItem;
  /** What is stored of the count. */
  entry: AuditEntry;
  /** The count beside what is recorded now, which is more or less than at its time when the stock has moved since. */
  shown: AuditEntry;
  /** Counted less recorded; null while it isn't counted. */
  difference: number | null;
  /** Counted in one of two places. */
  isPartly: boolean;
  /** Its stock moved after it was counted: whether the count still holds has to be looked at. */
  isChanged: boolean;
}

/** A scan changes one of 20,000 rows: the others stay the same ones, and need not be drawn anew. */
const known = new WeakMap<AuditEntry, CountedRow>();

/** The whole catalogue with what is counted of it. `counts` are those that aren't saved yet. */
export function countedRows(
  items: readonly CatalogueItem[],
  audit: StockAuditSession,
  counts: Counts,
): readonly CountedRow[] {
  const isOpen = !isClosed(audit);
  return items.map((item) => {
    const entry = counts[item.id] ?? audit.entries[item.id] ?? newEntry(item);
    const before = known.get(entry);
    if (before?.item === item) return before;
    const isChanged = isOpen && changedPlaces(audit.scope, entry, item).length > 0;
    const shown = isChanged ? keepCounts(audit.scope, entry, item) : entry;
    const isPartly = isPartlyCounted(audit.scope, entry);
    const row = { item, entry, shown, difference: getDiff(shown), isPartly, isChanged };
    known.set(entry, row);
    return row;
  });
}

export type RowFilter = "all" | "counted" | "uncounted" | "match" | "shortage" | "overage" | "changed";

/** Phones that were sold have their rows still: nobody looks for those, but one that is found counts. */
export const isSoldUnit = ({ item, difference, isPartly }: CountedRow): boolean =>
  Boolean(item.serial) && item.stock <= 0 && difference === null && !isPartly;

const FILTERS: Record<RowFilter, (row: CountedRow) => boolean> = {
  all: () => true,
  counted: ({ difference }) => difference !== null,
  uncounted: (row) => row.difference === null && !isSoldUnit(row),
  match: ({ difference, isChanged }) => difference === 0 && !isChanged,
  shortage: ({ difference }) => difference !== null && difference < 0,
  overage: ({ difference }) => difference !== null && difference > 0,
  changed: ({ isChanged }) => isChanged,
};

/** The item that is `inHand` stays listed: its first digit would take it out of the uncounted ones. */
export const filteredRows = (rows: readonly CountedRow[], filter: RowFilter, inHand?: number): readonly CountedRow[] =>
  filter === "all" ? rows : rows.filter((row) => FILTERS[filter](row) || row.item.id === inHand);

export type AuditProgress = Record<RowFilter | "partly", number> & { percent: number };

/** How many rows each filter has, and how far the count has come. */
export function auditProgress(rows: readonly CountedRow[]): AuditProgress {
  const count = (fits: (row: CountedRow) => boolean) => rows.reduce((sum, row) => sum + Number(fits(row)), 0);
  const counted = count(FILTERS.counted);
  const uncounted = count(FILTERS.uncounted);
  const all = counted + uncounted;
  return {
    all,
    counted,
    uncounted,
    match: count(FILTERS.match),
    shortage: count(FILTERS.shortage),
    overage: count(FILTERS.overage),
    changed: count(FILTERS.changed),
    partly: count(({ isPartly }) => isPartly),
    percent: all === 0 ? 0 : Math.round((counted / all) * 100),
  };
}
