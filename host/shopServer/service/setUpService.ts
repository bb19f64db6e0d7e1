import { join } from "node:path";
import { Refusal } from "../../../shared/refusal";
import { runProgram } from "../../desktop/programs";
import { windowsProgram } from "./windowsService";

const PROGRAM = join(import.meta.dirname, "serviceSetupWorker.js");

/** Installs or removes the service. False when the person at the PC has said no to Windows' question. */
export async function setUpService(task: "install" | "remove", folder: string): Promise<boolean> {
  const { runAsAdministrator } = await import("./runAsAdministrator");
  const code = await runAsAdministrator(process.execPath, [PROGRAM, task, folder, await ownAccount()]);
  if (code) throw new Refusal(`Windows could not ${task} the service. Its error number is ${code}.`);
  return code === 0;
}

/** The number by which Windows knows the user who runs the shop: the administrator who agrees may be another one. */
async function ownAccount(): Promise<string> {
  const { output } = await runProgram(windowsProgram("whoami"), ["/user", "/fo", "csv", "/nh"]);
  const [account] = /S-1-[\d-]+/.exec(output) ?? [];
  if (!account) throw new Error(`Windows didn't say who runs the shop: ${output}`);
  return account;
}
