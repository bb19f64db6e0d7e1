import { sharedKeys } from "../../shared/records/storageKeys";
import type { FeedRow } from "../../shared/shopServer/feed";
import type { HostContext } from "../context";

/** Settings that are made on the server PC alone, and that receipts and screens of every counter need. */
export const SHARED_SETTINGS = sharedKeys("from the server PC");

/** What this PC's settings say of the shop. A picture travels itself: its reference is good on this PC alone. */
export function sharedSettings({ database }: Pick<HostContext, "database">): Record<string, string> {
  const stored = SHARED_SETTINGS.map((key) => [key, database.get(key)] as const);
  const withPictures = stored.map(([key, text]) => {
    return [key, text?.startsWith("pos-media://") ? (database.media.read(text) ?? text) : text] as const;
  });
  return Object.fromEntries(withPictures.filter((entry): entry is [(typeof entry)[0], string] => entry[1] !== null));
}

/** Settings that are made through the shop server. A new one begins with those of its PC. */
export const FIRST_SETTINGS = sharedKeys("with the settings");

type ShopDatabase = HostContext["database"];
const sent = new WeakMap<ShopDatabase, Readonly<Record<string, string>>>();

/** Notes what the server PC sends of its settings, before it does. */
export const noteSent = (database: ShopDatabase, values: Readonly<Record<string, string>>) =>
  sent.set(database, values);

/** They come back to it like every change of the shop, and somebody may have gone on with them here meanwhile. */
export const wasSentFromHere = (database: ShopDatabase, { key, id, data }: FeedRow): boolean =>
  id === null && data !== null && sent.get(database)?.[key] === data;
