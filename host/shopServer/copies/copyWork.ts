/*
 * Lets an administrator save the shared shop database to an encrypted copy or bring one back.
 * These functions check the password's length where a copy is made, settle the file's name and
 * hand the work to the server program; they don't touch the copy's content themselves. A dialog
 * that is closed without a choice ends the operation before the server is asked.
 */
import { existsSync } from "node:fs";
import type { ServerOperations } from "../../../shared/bridge/serverOperations";
import { localDay } from "../../../shared/day/businessDay";
import { MIN_PASSWORD_LENGTH, SHORT_PASSWORD } from "../../../shared/people/accounts";
import { Refusal } from "../../../shared/refusal";
import { requireAdministrator } from "../../access/rights";
import type { OperationWork } from "../../bridge/answerOperations";
import type { HostContext } from "../../context";
import { isCounter } from "../../counter/counter";
import { askPanel } from "../program/askProgram";

const EXTENSION = ".kvrodb";

/** The encrypted copy of the shared shop database, and its way back into an empty one. */
export const copyWork: Pick<OperationWork<ServerOperations>, "backup" | "restore"> = {
  async backup(context, { password }) {
    requireAdministrator(context);
    checkPassword(password);
    const name = `kavro-shop-${localDay(context.clock())}${EXTENSION}`;
    const chosen = await context.desktop.dialogs.chooseSaveFile("Save the shared shop database", name);
    if (!chosen) return { cancelled: true };
    // A typed name "shop" becomes "shop.kvrodb"; one that has the ending keeps it.
    const file = chosen.endsWith(EXTENSION) ? chosen : chosen + EXTENSION;
    await askPanel(context, "server", { op: "backup", file, password });
    return { backedUp: true, filePath: file };
  },

  async restore(context, { password }) {
    requireAdministrator(context);
    // The dialog is given the ending without its dot.
    const file = await context.desktop.dialogs.chooseFile("Choose the copy of the shop database", [EXTENSION.slice(1)]);
    if (!file) return { cancelled: true };
    await askPanel(context, "server", { op: "restore", file, password });
    // Reached only when the restore has succeeded. What this counter noted as mirrored belongs to
    // the earlier data, so the note is emptied.
    if (isCounter(context)) context.database.queries.counterWork.keepNote("mirrored", {});
    return { restored: true };
  },
};

/** Saves a copy without asking where; answers its file, whose name begins like this. */
export async function saveCopy(context: HostContext, start: string, password: string): Promise<string> {
  checkPassword(password);
  const named = `${start}-${localDay(context.clock())}`;
  let file = named + EXTENSION;
  // If the plain name is taken, "-2" is tried, then "-3", until one is free.
  for (let number = 2; existsSync(file); number += 1) file = `${named}-${number}${EXTENSION}`;
  await askPanel(context, "server", { op: "backup", file, password });
  return file;
}

function checkPassword(password: unknown): void {
  if (typeof password !== "string" || password.length < MIN_PASSWORD_LENGTH) throw new Refusal(SHORT_PASSWORD);
}
