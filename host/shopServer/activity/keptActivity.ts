import { randomUUID } from "node:crypto";
import type { ActivityEntry } from "../../../shared/records/activity";
import type { ActivityPage, ActivityPlace } from "../../../shared/shopServer/sharedActivity";
import { KEPT_WORKING_DAYS, SYSTEM } from "../../database/activity/activityRules";
import { RESTORED, SHOP_ID } from "../copies/nameShop";
import { MAIN_COUNTER, type Registration } from "../counters/shopCounters";
import type { ShopStore } from "../database/shopStore";
import type { StoreTurn } from "../database/storeTurn";
import { sharedEntry } from "./shopActivity";

const PAGE = 500;

/** What has come into the shop's activity log since the server PC has asked last. */
export async function activityPage(
  store: ShopStore,
  { counter }: Pick<Registration, "counter">,
  known: ActivityPlace,
): Promise<ActivityPage> {
  const origin = `${store.value(SHOP_ID)?.text} ${store.value(RESTORED)?.text}`;
  const after = known.origin === origin ? known.after : 0;
  const rows = await store.query<{ number: string; done: boolean; entry: string }>(
    "SELECT number, done, entry FROM activity WHERE number > $1 ORDER BY number LIMIT $2",
    [after, PAGE],
  );
  const entries = rows.map(({ done, entry: text }) => {
    const entry = JSON.parse(text) as ActivityEntry;
    return { entry, ...(done && entry.counter === counter && { isOwn: true as const }) };
  });
  return { entries, after: Number(rows.at(-1)?.number ?? after), origin, more: rows.length === PAGE };
}

const WHOLE_SHOP = {
  "brought in": { action: "universal-import", entity: "shop" },
  "brought back": { action: "restore", entity: "backup" },
};

/** Notes that a whole shop has come: one entry for all of its records. `id` tells it from every other one. */
export async function logWholeShop(
  turn: StoreTurn,
  how: keyof typeof WHOLE_SHOP,
  actor = SYSTEM,
  id: string = randomUUID(),
): Promise<void> {
  const [all] = await turn.query<{ records: string }>(
    "SELECT count(*) AS records FROM records WHERE id <> '' AND data IS NOT NULL",
  );
  const newValue = { name: `Whole shop ${how}`, records: Number(all?.records) };
  const author = { actor, counter: MAIN_COUNTER, at: new Date(), cause: id };
  const entry = sharedEntry({ ...WHOLE_SHOP[how], entityId: "", oldValue: null, newValue }, author);
  await turn.query("INSERT INTO activity (id, done, entry) VALUES ($1, false, $2)", [
    id,
    JSON.stringify({ ...entry, id }),
  ]);
}

/** It has left again, as if it had never come. */
export const forgetWholeShop = (turn: StoreTurn, id: string) => turn.query("DELETE FROM activity WHERE id = $1", [id]);

/** Ends the life of old entries as the server PC does: by the days on which people have worked since. */
export async function removeOldActivity(store: Pick<ShopStore, "query">): Promise<void> {
  await store.query(
    `DELETE FROM activity WHERE taken_at::date NOT IN
       (SELECT taken_at::date FROM activity GROUP BY 1 ORDER BY max(number) DESC LIMIT $1)`,
    [KEPT_WORKING_DAYS],
  );
}
