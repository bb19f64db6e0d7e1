import Database from "better-sqlite3";
import { EMPTIED_KEYS, isInBackup } from "../../../shared/records/storageKeys";
import type { ListKey, ValueKey } from "../../../shared/records/stored";
import { collections } from "../../database/engine/collections";
import { createHistory } from "../../database/engine/history";
import { parseOrNull, recordsOf } from "../../database/engine/jsonValues";
import { createReads } from "../../database/engine/reads";
import { createRecordReader } from "../../database/engine/records";
import { withoutCustomerBalances } from "../../database/engine/wholeSets";
import { LOG_KEY } from "../../database/families/activity";
import { CATEGORIES_KEY } from "../../database/families/catalogue";
import { createFbrQueue } from "../../database/fiscal/fbrQueue";
import { backupShop } from "./backupShop";
import { beginWhole } from "./beginWhole";
import { type PhotoPacker, withoutPhotos } from "./photos";

/**
 * What a shop has where nothing was ever stored. A backup says so: else a restore would leave what the shop has entered
 * since beside what it brings back. Option lists and templates have defaults instead, and no restore takes entries away
 * from the activity log.
 */
const EMPTY = new Map(EMPTIED_KEYS.map((key) => [key, key === "pos_day_openings" ? "{}" : "[]"]));

/**
 * What stands in the place of photos where each sale adds another mention of them, which would all take the photo along.
 * The log says at least when a photo was changed.
 */
const NO_PHOTOS = new Map<string, (name: string) => string>([
  ["pos_completed_orders" satisfies ListKey, () => ""],
  ["pos_returns" satisfies ListKey, () => ""],
  [LOG_KEY, (name) => `photo ${name.slice(0, 8)}`],
]);

export interface AboutBackup {
  madeAt: number;
  /** Copies of this PC's backups belong into Google Drive. */
  hasCopies: boolean;
}

/**
 * The document of a backup in pieces: the shop as it is now, whatever is sold while it is read. `onLostPhoto` hears of each
 * product whose photo is gone or damaged.
 */
export function* shopDocument(
  databaseFile: string,
  photos: PhotoPacker,
  { madeAt, hasCopies }: AboutBackup,
  onLostPhoto: (product: string) => void,
): Generator<Buffer> {
  const connection = new Database(databaseFile, { readonly: true });
  try {
    beginWhole(connection);
    const shop = openShopTexts(connection);
    const keys = new Set([...shop.keys(), ...EMPTY.keys()]);
    const exportedAt = new Date(madeAt).toISOString();
    const about = { version: 1, exportedAt, shop: backupShop(connection), ...(hasCopies && { hasCopies }) };
    let start = `${JSON.stringify(about, null, 2).slice(0, -2)},\n  "data": {\n`;
    for (const key of keys) {
      if (!isInBackup(key)) continue;
      yield Buffer.from(`${start}    ${JSON.stringify(key)}: "`);
      const instead = NO_PHOTOS.get(key);
      for (const stored of shop.text(key)) {
        const piece = instead ? withoutPhotos(stored, instead) : stored;
        const lost = new Set<unknown>();
        for (const packed of photos.pack(piece, (reference) => lost.add(reference))) yield insideText(packed);
        if (key === PRODUCTS_KEY && lost.size > 0) for (const name of productsShowing(lost, piece)) onLostPhoto(name);
      }
      start = '",\n';
    }
    yield Buffer.from('"\n  }\n}');
  } finally {
    connection.close();
  }
}

/** The stored keys and their texts, the longest of which come in pieces. */
function openShopTexts(connection: Database.Database) {
  const keys = connection.prepare<[], string>("SELECT key FROM storage_keys ORDER BY rowid").pluck().all();
  const hasKey = (key: string) => keys.includes(key);
  const records = createRecordReader(connection);
  const history = createHistory(connection, Date.now, hasKey, records);
  const reads = createReads(connection, hasKey, () => keys, records, history);
  const fiscal = createFbrQueue(connection, Date.now);

  return {
    keys: () => (fiscal.isEmpty() ? keys : [...keys, QUEUE_KEY]),

    *text(key: string): Generator<Buffer> {
      const entity = READ_WHOLE.has(key) || !hasKey(key) ? undefined : collections.get(key);
      if (entity) yield* records.pieces(entity, history.rowsOf(key, entity, false));
      else if (key === QUEUE_KEY) yield Buffer.from(JSON.stringify(fiscal.entries(parseOrNull(reads.get(key)))));
      else {
        const text = reads.get(key) ?? EMPTY.get(key) ?? "";
        yield Buffer.from(withoutCustomerBalances({ [key]: text })[key] ?? "");
      }
    },
  };
}

const QUEUE_KEY = "pos_fbr_queue" satisfies ValueKey;
const PRODUCTS_KEY = "pos_products" satisfies ListKey;
/** Lists that don't leave the shop as they are stored. */
const READ_WHOLE: ReadonlySet<string> = new Set([CATEGORIES_KEY, "pos_customers" satisfies ListKey]);

/** The names of the products with one of these photos. Nobody can choose that of a deleted one again. */
function productsShowing(photos: ReadonlySet<unknown>, piece: Buffer): string[] {
  const products = recordsOf(JSON.parse(`[${piece.subarray(1)}]`));
  return products.flatMap(({ image, name, deletedAt }) => (photos.has(image) && !deletedAt ? [String(name)] : []));
}

/** The bytes as they are written inside a JSON text. */
function insideText(text: Buffer): Buffer {
  const written = Buffer.allocUnsafe(text.length * 2);
  let to = 0;
  for (const byte of text) {
    if (byte < SPACE) return Buffer.from(JSON.stringify(text.toString()).slice(1, -1));
    if (byte === QUOTE || byte === BACKSLASH) written[to++] = BACKSLASH;
    written[to++] = byte;
  }
  return written.subarray(0, to);
}

const SPACE = 32;
const QUOTE = 34;
const BACKSLASH = 92;
