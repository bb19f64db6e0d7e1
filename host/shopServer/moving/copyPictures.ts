import { join } from "node:path";
import { writeDurableFile } from "../../database/media/durableFile";
import { wholePicture } from "../../database/media/media";

/** Copies pictures from one folder into another. One that is gone or damaged stays away. */
export function copyPictures(names: Iterable<string>, from: string, to: string): void {
  for (const name of names) {
    const picture = wholePicture(to, name) ? undefined : wholePicture(from, name);
    if (picture) writeDurableFile(join(to, name), picture);
  }
}
