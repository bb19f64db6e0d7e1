import { mkdirSync, rmSync } from "node:fs";
import { join } from "node:path";
import type { HostContext } from "../../context";

const made = new Set<string>();

/** An empty folder for what is needed of a copy for a while. It is gone when the shop closes. */
export function emptyWorkFolder({ dataFolder }: HostContext, name: "drive-upload" | "drive-download"): string {
  const folder = join(dataFolder, name);
  removeWorkFolder(folder);
  mkdirSync(folder, { mode: 0o700 });
  made.add(folder);
  return folder;
}

export const removeWorkFolder = (folder: string): void =>
  // Windows refuses to remove what a virus scanner still reads.
  rmSync(folder, { recursive: true, force: true, maxRetries: 10 });

process.on("exit", () => {
  for (const folder of made) removeWorkFolder(folder);
});
