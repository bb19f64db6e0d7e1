import { useMemo, useRef, useState } from "react";
import { type Counts, isClosed } from "../../../../shared/events/stockAuditCounts";
import {
  type CountField,
  hasSameCounts,
  keepCounts,
  newEntry,
  withCount,
  withMore,
} from "../../../../shared/events/stockAuditEntries";
import type { AuditEntry, StockAuditSession } from "../../../../shared/records/stock";
import { type CatalogueItem, useProducts } from "../../../catalogue";
import { getScaleBarcode, useGodownSettings } from "../../../core/settings";
import { foundOrWithin, recordSearcher } from "../../../core/text/recordSearcher";
import { useDirtyGuard, usePagination, useWhileShown } from "../../../kit";
import { scannedItem } from "../../scans/scannedItem";
import { auditProgress, type CountedRow, countedRows, filteredRows, isSoldUnit, type RowFilter } from "./countProgress";
import { unfoundRows } from "./unfoundRows";
import { useStoredCounts } from "./useStoredCounts";

const PAGE_SIZE = 50;

interface Choice {
  search: string;
  filter: RowFilter;
  /** The item whose count is being typed. */
  inHand?: number;
  /** What stands first in the list, as it was when somebody asked for it: the rows must not move while they are counted. */
  first?: ReadonlySet<number>;
}

const EVERYTHING: Choice = { search: "", filter: "all" };

const searchedValues = (item: CatalogueItem) => [
  item.name,
  item.sku,
  item.gtin,
  item.serial,
  item.category,
  item.brand,
  item.color.name,
  item.size,
  item.variantLabel,
  item.price,
];

/** While the godown is off, everything lies in the shop. */
const inShopAlone = (item: CatalogueItem) => (item.godownStock === 0 ? item : { ...item, godownStock: 0 });

/** Deleted goods aren't counted. An old audit still tells what it has found of them. */
const hasFound = (entries: Counts, { id }: CatalogueItem) => entries[id]?.physicalCount != null;

/** The counts of an audit while somebody counts, and which of them are listed. */
export function useAuditCounting(
  stored: StockAuditSession,
  onSave: (audit: StockAuditSession, counts: Counts) => Promise<boolean>,
) {
  const { scope } = stored;
  const isOpen = !isClosed(stored);
  const { saved, counts, setCounts, keepSaved } = useStoredCounts(stored, isOpen);
  const audit = useMemo(() => ({ ...stored, entries: { ...stored.entries, ...saved } }), [stored, saved]);
  /** The goods that an old audit has found. */
  const found = isOpen ? undefined : stored.entries;
  const catalogue = useWhileShown(useProducts().products);
  const { enabled: hasGodown } = useGodownSettings();
  const products = useMemo(() => (hasGodown ? catalogue : catalogue.map(inShopAlone)), [catalogue, hasGodown]);
  const items = useMemo(
    () => products.filter((item) => !item.deletedAt || (found && hasFound(found, item))),
    [products, found],
  );
  const rows = useMemo(() => countedRows(items, audit, counts), [items, audit, counts]);
  const progress = useMemo(() => auditProgress(rows), [rows]);
  const unfound = useMemo(() => (isOpen ? unfoundRows(scope, rows) : []), [isOpen, scope, rows]);

  const [choice, setChoice] = useState(EVERYTHING);
  const { search, filter, inHand, first } = choice;
  const searcher = useMemo(() => recordSearcher(items, searchedValues), [items]);
  const searched = useMemo(() => {
    if (!search.trim()) return null;
    const scanned = scannedItem(items, search, getScaleBarcode());
    const isInNoText = scanned?.isDateOpen || scanned?.isScaleLabel || scanned?.units;
    return new Set(isInNoText ? scanned.batches : foundOrWithin(searcher.find, search));
  }, [items, searcher, search]);
  const listed = useMemo(() => {
    const chosen = filteredRows(
      rows.filter((row) => (searched ? searched.has(row.item) : !isSoldUnit(row))),
      filter,
      inHand,
    );
    return first ? chosen.toSorted((a, b) => Number(first.has(b.item.id)) - Number(first.has(a.item.id))) : chosen;
  }, [rows, searched, filter, inHand, first]);
  const pages = usePagination(listed, PAGE_SIZE, [search, filter, first]);

  /** Counts that are no number, by their box: only the boxes in view are drawn. */
  const unread = useRef(new Map<string, { item: CatalogueItem; text: string }>());
  /** The count in hand as it was when somebody went into it. */
  const entryInHand = useRef<AuditEntry>(undefined);
  const edits = useMemo(() => {
    const edit = (item: CatalogueItem, next: (entry: AuditEntry) => AuditEntry) =>
      setCounts((known) => {
        const entry = known[item.id] ?? audit.entries[item.id] ?? newEntry(item);
        return { ...known, [item.id]: next(entry) };
      });
    const boxOf = (item: CatalogueItem, field: CountField) => `${item.id} ${field}`;
    return {
      unreadOf: (item: CatalogueItem, field: CountField) => unread.current.get(boxOf(item, field))?.text,
      keepUnread(item: CatalogueItem, field: CountField, text: string | undefined) {
        if (text === undefined) unread.current.delete(boxOf(item, field));
        else unread.current.set(boxOf(item, field), { item, text });
      },
      setCount: (item: CatalogueItem, field: CountField, count: number | null) =>
        edit(item, (entry) => withCount(scope, entry, item, field, count)),
      addToCount(item: CatalogueItem, field: CountField, quantity: number) {
        unread.current.delete(boxOf(item, field));
        edit(item, (entry) => withMore(scope, entry, item, field, quantity));
      },
      /** The count holds, though the stock has moved since. */
      keepCount: (item: CatalogueItem) => edit(item, (entry) => keepCounts(scope, entry, item)),
      takeInHand({ item, entry }: CountedRow) {
        entryInHand.current = entry;
        setChoice((known) => ({ ...known, inHand: item.id }));
      },
      /** A code was scanned into the count in hand and taken out again: nobody has counted it anew. */
      forgetScannedInto() {
        const before = entryInHand.current;
        if (!before) return;
        setCounts((known) => {
          const entry = known[before.productId];
          const isUntouched = entry && entry !== before && hasSameCounts(scope, entry, before);
          return isUntouched ? { ...known, [before.productId]: before } : known;
        });
      },
    };
  }, [scope, audit.entries, setCounts]);

  const isUnsaved = isOpen && Object.keys(counts).length > 0;
  const save = async () => {
    if (!(await onSave(stored, counts))) return false;
    keepSaved(counts);
    return true;
  };
  useDirtyGuard(isUnsaved, save);

  return {
    isOpen,
    /** With deleted ones, whose packs can still be scanned. */
    products,
    counts,
    rows,
    progress,
    unfound,
    showUnfound: () =>
      setChoice({ search: "", filter: "uncounted", first: new Set(unfound.map(({ item }) => item.id)) }),
    search,
    filter,
    first,
    choose: (changes: Partial<Choice>) => setChoice({ search, filter, ...changes }),
    clearFilters: () => setChoice(EVERYTHING),
    isFiltered: search !== "" || filter !== "all",
    listed,
    ...pages,
    edits,
    firstUnread: () => unread.current.values().next().value,
    isUnsaved,
    save,
  };
}

export type AuditCounting = ReturnType<typeof useAuditCounting>;
