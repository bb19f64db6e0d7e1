import { statSync } from "node:fs";
import { join } from "node:path";
import type { LongHistory } from "../../../shared/backup/longHistory";
import { HISTORY_KEYS } from "../../../shared/records/storageKeys";
import { mayHoldPictures } from "../../database/engine/changes";
import { collections, listRules } from "../../database/engine/collections";
import type { MediaStore } from "../../database/engine/plainTypes";
import { LOG_KEY } from "../../database/families/activity";
import { writeDurableFile } from "../../database/media/durableFile";
import { createMediaStore, wholePicture } from "../../database/media/media";
import { openEnvelope } from "../envelope";
import { photosIn, soundPhoto } from "../writing/photos";
import { filePieces } from "./filePieces";
import { incomplete } from "./incomplete";
import { JsonReader } from "./jsonReader";

/** A backup file as it was opened. */
export interface BackupSource {
  path: string;
  password: string;
  /** Where the photos lie that the document only names. */
  photoFolder: string;
}

/** From here on long histories stay in the file: no page could hold them, and the longest fit into no text. */
export const LONG = { document: 32 * 1024 * 1024, history: 1024 * 1024 };

/** A copy from Google Drive can wrap the document, as a text beside the list of its photos. */
const WRAPPED = "payload";

export const BACKUP_CHANGED =
  "The backup file was changed or removed since it was opened. Open it again; nothing was restored.";

/** Changes with the file. */
export function fileState(path: string): string {
  const found = statSync(path, { throwIfNoEntry: false });
  return `${found?.size} ${found?.mtimeMs}`;
}

export interface ReadDocument {
  content: string;
  /** How long the histories are that stayed in the file. */
  leftBytes: number;
}

/** The document of a backup, whose photos are in the shop's folder afterwards. `id` stands for the file in its text. */
export function readBackupFile(source: BackupSource, dataFolder: string, id: string): ReadDocument {
  const media = createMediaStore(dataFolder);
  const photos = new Set<string>();
  const isLong = statSync(source.path).size > LONG.document;
  let document: ReadDocument;
  try {
    document = isLong ? readLong(source, media, photos, id) : readWhole(source, photos);
  } catch (error) {
    // What an envelope has proved to be as it was written lacks nothing.
    throw isProtected(source) ? error : incomplete(error);
  }
  restorePhotos([...photos], source.photoFolder, media.folder);
  return document;
}

/** The texts of a backup's data in pieces. Of each list the records can be read one by one. */
export function* backupTexts(
  document: Iterable<Buffer>,
  onOther: (name: string, value: unknown) => void = () => {},
): Generator<[key: string, text: Iterable<Buffer>]> {
  const reader = new JsonReader(document);
  for (const name of reader.members()) {
    if (name === WRAPPED) yield* backupTexts(reader.text(), onOther);
    else if (name !== "data") onOther(name, JSON.parse(reader.value().toString()));
    else {
      for (const key of reader.members()) {
        const text = reader.text();
        yield [key, text];
        // What nobody wanted to read.
        for (const _ of text);
      }
    }
  }
  reader.end();
}

const isProtected = ({ path }: BackupSource): boolean => path.endsWith(".mrvb");

export const documentPieces = (source: BackupSource): Iterable<Buffer> => {
  const pieces = () => filePieces(source.path);
  return isProtected(source) ? openEnvelope(pieces, source.password) : pieces();
};

function readWhole(source: BackupSource, photos: Set<string>): ReadDocument {
  const bytes = Buffer.concat([...documentPieces(source)]);
  for (const name of photosIn(bytes)) photos.add(name);
  const text = bytes.toString();
  const document = JSON.parse(text);
  return { content: typeof document?.[WRAPPED] === "string" ? document[WRAPPED] : text, leftBytes: 0 };
}

function readLong(source: BackupSource, media: MediaStore, photos: Set<string>, id: string): ReadDocument {
  const data: Record<string, string> = {};
  const document: Record<string, unknown> = {};
  let leftBytes = 0;
  const texts = backupTexts(documentPieces(source), (name, value) => {
    document[name] = value;
  });
  for (const [key, pieces] of texts) {
    if (collections.has(key)) {
      const { records, rows, length } = readList(key, pieces, media, photos);
      const isLeft = rows > records.length;
      data[key] = isLeft ? JSON.stringify({ inFile: id, rows } satisfies LongHistory) : `[${records.join(",")}]`;
      if (isLeft) leftBytes += length;
    } else {
      const text = Buffer.concat([...pieces]);
      for (const name of photosIn(text)) photos.add(name);
      data[key] = text.toString();
    }
  }
  return { content: JSON.stringify({ ...document, data }), leftBytes };
}

/** The records of a list with references in the place of their photos; none of a history that is too long. */
function readList(key: string, text: Iterable<Buffer>, media: MediaStore, photos: Set<string>) {
  // Some lists are mended as a whole on their way into the store.
  const mayStay = (HISTORY_KEYS.includes(key) || key === LOG_KEY) && !listRules.get(key)?.mend;
  const records: string[] = [];
  let rows = 0;
  let length = 0;
  const list = new JsonReader(text);
  for (const bytes of list.elements()) {
    for (const name of photosIn(bytes)) photos.add(name);
    rows += 1;
    length += bytes.length;
    if (mayStay && length > LONG.history) {
      records.length = 0;
      continue;
    }
    const record = bytes.toString();
    records.push(mayHoldPictures(record) ? JSON.stringify(media.externalize(JSON.parse(record))) : record);
  }
  list.end();
  return { records, rows, length };
}

/** Copies the photos that the shop doesn't have. First all of them are looked at, so that half a backup brings none. */
function restorePhotos(names: readonly string[], from: string, to: string): void {
  for (const name of names) soundPhoto(from, name);
  for (const name of names) {
    if (!wholePicture(to, name)) writeDurableFile(join(to, name), soundPhoto(from, name));
  }
}
