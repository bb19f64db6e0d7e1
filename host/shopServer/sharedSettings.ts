import { readFileSync } from "node:fs";
import { extname } from "node:path";
import { OPTION_KEYS } from "../../shared/events/optionLists";
import type { StorageKey } from "../../shared/records/stored";
import type { FeedRow } from "../../shared/shopServer/feed";
import type { HostContext } from "../context";

/** Settings that are made on the server PC alone, and that receipts and screens of every counter need. */
export const SHARED_SETTINGS = [
  ...(["biz_name", "biz_owner", "biz_phone", "biz_address", "biz_currency", "biz_type"] as const),
  // After the business type: a change of it brings its own lists.
  ...Object.values(OPTION_KEYS),
  ...(["scale_barcode", "pos_setup_logo", "pos_kissan_settlements"] as const),
] satisfies readonly StorageKey[];

/** What this PC's settings say of the shop. A picture travels itself: its reference is good on this PC alone. */
export function sharedSettings({ database }: HostContext): Record<string, string> {
  const stored = SHARED_SETTINGS.map((key) => [key, database.get(key)] as const);
  const withPictures = stored.map(([key, text]) => {
    const file = text?.startsWith("pos-media://") ? database.media.resolve(text) : null;
    return [key, file ? `data:image/${extname(file).slice(1)};base64,${readFileSync(file, "base64")}` : text] as const;
  });
  return Object.fromEntries(withPictures.filter((entry): entry is [(typeof entry)[0], string] => entry[1] !== null));
}

/** Settings that are made through the shop server. A new one begins with those of its PC. */
export const FIRST_SETTINGS = [
  ...(["agri_settings", "godown_settings", "pos_customer_sales_settings"] as const),
  ...(["pos_trade_discount_enabled", "pos_trade_discount_mode"] as const),
] satisfies readonly StorageKey[];

type ShopDatabase = HostContext["database"];
const sent = new WeakMap<ShopDatabase, Readonly<Record<string, string>>>();

/** Notes what the server PC sends of its settings, before it does. */
export const noteSent = (database: ShopDatabase, values: Readonly<Record<string, string>>) =>
  sent.set(database, values);

/** They come back to it like every change of the shop, and somebody may have gone on with them here meanwhile. */
export const wasSentFromHere = (database: ShopDatabase, { key, id, data }: FeedRow): boolean =>
  id === null && data !== null && sent.get(database)?.[key] === data;
