import { useEffect, useMemo, useState } from "react";
import { completeAudit, createAudit, deleteAudit, type NewAudit, saveCounts } from "../../../shared/events/stockAudit";
import {
  type Counts,
  countedAudits,
  isClosed,
  rememberCounts,
  removeTakenCounts,
  storedCounts,
  takenCounts,
} from "../../../shared/events/stockAuditCounts";
import { pieceStarts } from "../../../shared/pieceStarts";
import type { AuditEntry, StockAuditSession } from "../../../shared/records/stock";
import { useAuth } from "../../core/auth";
import { readList } from "../../core/settings";
import { useShop } from "../../core/shopServer/useShop";
import { showToast } from "../../core/showToast";
import { performEvent } from "../../core/store/performEvent";
import { useStoredList } from "../../core/store/storedState";
import { useAction, useFeatureGuard } from "../../kit";
import { PAGE } from "./auditTexts";
import { completeHere } from "./completion/completeHere";

/** So many counts are saved while a cashier waits. */
const PIECE = 1_000;

async function writeInPieces(
  counts: Counts,
  write: (entries: readonly AuditEntry[]) => Promise<unknown>,
): Promise<void> {
  const entries = Object.values(counts);
  for (const start of pieceStarts(entries.length, PIECE)) await write(entries.slice(start, start + PIECE));
}

/** Removes the rows of counts that became part of an audit, between what else is stored. */
async function removeTaken(): Promise<void> {
  while (await performEvent(removeTakenCounts, undefined));
}

/** The audits as they stand, with the counts that are saved beside them. */
function useAudits(): readonly StockAuditSession[] {
  const stored = useStoredList("pos_stock_audits");
  const counts = useStoredList("pos_unsaved_counts");
  const hasTaken = useMemo(() => takenCounts(stored, counts).length > 0, [stored, counts]);
  useEffect(() => {
    // What is left is removed the next time.
    if (hasTaken) removeTaken().catch((error) => console.error("Old counts could not be removed.", error));
  }, [hasTaken]);
  const counted = [...useMemo(() => countedAudits(counts), [counts])].join();
  return useMemo(() => {
    const isCounted = new Set(counted.split(","));
    return stored.map((audit) =>
      audit.status === "draft" && isCounted.has(audit.id) ? { ...audit, status: "in_progress" } : audit,
    );
  }, [stored, counted]);
}

/** The shop's stock audits, the one that is open, and what can be done with them. */
export function useStockAudits() {
  const { user, isShared } = useAuth();
  const may = useFeatureGuard(PAGE);
  const audits = useAudits();
  const [openedId, setOpenedId] = useState<string | null>(null);
  const leave = () => setOpenedId(null);
  const shop = useShop("stock");
  const { perform, panel } = shop;
  const saving = useAction("The audit could not be saved.", showToast.error);
  const completion = useAction("The audit could not be completed.", showToast.error);
  const blocked = shop.blocked || completion.busy;
  const userName = user?.name || "Unknown";

  const complete = async (auditId: string, counts: Counts) => {
    // Mostly all of them are stored already.
    await writeInPieces(counts, (entries) => perform(rememberCounts, { auditId, entries }));
    const request = { auditId, user: userName };
    const close = () => setOpenedId((now) => (now === auditId ? null : now));
    await (isShared ? perform(completeAudit, request, close) : completeHere(request));
  };

  return {
    audits,
    opened: audits.find(({ id }) => id === openedId),
    /** What stands above the screen while the shop server's stock can't be changed. */
    panel,
    /** Nothing can be counted now. */
    blocked,
    may,
    leave,
    open(audit: StockAuditSession): void {
      if (!isClosed(audit) && Object.keys(storedCounts(readList("pos_unsaved_counts"), audit.id).unsaved).length > 0) {
        showToast.info("Counts that were not saved when the shop closed are back.");
      }
      setOpenedId(audit.id);
    },
    async create(chosen: NewAudit): Promise<void> {
      const ref = await perform(createAudit, { ...chosen, user: userName });
      setOpenedId(chosen.id);
      showToast.success(`Audit ${ref} created`);
    },
    /** Answers whether the counts are saved. */
    async save({ id }: StockAuditSession, counts: Counts): Promise<boolean> {
      const save = () => writeInPieces(counts, (entries) => perform(saveCounts, { auditId: id, entries }));
      const isSaved = may("edit") && (await saving.run(save));
      if (isSaved) showToast.success("Progress saved");
      return isSaved;
    },
    async remove({ id }: StockAuditSession): Promise<void> {
      await perform(deleteAudit, id);
      showToast.success("Audit deleted");
    },
    /** Makes the counts the stock of the shop. */
    async complete({ id, ref }: StockAuditSession, counts: Counts): Promise<void> {
      if (!may("edit") || blocked || !(await completion.run(() => complete(id, counts)))) return;
      leave();
      showToast.success(`Audit ${ref} completed — stock updated`);
    },
  };
}

export type StockAudits = ReturnType<typeof useStockAudits>;
