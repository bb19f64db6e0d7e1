/*
 * Holds the state of a transfer from another shop's backup and carries out its steps in order:
 * open a file, plan what would come, then add it. Opening and transferring are separate actions
 * with their own busy flag and error, which are joined for the caller. A preview belongs to one
 * backup and one set of options, so a change of either drops it, and nothing is added without one.
 */
import { useState } from "react";
import { addBackupItems } from "../../../shared/backup/addBackupItems";
import { type BackupData, parseShopBackup } from "../../../shared/backup/backupDocument";
import {
  planBackupTransfer,
  TRANSFER_DATA,
  type TransferCounts,
  type TransferData,
  type TransferOptions,
  type TransferPlan,
} from "../../../shared/backup/backupTransfer";
import { INCOMPLETE_BACKUP } from "../../../shared/backup/incompleteBackup";
import { Refusal } from "../../../shared/refusal";
import { takeSafetyBackup } from "../../backup";
import { performEvent, readAnswers } from "../../core/store/performEvent";
import { howMany } from "../../core/text/format";
import { useAction } from "../../kit";

interface OpenedBackup {
  name: string;
  data: BackupData;
}

/** What would be added, and what this shop had when that was worked out. */
interface Preview extends Pick<TransferPlan, "counts" | "otherNames"> {
  /**
   * Goes back with the event when the items are added, so that the event gets the very data the
   * preview was worked out from.
   */
  seen: TransferData;
}

const NOT_OPENED = "Backup could not be opened. For .mrvb, enter the correct backup password and choose it again.";

/** Takes goods, customers and suppliers from the backup of another shop, once somebody has seen what would come. */
export function useBackupTransfer() {
  const [backup, setBackup] = useState<OpenedBackup>();
  const [password, setPassword] = useState("");
  const [options, setOptions] = useState<TransferOptions>({
    products: true,
    customers: false,
    suppliers: false,
    stock: false,
  });
  const [preview, setPreview] = useState<Preview>();
  const [news, setNews] = useState("");
  const opening = useAction("Backup could not be opened.");
  const transfer = useAction("No items were added. Try again.");

  // Puts everything that hangs on the former file back to empty. Password and options stay, so the
  // next file can be opened with them.
  const start = (file?: OpenedBackup) => {
    setBackup(file);
    setPreview(undefined);
    setNews("");
    transfer.setError("");
  };
  const open = (file: () => Promise<OpenedBackup | undefined>) =>
    opening.run(async () => {
      // Comes before the file is chosen, so calling off the choice leaves no backup open rather
      // than the former one.
      start();
      const opened = await file();
      if (opened) setBackup(opened);
    });

  const run = async (work: (backup: OpenedBackup) => Promise<void>) => {
    setNews("");
    const hasWorked = await transfer.run(async () => backup && work(backup));
    // After a failure the old plan may no longer fit the shop, so adding again takes a new look
    // first.
    if (!hasWorked) setPreview(undefined);
  };

  return {
    name: backup?.name,
    password,
    setPassword,
    options,
    setOptions(changes: Partial<TransferOptions>) {
      setOptions({ ...options, ...changes });
      // The counts were worked out for the former options and would promise something else than
      // what add sends.
      setPreview(undefined);
    },
    preview,
    isBusy: opening.busy || transfer.busy,
    error: opening.error || transfer.error,
    news,
    choose: () => open(() => chooseBackup(password)),
    /** For the preview, whose page reads the file itself. */
    take: (file: File) => open(async () => ({ name: file.name, data: parseShopBackup(await file.text()).data })),
    look: () =>
      run(async ({ data }) => {
        const seen = await readAnswers(TRANSFER_DATA);
        // Only plans: nothing is written until add runs.
        const { counts, otherNames } = planBackupTransfer(seen, data, options, new Date().toISOString());
        setPreview({ seen, counts, otherNames });
      }),
    add: () =>
      run(async ({ data }) => {
        if (!preview) return;
        // Awaited before the event, so if the safety backup throws, no items are added.
        await takeSafetyBackup("before adding backup items", true);
        await performEvent(addBackupItems, {
          incoming: data,
          options,
          seen: preview.seen,
          at: new Date().toISOString(),
        });
        // Has to come before setNews, because it clears the news. The counts can still be read
        // afterwards, since preview here is the value of the render that made this function.
        start();
        setPassword("");
        setNews(addedText(preview.counts));
      }),
  };
}

async function chooseBackup(password: string): Promise<OpenedBackup | undefined> {
  // Without the desktop bridge no path comes back, which ends the same way as a dialog that was
  // called off: undefined and no error.
  const { chooseBackupFile, readBackup } = window.posDesktop ?? {};
  const path = await chooseBackupFile?.();
  if (!path) return undefined;
  const answer = await readBackup?.(path, password);
  // Checked before the general refusal, which would wrongly send somebody looking for another
  // password.
  if (answer?.ok === false && answer.code === "incomplete") throw new Refusal(INCOMPLETE_BACKUP);
  if (!answer?.ok || !answer.content) throw new Refusal(NOT_OPENED);
  // Keeps what follows the last slash or backslash, so "D:\old\may.json" is shown as "may.json". A
  // path that ends in a separator leaves nothing and is shown as "Backup".
  return { name: path.replace(/^.*[\\/]/, "") || "Backup", data: parseShopBackup(answer.content).data };
}

function addedText({ products, variants, customers, suppliers, skipped }: TransferCounts): string {
  const goods = `${howMany(products, "product")} (${howMany(variants, "variant")})`;
  const people = `${howMany(customers, "customer")} and ${howMany(suppliers, "supplier")}`;
  return `Added ${goods}, ${people}. Skipped ${skipped} duplicate, deleted or unmatched records.`;
}
