import { useState } from "react";
import type { StockAuditSession } from "../../../shared/records/stock";
import { useProducts } from "../../catalogue";
import { useAuth } from "../../core/auth";
import { getGodownSettings } from "../../core/settings";
import { showToast } from "../../core/showToast";
import { useStoredList } from "../../core/store/storedState";
import { useAction, useFeatureGuard } from "../../kit";
import { useShopStock } from "../rules/useShopStock";
import { PAGE } from "./auditTexts";
import { createAudit, deleteAudit, isClosed, type NewAudit, saveProgress } from "./rules/auditRecords";
import { completeAudit, completionCommand } from "./rules/completeAudit";
import { type Counts, unsavedCounts } from "./rules/unsavedCounts";

/** The shop's stock audits, the one that is open, and what can be done with them. */
export function useStockAudits() {
  const { products } = useProducts();
  const { user } = useAuth();
  const may = useFeatureGuard(PAGE);
  const [audits] = useStoredList("pos_stock_audits");
  const [openedId, setOpenedId] = useState<string | null>(null);
  const leave = () => setOpenedId(null);
  const isShared = user?.multiCounter === true;
  const { submit, panel, blocked } = useShopStock(isShared, leave);
  const saving = useAction("The audit could not be saved.", showToast.error);
  const completion = useAction("The audit could not be completed.", showToast.error);
  const userName = user?.name || "Unknown";

  const complete = async (auditId: string, counts: Counts) => {
    const { enabled } = getGodownSettings();
    const counted = { auditId, counts, catalogue: products, hasGodown: enabled };
    if (isShared) await submit(await completionCommand(counted), auditId);
    else await completeAudit(counted, userName);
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
      const audit = await createAudit(chosen, products, userName);
      setOpenedId(audit.id);
      showToast.success(`Audit ${audit.ref} created`);
    },
    /** Answers whether the counts are saved. */
    async save({ id }: StockAuditSession, counts: Counts): Promise<boolean> {
      const isSaved = may("edit") && (await saving.run(() => saveProgress(id, counts, products)));
      if (isSaved) showToast.success("Progress saved");
      return isSaved;
    },
    async remove({ id }: StockAuditSession): Promise<void> {
      await deleteAudit(id);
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
