import { statSync } from "node:fs";
import { readFile } from "node:fs/promises";
import { join } from "node:path";
import Database from "better-sqlite3";
import { longHistory } from "../../shared/backup/longHistory";
import type { WrittenBackup } from "../../shared/bridge/backupMethods";
import { Refusal } from "../../shared/refusal";
import type { SignedIn } from "../database/activity/activityRules";
import { rewriteFile } from "../database/compactFile";
import type { Entries, RestoredBeside } from "../database/engine/plainTypes";
import { openShopDatabase } from "../database/open";
import { recordAsSinglePc } from "./asSinglePc";
import { backupInfo, findBackups, listBackups, newestFirst, sizesOf } from "./backupFolder";
import { fetchCopy } from "./drive/fetchCopy";
import { uploadCopy } from "./drive/uploadCopy";
import { JsonReader } from "./reading/jsonReader";
import {
  BACKUP_CHANGED,
  type BackupSource,
  backupTexts,
  documentPieces,
  fileState,
  type ReadDocument,
  readBackupFile,
} from "./reading/readBackupFile";
import { type KeptBackups, removeOldBackups } from "./removeOldBackups";
import { type AboutBackup, shopDocument } from "./writing/shopDocument";
import { writeBackupFile } from "./writing/writeBackupFile";

const MB = 1024 * 1024;
/** Where the document could still be read as one text, which ends at 512 MB; a protected one is longer by a third. */
const LONGEST_DOCUMENT = { plain: 512 * MB, protected: 384 * MB };
const MOST_PHOTOS = 380 * MB;
/** Of how many products with a lost photo people read the names. */
const NAMED = 3;

interface BackupOrder extends KeptBackups, AboutBackup {
  dataFolder: string;
  folder: string;
  /** Without one the file is plain. */
  password: string;
  now: number;
  isSafetyCopy?: boolean;
  isBeforeRestore?: boolean;
}

interface RestoreOrder {
  dataFolder: string;
  values: Entries;
  beside: Omit<RestoredBeside, "histories">;
  signedIn?: SignedIn;
  /** Has the long histories that the values only stand for. */
  source: BackupSource & { state?: string };
  /** A single PC goes on with what several had. */
  asSinglePc?: boolean;
}

type Say = (progress: string) => void;

/**
 * The work of backups that would keep the shop waiting, and every look into a folder that somebody has chosen: each of
 * these runs in a process of its own.
 */
export const backupTasks = {
  folderInfo: ({ setting, dataFolder }: { setting: string; folder: string; dataFolder: string }) =>
    backupInfo(setting, dataFolder),
  sizes: ({ paths }: { paths: readonly string[] }) => sizesOf(paths),
  find: ({ now }: { now: number }) => findBackups(now),
  list: async ({ folders, now }: { folders: readonly string[]; folder: string; now: number }) =>
    (await Promise.all(folders.map((folder) => listBackups(now, folder)))).flat().sort(newestFirst(now)),

  /** A file that somebody has chosen, as Base64. */
  readWhole: ({ path }: { path: string }) => readFile(path, "base64"),

  /** The whole shop as a backup file. */
  write(order: BackupOrder, say: Say): WrittenBackup {
    say("Preparing backup data and product photos...");
    const databaseFile = join(order.dataFolder, "pos.db");
    const longest = LONGEST_DOCUMENT[order.password ? "protected" : "plain"];
    const photoRoom = Math.max(0, Math.min(MOST_PHOTOS, longest - statSync(databaseFile).size));
    say(order.password ? "Encrypting and writing backup file..." : "Writing and verifying backup file...");
    const lost: string[] = [];
    const written = writeBackupFile(
      { ...order, photoFolder: join(order.dataFolder, "media"), photoRoom },
      (photos) => shopDocument(databaseFile, photos, order, (product) => lost.push(product)),
      () => lost.length > 0,
    );
    removeOldBackups(order.folder, written.path, order.madeAt, order);
    return lost.length > 0 ? { ...written, lostPhotos: lost.length, lostPhotosOf: lost.slice(0, NAMED) } : written;
  },

  read({ dataFolder, id, ...source }: BackupSource & { dataFolder: string; id: string }): ReadDocument & {
    state: string;
  } {
    const state = fileState(source.path);
    return { ...readBackupFile(source, dataFolder, id), state };
  },

  restore({ dataFolder, values, beside, signedIn, source, asSinglePc }: RestoreOrder): { skipped: string[] } {
    if (source.state && source.state !== fileState(source.path)) throw new Refusal(BACKUP_CHANGED);
    const inFile = new Set(Object.keys(values).filter((key) => longHistory(values[key])));
    const short = Object.fromEntries(Object.entries(values).filter(([key]) => !inFile.has(key)));
    const database = openShopDatabase(dataFolder, { signedIn });
    try {
      return database.restore(short, { ...beside, histories: historiesOf(source, inFile, asSinglePc) });
    } finally {
      database.close();
    }
  },

  uploadCopy,
  fetchCopy,

  /** For a database file that can't be compacted in steps. */
  rewrite({ dataFolder }: { dataFolder: string }): void {
    const connection = new Database(join(dataFolder, "pos.db"));
    try {
      rewriteFile(connection);
    } finally {
      connection.close();
    }
  },
};

function* historiesOf(
  source: BackupSource,
  keys: ReadonlySet<string>,
  asSinglePc = false,
): Generator<[string, Iterable<string>]> {
  for (const [key, text] of backupTexts(documentPieces(source))) {
    if (keys.has(key)) yield [key, recordTexts(text, asSinglePc)];
  }
}

function* recordTexts(list: Iterable<Buffer>, asSinglePc: boolean): Generator<string> {
  for (const element of new JsonReader(list).elements()) {
    const record = element.toString();
    yield asSinglePc ? recordAsSinglePc(record) : record;
  }
}

export type BackupTasks = typeof backupTasks;
