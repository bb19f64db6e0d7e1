import { useState } from "react";
import {
  completeAudit,
  createAudit,
  deleteAudit,
  isClosed,
  type NewAudit,
  saveCounts,
} from "../../../shared/events/stockAudit";
import type { Counts } from "../../../shared/events/stockAuditCounts";
import type { StockAuditSession } from "../../../shared/records/stock";
import { useAuth } from "../../core/auth";
import { useShop } from "../../core/shopServer/useShop";
import { showToast } from "../../core/showToast";
import { useStoredList } from "../../core/store/storedState";
import { useAction, useFeatureGuard } from "../../kit";
import { PAGE } from "./auditTexts";
import { unsavedCounts } from "./counting/unsavedCounts";

/** The shop's stock audits, the one that is open, and what can be done with them. */
export function useStockAudits() {
  const { user } = useAuth();
  const may = useFeatureGuard(PAGE);
  const [audits] = useStoredList("pos_stock_audits");
  const [openedId, setOpenedId] = useState<string | null>(null);
  const leave = () => setOpenedId(null);
  const { perform, panel, blocked } = useShop("stock", { recovered: leave });
  const saving = useAction("The audit could not be saved.", showToast.error);
  const completion = useAction("The audit could not be completed.", showToast.error);
  const userName = user?.name || "Unknown";

  const complete = async (auditId: string, counts: Counts) => {
    await perform(saveCounts, { auditId, counts });
    await perform(completeAudit, { auditId, user: userName });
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
      if (!isClosed(audit) && Object.keys(unsavedCounts(audit.id)).length > 0) {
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
      const isSaved = may("edit") && (await saving.run(() => perform(saveCounts, { auditId: id, counts })));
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
