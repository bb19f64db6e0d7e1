import { createHash } from "node:crypto";
import { existsSync, mkdirSync, readFileSync } from "node:fs";
import { extname, join } from "node:path";
import { Refusal } from "../../../shared/refusal";
import type { MediaStore } from "../engine/plainTypes";
import { keepToOwner, writeDurableFile } from "./durableFile";

const REFERENCE_START = "pos-media://image/";
const REFERENCE = /^pos-media:\/\/image\/([0-9a-f]{64}\.(?:png|jpeg|webp|gif|avif))$/;
const PICTURE_HEAD = /^data:image\/(png|jpeg|webp|gif|avif);base64,/;
const NOT_BASE64 = /[^A-Za-z0-9+/=\r\n]/;
const LARGEST_PICTURE = 20 * 1024 * 1024;

const contentName = (bytes: Uint8Array): string => createHash("sha256").update(bytes).digest("hex");

/** Whether a picture is still what its name says. */
export const isWhole = (name: string, bytes: Uint8Array): boolean => name.startsWith(contentName(bytes));

/** Whether a data address has the picture of this reference, all of it. */
export const isPictureOf = (reference: string, dataUrl: string): boolean =>
  isWhole(reference.slice(REFERENCE_START.length), Buffer.from(dataUrl.replace(PICTURE_HEAD, ""), "base64"));

/** The picture of this name; nothing when it is gone or damaged. */
export function wholePicture(folder: string, name: string): Buffer | undefined {
  try {
    const bytes = readFileSync(join(folder, name));
    return isWhole(name, bytes) ? bytes : undefined;
  } catch {
    return undefined;
  }
}

/**
 * Keeps the shop's pictures as files named by their content, in the folder `media` below `root`.
 * Records hold short references instead of the pictures.
 */
export function createMediaStore(root: string): MediaStore {
  const folder = join(root, "media");
  makeFolder();

  function makeFolder(): void {
    mkdirSync(folder, { recursive: true });
    keepToOwner(folder, 0o700);
  }

  function nameOf(reference: string): string {
    const name = REFERENCE.exec(reference)?.[1];
    if (!name) throw new Refusal("Invalid media path");
    return name;
  }

  function save(dataUrl: string): string {
    const { type, bytes } = readPicture(dataUrl);
    const name = `${contentName(bytes)}.${type}`;
    // Whoever chooses a lost or damaged photo again, or restores it, gets it back.
    if (!wholePicture(folder, name)) {
      if (!existsSync(folder)) makeFolder();
      writeDurableFile(join(folder, name), bytes);
    }
    return REFERENCE_START + name;
  }

  function storedText(text: string): string {
    if (text.startsWith("data:image/")) return save(text);
    if (text.startsWith("blob:")) {
      throw new Refusal("Temporary image URL cannot be saved. Select the image again.");
    }
    return text;
  }

  return {
    folder,
    save,
    resolve(reference) {
      const file = join(folder, nameOf(reference));
      return existsSync(file) ? file : null;
    },
    isWhole: (reference) => wholePicture(folder, nameOf(reference)) !== undefined,
    read(reference) {
      const name = nameOf(reference);
      const bytes = wholePicture(folder, name);
      return bytes ? `data:image/${extname(name).slice(1)};base64,${bytes.toString("base64")}` : null;
    },
    externalize: (value) => replaceTexts(value, storedText),
  };
}

function readPicture(dataUrl: string): { type: string; bytes: Buffer } {
  const head = PICTURE_HEAD.exec(dataUrl);
  const packed = head ? dataUrl.slice(head[0].length) : "";
  if (!head?.[1] || NOT_BASE64.test(packed)) {
    throw new Refusal("Unsupported image. Use PNG, JPEG, WebP, GIF or AVIF.");
  }
  const bytes = Buffer.from(packed, "base64");
  if (bytes.length === 0 || bytes.length > LARGEST_PICTURE) {
    throw new Refusal("Image must be between 1 byte and 20 MB");
  }
  return { type: head[1], bytes };
}

/** The same value with every text inside it handed through `replace`, in the order in which it is written. */
function replaceTexts<Value>(value: Value, replace: (text: string) => string): Value {
  const walk = (part: unknown): unknown => {
    if (typeof part === "string") return replace(part);
    if (Array.isArray(part)) return part.map(walk);
    if (part === null || typeof part !== "object") return part;
    return Object.fromEntries(Object.entries(part).map(([name, inner]) => [name, walk(inner)]));
  };
  return walk(value) as Value;
}
