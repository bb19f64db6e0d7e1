/*
 * Saves the shared shop database as an encrypted copy and brings such a copy back. The shop server
 * does the work itself, asked through `askPanel`, while this side checks the rights and password,
 * lets the administrator choose a file and moves it to where the server can reach it.
 * `withOwnFile` decides on that place for both directions: the file itself, or a passing one in
 * the server's folder.
 */
import { existsSync } from "node:fs";
import { copyFile, rm } from "node:fs/promises";
import { join } from "node:path";
import { LEAVES_BILLS, type ServerOperations } from "../../shared/bridge/serverOperations";
import { localDay } from "../../shared/day/businessDay";
import { MIN_PASSWORD_LENGTH, SHORT_PASSWORD } from "../../shared/people/accounts";
import { Refusal } from "../../shared/refusal";
import { requireAdministrator } from "../access/rights";
import type { OperationWork } from "../answerOperations";
import type { HostContext } from "../context";
import { formerCounter } from "../counter/lostServer";
import { actorOf } from "../database/activity/activityRules";
import { finish, unfinished } from "../database/media/durableFile";
import { checkFree } from "../shopServer/copies/copyFile";
import { askPanel, serverFolder } from "../shopServer/program/askProgram";
import { isService } from "../shopServer/service/windowsService";
import { ownServer } from "./ownServer";
import { replacingShop } from "./replacingShop";

const EXTENSION = ".kvrodb";

/** The encrypted copy of the shared shop database, and its way back into an empty one. */
export const copyWork: Pick<OperationWork<ServerOperations>, "backup" | "restore"> = {
  async backup(context, { password }) {
    requireAdministrator(context);
    checkPassword(password);
    const name = `kavro-shop-${localDay(context.clock())}${EXTENSION}`;
    const chosen = await context.desktop.dialogs.chooseSaveFile("Save the shared shop database", name);
    if (!chosen) return { cancelled: true };
    // A name typed without the ending gets it, as `restore` looks for files with this ending.
    const file = chosen.endsWith(EXTENSION) ? chosen : chosen + EXTENSION;
    await askForCopy(context, file, password);
    return { backedUp: true, filePath: file };
  },

  async restore(context, { password, confirmed }) {
    const by = actorOf(requireAdministrator(context));
    // Before anybody looks for a file that can't come in.
    const former = formerCounter(context)?.counterId;
    if (former && !confirmed) {
      throw new Refusal(
        `A copy lacks what “${former}” has sold since it was made, and that can't be added later. Bring in the backup of “${former}” instead, in Settings → System: it has the whole shop.`,
        LEAVES_BILLS,
      );
    }
    // Asked before the dialog opens, so a refusal comes before anybody has chosen a file.
    const { inTheWay } = await askPanel(context, "server", { op: "wayIn", confirmed });
    const file = await context.desktop.dialogs.chooseFile("Choose the copy of the shop database", [EXTENSION.slice(1)]);
    if (!file) return { cancelled: true };
    await withOwnFile(context, file, async (own) => {
      // For a service the copy is first brought into the server's folder; otherwise both paths are
      // the same and the server reads the chosen file.
      if (own !== file) await copyFile(file, own);
      const wayIn = { confirmed, own: await ownServer(context) };
      await replacingShop(context, inTheWay, () =>
        askPanel(context, "server", { op: "restore", file: own, password, by, ...wayIn }),
      );
    });
    return { restored: true };
  },
};

/** Saves a copy without asking where; answers its file, whose name begins like this. */
export async function saveCopy(context: HostContext, start: string, password: string): Promise<string> {
  checkPassword(password);
  const named = `${start}-${localDay(context.clock())}`;
  let file = named + EXTENSION;
  // A second copy on the same day ends in "-2", a third in "-3", so no earlier one is overwritten.
  for (let number = 2; existsSync(file); number += 1) file = `${named}-${number}${EXTENSION}`;
  await askForCopy(context, file, password);
  return file;
}

function askForCopy(context: HostContext, file: string, password: string): Promise<void> {
  return withOwnFile(context, file, async (own) => {
    checkFree(file);
    await askPanel(context, "server", { op: "backup", file: own, password });
    if (own === file) return;
    // Copied under a passing name first, so that a copy broken off halfway doesn't lie under the
    // final one.
    const temporary = unfinished(file);
    try {
      await copyFile(own, temporary);
      finish(temporary, file);
    } finally {
      // `force` makes it no error if the passing file is already gone.
      await rm(temporary, { force: true });
    }
  });
}

/** A service of Windows works as a user of its own, who can't enter the folders where people keep their files. */
async function withOwnFile(context: HostContext, file: string, work: (own: string) => Promise<void>): Promise<void> {
  const folder = serverFolder(context);
  // Without a service `work` gets the very path it was given, and nothing is cleaned up
  // afterwards.
  if (!isService(folder)) return work(file);
  const own = unfinished(join(folder, "copy"));
  try {
    await work(own);
  } finally {
    // Runs after a failure too, so no copy of the shop stays behind in the server's folder.
    await rm(own, { force: true });
  }
}

function checkPassword(password: unknown): void {
  if (typeof password !== "string" || password.length < MIN_PASSWORD_LENGTH) throw new Refusal(SHORT_PASSWORD);
}
