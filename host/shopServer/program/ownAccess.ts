import { MAIN_COUNTER } from "../counters/shopCounters";
import type { ShopStore } from "../database/shopStore";
import type { SharedShop } from "../sharedShop";
import { type FirstSettings, storeFirstSettings } from "./firstSettings";

/** Who gets into the shop server from its own PC: no copy and no backup brings them along. */
export interface OwnAccess {
  owner: { id: string; username: string; passwordHash: string };
  /** The registration of this PC's counter, once it is paired. */
  counter?: { id: string; counterId: string; machineId: string; secretHash: string; series: number; openDay?: string };
  /** The tokens, as hashes, with which the owner is signed in. */
  sessions?: string[];
}

/** What the server PC knows of its shop server, for a database that knows nobody. */
export interface OwnServer extends OwnAccess, FirstSettings {}

/** Who gets in now, by a database that can be read. */
export async function ownAccessIn(store: Pick<ShopStore, "query" | "value">): Promise<OwnAccess | undefined> {
  const [owner] = await store.query<OwnAccess["owner"]>(
    `SELECT id, username, password_hash AS "passwordHash" FROM accounts
     WHERE is_admin AND NOT removed ORDER BY created_at LIMIT 1`,
  );
  const [counter] = await store.query<NonNullable<OwnAccess["counter"]>>(
    `SELECT registrations.id, counter AS "counterId", machine_id AS "machineId", secret_hash AS "secretHash", series
     FROM registrations JOIN counters ON counters.id = counter WHERE is_server AND active`,
  );
  if (counter) counter.openDay = store.value("pos_business_day", counter.counterId)?.text;
  const sessions = await store.query<{ hash: string }>("SELECT token_hash AS hash FROM sessions WHERE account = $1", [
    owner?.id,
  ]);
  return owner && { owner, counter, sessions: sessions.map(({ hash }) => hash) };
}

/**
 * Lets the owner and the counter of this PC into a shop that doesn't know them. Somebody may have made its owner already, and
 * signs in as that one then.
 */
export async function letIn(shop: SharedShop, { owner, counter, sessions = [], ...first }: OwnServer): Promise<void> {
  const isNew = !(await shop.people.hasAdmin());
  const isCounterNew = counter !== undefined && !(await shop.counters.ofServerPc());
  if (isNew) await storeFirstSettings(shop, first);
  await shop.store.change(async (turn) => {
    if (isNew) {
      await turn.query(
        `INSERT INTO accounts (id, username, password_hash, is_admin, must_change_password) VALUES ($1, $2, $3, true, false)`,
        [owner.id, owner.username, owner.passwordHash],
      );
    }
    if (isNew || isCounterNew) {
      const own = counter?.counterId ?? MAIN_COUNTER;
      await turn.query("INSERT INTO counters (id, is_server) VALUES ($1, true) ON CONFLICT DO NOTHING", [own]);
      await turn.query("UPDATE counters SET is_server = (id = $1) WHERE is_server OR id = $1", [own]);
    }
    if (!isCounterNew) return;
    const { id, counterId, machineId, secretHash, series, openDay } = counter;
    await turn.query(
      `INSERT INTO registrations (id, counter, machine_id, secret_hash, series) VALUES ($1, $2, $3, $4, $5)
       ON CONFLICT DO NOTHING`,
      [id, counterId, machineId, secretHash, series],
    );
    await turn.query("SELECT setval(pg_get_serial_sequence('registrations', 'series'), $1)", [series]);
    if (openDay) turn.setValue("pos_business_day", openDay, counterId);
    for (const token of isNew ? sessions : []) {
      await turn.query("INSERT INTO sessions (token_hash, account, registration) VALUES ($1, $2, $3)", [
        token,
        owner.id,
        id,
      ]);
    }
  });
  shop.forget();
}
