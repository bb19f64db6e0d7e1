/*
 * Makes and removes the temporary folders that an import works in, directly below the system's
 * temp folder.
 */
import { mkdtemp, rm } from "node:fs/promises";
import { tmpdir } from "node:os";
import { dirname, join, resolve } from "node:path";
import { Refusal } from "../../../shared/refusal";

export const makeScratchFolder = (prefix: `pos-${string}-`): Promise<string> => mkdtemp(join(tmpdir(), prefix));

export async function removeScratchFolder(folder: string): Promise<void> {
  // The removal is recursive, so a path that isn't a direct child of the temp folder is refused.
  if (dirname(resolve(folder)) !== resolve(tmpdir())) throw new Refusal("Unsafe scratch directory");
  // Windows refuses to remove what a virus scanner still reads.
  await rm(folder, { recursive: true, force: true, maxRetries: 10 });
}
