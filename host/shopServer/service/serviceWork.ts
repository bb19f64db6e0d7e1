/*
 * Answers the panel's questions about the background service and moves the shop server into it and
 * back. A mark file in the server's folder records which of the two holds. Both directions first
 * have the set-up done with an administrator's rights, and only then change the mark and protect
 * the secrets for the user who will read them. A no from the person therefore leaves the folder as
 * it was.
 */
import { rmSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import type { ServerOperations, ServerStatus } from "../../../shared/bridge/serverOperations";
import { Refusal } from "../../../shared/refusal";
import { requireAdministrator } from "../../access/rights";
import type { OperationWork } from "../../answerOperations";
import { SecretFile } from "../../desktop/secretFile";
import type { SecretStore } from "../../desktop/types";
import { dataProtection, dataProtectionOfPc } from "../../desktop/windows/dataProtection";
import { askPanel, serverFolder, startProgram, stopProgram } from "../program/askProgram";
import { setUpService } from "./setUpService";
import { hasServices, isService, serviceMark } from "./windowsService";

const SECRETS = ["settings", "certificates"];

/** The shop server in the background: Windows runs the same program on the same data, whether or not the shop is open. */
export const serviceWork: Pick<OperationWork<ServerOperations>, "status" | "serviceInstall" | "serviceRemove"> = {
  async status(context) {
    requireAdministrator(context);
    // A function rather than a value, because the mark can go while the question is under way:
    // `startService` deletes it when this PC has no such service.
    const isInstalled = () => isService(serverFolder(context));
    const status = await askPanel(context, "server", { op: "status" }).catch((error): ServerStatus => {
      if (!isInstalled()) throw error;
      // It can still be removed.
      return { phase: "failed", error: String(error) };
    });
    return { ...status, windowsService: isInstalled() ? "installed" : hasServices() ? "absent" : "unavailable" };
  },

  async serviceInstall(context) {
    requireAdministrator(context);
    if (!hasServices()) throw new Refusal("Only Windows can run the shop server in the background.");
    const { phase } = await askPanel(context, "server", { op: "status" });
    // A failed server may be moved too; in any other phase it could be at work on the data that
    // the service takes over.
    if (phase !== "stopped" && phase !== "failed") throw new Refusal("Stop the shop server first.");
    const folder = serverFolder(context);
    if (!(await setUpService("install", folder))) return { cancelled: true };
    // The service works as another user of this PC.
    protectSecrets(folder, dataProtectionOfPc);
    // Written only once Windows has the service, and before the restart, so that `isService`
    // already answers true when the program starts again.
    writeFileSync(serviceMark(folder), "");
    await stopProgram(context);
    await startProgram(context);
    return {};
  },

  async serviceRemove(context) {
    requireAdministrator(context);
    return (await removeService(serverFolder(context))) ? {} : { cancelled: true };
  },
};

/** False when the person at the PC has said no to Windows' question. */
export async function removeService(folder: string): Promise<boolean> {
  // When the set-up throws instead, the mark and the secrets stay as well, and the removal can be
  // tried again.
  if (!(await setUpService("remove", folder))) return false;
  rmSync(serviceMark(folder), { force: true });
  protectSecrets(folder, dataProtection);
  return true;
}

/**
 * Writes each secret again under the given protection. Reading goes through the same store, so it
 * has to open what the other one has protected.
 */
function protectSecrets(folder: string, secrets: SecretStore): void {
  for (const name of SECRETS) {
    const file = new SecretFile<unknown>(join(folder, name), secrets);
    const content = file.read();
    // A secret that doesn't exist yet is left out, so no empty file is made for it.
    if (content) file.write(content);
  }
}
