import { useState } from "react";
import { type CashEntryFields, recordCashEntry } from "../../../shared/events/cashEntry";
import { momentId } from "../../../shared/ids";
import type { CashEntry } from "../../../shared/records/cash";
import { useAuth } from "../../core/auth";
import { useShop } from "../../core/shopServer/useShop";
import { showToast } from "../../core/showToast";
import { useAction, useFeatureGuard } from "../../kit";

/** The open dialog: the entry that it changes, or the id that a new one gets. */
interface Opened {
  entry?: CashEntry;
  newId: string;
}

/** What the screen does with the cash book, on this PC or on the shop server, whoever keeps it. */
export function useCashBookWork() {
  const { isShared } = useAuth();
  const { perform, panel, closed } = useShop("office");
  const [opened, setOpened] = useState<Opened | null>(null);
  const [deleted, askToDelete] = useState<CashEntry | null>(null);
  const may = useFeatureGuard("Cash Book");
  const removal = useAction("Cash entry could not be deleted.", showToast.error);
  const close = () => setOpened(null);
  const saySaved = () => isShared && showToast.success("Shared office record saved.");

  return {
    panel,
    mayChange: closed === undefined,
    opened,
    open(entry?: CashEntry) {
      if (closed) showToast.error(closed);
      else setOpened({ entry, newId: momentId("ctxn-", Date.now()) });
    },
    close,
    async save(fields: CashEntryFields) {
      if (!opened || !may(opened.entry ? "edit" : "create")) return;
      const { entry: shown, newId } = opened;
      await perform(recordCashEntry, { id: shown?.id ?? newId, entry: fields, shown });
      saySaved();
      close();
    },
    deleted,
    askToDelete(entry: CashEntry | null) {
      if (entry && closed) showToast.error(closed);
      else askToDelete(entry);
    },
    async confirmDeletion() {
      if (!deleted || !may("delete")) return;
      await removal.run(async () => {
        await perform(recordCashEntry, { id: deleted.id, entry: null, shown: deleted });
        saySaved();
        askToDelete(null);
      });
    },
  };
}
