/*
 * Holds the state of the entry dialog and of the delete question, and carries out what they
 * decide. Adding, changing and deleting all go through the same event: an entry with a new id
 * adds, one with a known id changes, and a null entry deletes. Each is checked against the user's
 * rights first.
 */
import { type CashEntryFields, recordCashEntry } from "../../../shared/events/cashEntry";
import { momentId } from "../../../shared/ids";
import type { CashEntry } from "../../../shared/records/cash";
import { useAuth } from "../../core/auth";
import { sayOtherDay } from "../../core/sayOtherDay";
import { useShop } from "../../core/shopServer/useShop";
import { showToast } from "../../core/showToast";
import { useAction, useFeatureGuard, useOpened } from "../../kit";

/** The open dialog: the entry that it changes, or the id that a new one gets. */
interface Opened {
  entry?: CashEntry;
  /**
   * Made when the dialog opens, not when it is saved, so trying again after a failure uses the
   * same id.
   */
  newId: string;
}

/** What the screen does with the cash book, on this PC or on the shop server, whoever keeps it. */
export function useCashBookWork() {
  const { isShared } = useAuth();
  // `closed` is the sentence that tells why nothing can be changed here, and undefined when
  // changes are possible.
  const { perform, panel, blocked, closed } = useShop("office");
  const [opened, setOpened, close] = useOpened<Opened>();
  const [deleted, askToDelete, closeQuestion] = useOpened<CashEntry>();
  const may = useFeatureGuard("Cash Book");
  const removal = useAction("Cash entry could not be deleted.", showToast.error);
  const saySaved = () => isShared && showToast.success("Shared office record saved.");

  return {
    panel,
    mayChange: closed === undefined,
    isBlocked: closed === undefined && blocked,
    opened,
    open(entry?: CashEntry) {
      if (closed) showToast.error(closed);
      else setOpened({ entry, newId: momentId("ctxn-", Date.now()) });
    },
    close,
    async save(fields: CashEntryFields) {
      if (!opened || !may(opened.entry ? "edit" : "create")) return;
      const { entry: shown, newId } = opened;
      // The answer may name another day than the typed one, which is then told to the user.
      // Failures aren't caught here but reach the dialog's own action, and the dialog stays open.
      const date = await perform(recordCashEntry, { id: shown?.id ?? newId, entry: fields, shown }, close);
      saySaved();
      sayOtherDay(fields.description || fields.head, date ?? fields.date);
      close();
    },
    deleted,
    // Null takes the question back and must work even when the book is closed to changes.
    askToDelete(entry: CashEntry | null) {
      if (entry && closed) showToast.error(closed);
      else askToDelete(entry);
    },
    async confirmDeletion() {
      if (!deleted || !may("delete")) return;
      await removal.run(async () => {
        await perform(recordCashEntry, { id: deleted.id, entry: null, shown: deleted }, closeQuestion);
        saySaved();
        closeQuestion();
      });
    },
  };
}
