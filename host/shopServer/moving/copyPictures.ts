import { existsSync } from "node:fs";
import { join } from "node:path";
import { soundPhoto } from "../../backup/writing/photos";
import { writeDurableFile } from "../../database/media/durableFile";

/** Copies pictures from one folder into another. One that is gone stays away. */
export function copyPictures(names: Iterable<string>, from: string, to: string): void {
  for (const name of names) {
    if (existsSync(join(from, name)) && !existsSync(join(to, name))) {
      writeDurableFile(join(to, name), soundPhoto(from, name));
    }
  }
}
