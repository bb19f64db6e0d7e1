import { existsSync, rmSync, statSync } from "node:fs";
import { join } from "node:path";
import { runProgram } from "../../desktop/programs";

/** By this name Windows knows the service. */
export const SERVICE = "KavroShopServer";
/** Given to the program where Windows starts it, after its folder. */
export const AS_SERVICE = "--service";

export const NO_SUCH_SERVICE = 1060;

/** Lies beside the shop server's data while Windows runs the program there. */
export const serviceMark = (folder: string): string => join(folder, "windows-service");

export const hasServices = (): boolean => process.platform === "win32";

/** Whether Windows runs the program for this folder. */
export const isService = (folder: string): boolean => existsSync(serviceMark(folder));

/** A program of Windows' own, wherever it is installed. */
export const windowsProgram = (name: string): string =>
  join(process.env.SystemRoot ?? "C:\\Windows", "System32", `${name}.exe`);

/**
 * Has Windows start the service unless it runs. False when this PC has none: then the shop's data came here from another
 * one.
 */
export async function startService(folder: string): Promise<boolean> {
  const { code } = await runProgram(windowsProgram("sc"), ["start", SERVICE]);
  if (code !== NO_SUCH_SERVICE) return true;
  rmSync(serviceMark(folder), { force: true });
  return false;
}

/** Ends the service when it still runs what the shop was before its last update. It waits until the database is closed. */
export async function endOutdatedService(contactFile: string, program: string): Promise<void> {
  if (!existsSync(contactFile) || statSync(contactFile).mtimeMs > statSync(program).ctimeMs) return;
  await runProgram(windowsProgram("net"), ["stop", SERVICE]);
}
