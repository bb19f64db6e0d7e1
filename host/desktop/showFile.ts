import { spawn } from "node:child_process";
import { dirname } from "node:path";
import type { Opener } from "./types";

/** Shows a file in its folder. Only Windows' own file manager is told which one it is. */
export async function showFile(opener: Opener, path: string): Promise<void> {
  if (process.platform !== "win32") return opener.openFolder(dirname(path));
  // It takes the quotation marks only there, and no name on Windows has one.
  spawn("explorer.exe", [`/select,"${path}"`], { windowsVerbatimArguments: true, detached: true, stdio: "ignore" })
    .on("error", () => {})
    .unref();
}
