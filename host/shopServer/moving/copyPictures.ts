import { existsSync } from "node:fs";
import { join } from "node:path";
import { knownPhoto } from "../../backup/writing/photos";
import { writeDurableFile } from "../../database/media/durableFile";

/** Copies pictures from one folder into another. One that is gone or damaged stays away. */
export function copyPictures(names: Iterable<string>, from: string, to: string): void {
  for (const name of names) {
    const picture = existsSync(join(to, name)) ? undefined : knownPhoto(from, name);
    if (picture) writeDurableFile(join(to, name), picture);
  }
}
