/*
 * Keeps the state behind bulk deletion: stored goods become rows, a filter narrows them, and a set
 * of ticked variant ids picks among what is left. Those three are the state; matching rows,
 * selection and choices are derived from them on render, so they follow when the store or the
 * filter changes. Deleting runs in a fixed order: backup, event, clearing the ticks, message.
 */
import { useMemo, useState } from "react";
import { bulkDelete } from "../../../shared/events/bulkDelete";
import { takeSafetyBackup } from "../../backup";
import { useAuth } from "../../core/auth";
import { readList } from "../../core/settings";
import { showToast } from "../../core/showToast";
import { performEvent } from "../../core/store/performEvent";
import { useStored } from "../../core/store/useStored";
import { howMany } from "../../core/text/format";
import { type BulkFilter, bulkDeleteRows, matchingRows, NO_FILTER, valuesOf } from "./bulkRows";

const readRows = () => bulkDeleteRows(readList("pos_products"), readList("pos_variants"));

/** The shop's goods, which of them are shown, and which are ticked to be deleted together. */
export function useBulkDelete() {
  const { user } = useAuth();
  const rows = useStored(readRows);
  const [filter, setFilter] = useState(NO_FILTER);
  // Holds ids instead of rows, so ticks outlast a fresh reading of the store. It may hold ids that
  // the filter hides: with three ticked and one hidden, two are selected, and widening the filter
  // brings the third back.
  const [ticked, setTicked] = useState<ReadonlySet<number>>(new Set());
  const matching = useMemo(() => matchingRows(rows, filter), [rows, filter]);
  const choices = useMemo(
    () => ({
      categories: valuesOf(rows, "category"),
      brands: valuesOf(rows, "brand"),
      imports: valuesOf(rows, "importBatch").reverse(),
    }),
    [rows],
  );
  // What a filter hides is neither counted nor deleted.
  const selected = matching.filter(({ variantId }) => ticked.has(variantId));
  // `valuesOf` sorts upwards and `imports` is reversed, so the first one is the newest, as ISO
  // texts of one form sort by time. With no imports this is undefined and no row counts as the
  // last import's.
  const [lastImport] = choices.imports;
  const ofLastImport = rows.filter(({ importBatch }) => importBatch && importBatch === lastImport);
  const tick = (chosen: readonly { variantId: number }[]) =>
    setTicked(new Set(chosen.map(({ variantId }) => variantId)));

  return {
    filter,
    narrow: (changes: Partial<BulkFilter>) => setFilter({ ...filter, ...changes }),
    clearFilter: () => setFilter(NO_FILTER),
    choices,
    matching,
    selected,
    isTicked: (variantId: number) => ticked.has(variantId),
    toggle(variantId: number) {
      const changed = new Set(ticked);
      // `Set.delete` tells whether the id was there, so one call both unticks and decides whether
      // to add. The work is done on a copy because React compares state by identity.
      if (!changed.delete(variantId)) changed.add(variantId);
      setTicked(changed);
    },
    areAllTicked: matching.length > 0 && selected.length === matching.length,
    // Replaces the whole set, so ticks on rows that the filter hides are dropped.
    tickAll: () => tick(matching),
    untickAll: () => tick([]),
    ofLastImport: ofLastImport.length,
    tickLastImport() {
      // The other conditions are reset as well; one left standing could hide some of these rows
      // and so keep them out of `selected`.
      setFilter({ ...NO_FILTER, importBatch: lastImport ?? "" });
      tick(ofLastImport);
    },
    /** `at` is when the question was asked: answered twice, nothing is deleted twice. Without a backup nothing is deleted. */
    async deleteSelected(at: string) {
      await takeSafetyBackup("before bulk delete", true);
      const variantIds = selected.map(({ variantId }) => variantId);
      // The message counts what the event reports back, not how many ids were sent.
      const count = await performEvent(bulkDelete, { at, variantIds, userName: user?.name ?? "Unknown" });
      tick([]);
      showToast.success(`${howMany(count, "product")} deleted.`);
    },
  };
}

export type BulkDelete = ReturnType<typeof useBulkDelete>;
