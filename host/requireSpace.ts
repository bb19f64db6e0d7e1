/*
 * Compares the free space under a folder with what some work needs, and throws a `Refusal` naming
 * both if it falls short.
 */
import { statfsSync } from "node:fs";
import { grouped } from "../shared/money/grouped";
import { Refusal } from "../shared/refusal";

const MB = 1024 ** 2;

/** Refuses what would fill the disk on which a folder lies. */
export function requireSpace(folder: string, needed: number, what: string): void {
  const { bavail, bsize } = statfsSync(folder);
  const free = bavail * bsize;
  if (free >= needed) return;
  // Rounded up, so 1.2 MB reads as 2 MB.
  const [wanted, there] = [needed, free].map((bytes) => `${grouped(Math.ceil(bytes / MB))} MB`);
  throw new Refusal(
    `${what} needs about ${wanted} of free space on the disk of this PC, which has ${there}. Free some space and try again.`,
  );
}
