import { mkdirSync, readFileSync } from "node:fs";
import { join } from "node:path";
import { Refusal } from "../../../shared/refusal";
import { writeDurableFile } from "../../database/media/durableFile";
import { isWhole, wholePicture } from "../../database/media/media";
import { failureWords } from "./failureWords";

const REFERENCE = /pos-media:\/\/image\/([0-9a-f]{64}\.(png|jpeg|webp|gif|avif))/g;

/** The names of the photos that a text refers to, anywhere in it. */
export function photosIn(text: Buffer): Set<string> {
  if (!text.includes("pos-media://")) return new Set();
  return new Set(Array.from(text.toString("latin1").matchAll(REFERENCE), ([, name]) => name as string));
}

/** A text that takes none of its photos along: in the place of each stands what `instead` says of it. */
export function withoutPhotos(text: Buffer, instead: (name: string) => string): Buffer {
  if (!text.includes("pos-media://")) return text;
  return Buffer.from(
    text.toString("latin1").replace(REFERENCE, (_, name: string) => instead(name)),
    "latin1",
  );
}

/** A photo's bytes; refuses those that are not what their name says. */
export function soundPhoto(folder: string, name: string): Buffer {
  const bytes = readFileSync(join(folder, name));
  if (isWhole(name, bytes)) return bytes;
  throw new Refusal(`Backup photo failed integrity verification: ${name}`);
}

/** Takes the shop's photos along: in the place of their references while there is room, else in a folder of their own. */
export class PhotoPacker {
  readonly #source: string;
  readonly #beside = new Set<string>();
  readonly #lost = new Set<string>();
  #room: number;

  constructor(
    source: string,
    readonly folder: string,
    room: number,
  ) {
    this.#source = source;
    this.#room = room;
  }

  /** How many photos lie in the folder; without any there is none. */
  get count(): number {
    return this.#beside.size;
  }

  /** A stored text with its photos. One that is gone or damaged is left out, and told of. */
  *pack(text: Buffer, onLost?: (reference: string) => void): Generator<Buffer> {
    if (!text.includes("pos-media://")) {
      yield text;
      return;
    }
    // One letter a byte, so that both have the same places.
    const letters = text.toString("latin1");
    const isJson = /^["{[,]/.test(letters);
    let done = 0;
    for (const { 0: reference, 1: name = "", 2: type = "", index } of letters.matchAll(REFERENCE)) {
      if (this.#beside.has(name)) continue;
      const end = index + reference.length;
      const photo = this.#lost.has(name) ? undefined : wholePicture(this.#source, name);
      if (photo) {
        const packedSize = Math.ceil((photo.length * 4) / 3);
        // Inside a longer text, such as a page with pictures, it stays a reference.
        const isWholeText = isJson
          ? letters[index - 1] === '"' && letters[end] === '"'
          : reference.length === letters.length;
        if (!isWholeText || packedSize > this.#room) {
          this.#putBeside(name, photo);
          continue;
        }
        this.#room -= packedSize;
      }
      yield text.subarray(done, index);
      done = end;
      if (photo) {
        yield Buffer.from(`data:image/${type};base64,${photo.toString("base64")}`);
        continue;
      }
      this.#lost.add(name);
      onLost?.(reference);
    }
    yield text.subarray(done);
  }

  #putBeside(name: string, photo: Buffer): void {
    try {
      mkdirSync(this.folder, { recursive: true });
      writeDurableFile(join(this.folder, name), photo);
    } catch (error) {
      throw new Refusal(`Could not copy the product photos next to the backup: ${failureWords(error)}`);
    }
    this.#beside.add(name);
  }
}
