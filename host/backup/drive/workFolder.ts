import { mkdirSync } from "node:fs";
import { join } from "node:path";
import type { HostContext } from "../../context";
import { removeFolder } from "../../database/media/durableFile";

const made = new Set<string>();

/** An empty folder for what is needed of a copy for a while. It is gone when the shop closes. */
export function emptyWorkFolder({ dataFolder }: HostContext, name: "drive-upload" | "drive-download"): string {
  const folder = join(dataFolder, name);
  removeFolder(folder);
  mkdirSync(folder, { mode: 0o700 });
  made.add(folder);
  return folder;
}

process.on("exit", () => {
  for (const folder of made) removeFolder(folder);
});
