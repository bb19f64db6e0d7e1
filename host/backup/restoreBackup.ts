import { statSync } from "node:fs";
import { isAbsolute, join } from "node:path";
import { NO_ADMINISTRATOR } from "../../shared/backup/backupDocument";
import { longHistory } from "../../shared/backup/longHistory";
import { isSameName } from "../../shared/backup/sameShop";
import type { RestoreAnswer } from "../../shared/bridge/storeChannel";
import { readSetupAdmin, readUserAccounts, SETUP_ADMIN_KEY, USERS_KEY } from "../../shared/people/accounts";
import { isInBackup } from "../../shared/records/storageKeys";
import type { ValueKey } from "../../shared/records/stored";
import { Refusal } from "../../shared/refusal";
import { isSetUp, signedInUser } from "../access/rights";
import type { HostContext } from "../context";
import type { Entries, RestoredBeside } from "../database/engine/plainTypes";
import { pcRole } from "../desktop/pcRole";
import { requireSpace } from "../requireSpace";
import { closesForAll, hadSeveralPcs, openDayAfterAll, valuesAsSinglePc } from "./asSinglePc";
import { noteSendsCopies } from "./drive/sendsCopies";
import { endCopiesOfFormerShop } from "./driveCopies";
import { backupWithHistories, forgetOpenedBackup } from "./openBackup";
import { runTask } from "./runTask";

export const REVIEW_KEY = "pos_restore_review_pending" satisfies ValueKey;

const IMPORTING =
  "An import is still adding its records. Wait until it is complete, or close the shop and open it again. Then restore.";

type Answer = { skipped: string[] };

/** What is written besides, and what the backup says of itself. */
interface Beside extends Omit<RestoredBeside, "histories"> {
  /** A single PC goes on with what several had. */
  asSinglePc?: boolean;
}

/**
 * Restores the values of a backup, and what this PC notes of it. Where some of them only stand for long histories, those
 * are taken from the opened file, which takes minutes.
 */
export function restoreBackup(context: HostContext, backup: Entries, beside: Beside = {}): Answer | Promise<Answer> {
  const { database } = context;
  const values = beside.asSinglePc ? valuesAsSinglePc(backup) : backup;
  // Its rest would end up among the restored records.
  if (database.queries.unwrittenImport()) throw new Refusal(IMPORTING);
  const stands = Object.values(values).find((text) => longHistory(text));
  const id = longHistory(stands)?.inFile;
  if (id !== undefined) return restoreWithHistories(context, id, values, beside);
  const answer = database.restore(values, beside);
  forgetOpenedBackup();
  return answer;
}

/**
 * The same in the place of the shop that is on this PC. `shopName` is that of the backup, also where this shop keeps its own:
 * what is copied to Google Drive from then on would be another shop's.
 */
export function restoreOverShop(
  context: HostContext,
  values: Entries,
  beside: Beside,
  shopName = values.biz_name,
): RestoreAnswer | Promise<RestoreAnswer> {
  const own = context.database.get("biz_name");
  const isOther = Boolean(own && shopName) && !isSameName({ biz_name: own ?? "" }, { biz_name: shopName });
  const answer = restoreBackup(context, values, { ...beside, ...asThisPc(context, values, beside) });
  if (!isOther) return answer;
  const end = (restored: Answer) =>
    endCopiesOfFormerShop(context) ? { ...restored, copiesEnded: true as const } : restored;
  return answer instanceof Promise ? answer.then(end) : end(answer);
}

async function restoreWithHistories(
  context: HostContext,
  id: string,
  values: Entries,
  { asSinglePc, ...beside }: Beside,
): Promise<Answer> {
  const { database, dataFolder } = context;
  const { leftBytes, ...source } = backupWithHistories(id);
  checkRoom(dataFolder, leftBytes);
  const user = signedInUser(context);
  const signedIn = user ? { id: user.id, name: user.name, role: user.role } : undefined;
  const order = { dataFolder, values, beside, signedIn, source, asSinglePc };
  const answer = await database.whileAnotherWrites(() => runTask("restore", order));
  forgetOpenedBackup();
  return answer;
}

/** As rows, with their indexes, histories take this many times the room of their text. */
const GROWTH = 2.5;

/** Until a restore is complete, everything that it writes is on the disk a second time. */
function checkRoom(dataFolder: string, historyBytes: number): void {
  const rows = historyBytes * GROWTH;
  const needed = rows + Math.max(0, rows - statSync(join(dataFolder, "pos.db")).size);
  requireSpace(dataFolder, needed, "This restore");
}

/** Makes this PC the shop of a backup. Its owner looks it through before anybody signs in. */
export async function restoreAtSetup(
  context: HostContext,
  data: Entries,
  folder?: string,
  exportedAt?: string,
  shopId?: string,
  hasCopies?: boolean,
): Promise<void> {
  if (isSetUp(context)) throw new Refusal("This shop is set up already. Its backups are restored on the page Backup.");
  const values = Object.fromEntries(Object.entries(data).filter(([key]) => isInBackup(key)));
  const hasAccounts =
    readSetupAdmin(values[SETUP_ADMIN_KEY] ?? null) || readUserAccounts(values[USERS_KEY] ?? null).length > 0;
  if (!hasAccounts) {
    throw new Refusal(NO_ADMINISTRATOR);
  }
  const beside = { exportedAt, shop: shopId ? { id: shopId } : undefined };
  const { asSinglePc, notes: ofDay } = asThisPc(context, data, beside);
  const notes = {
    ...ofDay,
    pos_setup_complete: "true",
    backup_folder_confirmed: "true",
    [REVIEW_KEY]: "true",
    ...(folder && isAbsolute(folder) && { backup_path: folder }),
  };
  if (hasCopies) noteSendsCopies(context, true);
  await restoreBackup(context, values, { ...beside, notes, asSinglePc });
}

/** How this PC goes on with the shop of a backup: a single one takes over what several had. */
function asThisPc(context: HostContext, data: Entries, { exportedAt = "", shop }: Beside): Beside {
  const isSingle = (pcRole(context) ?? "single") === "single";
  if (!isSingle || !hadSeveralPcs(data, shop?.id)) return {};
  // The clock of a new PC may not be set yet.
  const openDay = openDayAfterAll(data, Math.max(context.clock(), Date.parse(exportedAt) || 0));
  if (!openDay) return { asSinglePc: true };
  return { asSinglePc: true, notes: { pos_business_day: JSON.stringify(openDay), ...closesForAll(data, openDay) } };
}
