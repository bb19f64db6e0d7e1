import type { ListKey } from "../../../shared/records/stored";
import type { ShopStore } from "../database/shopStore";

/** A whole shop that was brought in, as it was then. */
export interface Arrival {
  revision: number;
  /** By the clock of the database. Older versions didn't note it. */
  at?: string;
  /** The counters' door was open since. */
  wasOpen: boolean;
}

/** What was done with a shop since it has come in: what counters have sent by themselves, they can send to another one too. */
export type DoneSince =
  | "nothing"
  /** Other PCs were let in, or are on their way, and have sent nothing yet. */
  | "joined"
  | "sent"
  | "entered";

/** What changes with a cash sale, and with the day closes that a counter hands over. */
const SENT: readonly ListKey[] = [
  "pos_completed_orders",
  "pos_stock_moves",
  "pos_godown_moves",
  "pos_variants",
  "pos_day_closes",
];

export async function arrivalOf(store: ShopStore): Promise<Arrival> {
  const { shop, history } = store.revisions;
  const [clock] = await store.query<{ at: string }>("SELECT clock_timestamp()::text AS at");
  return { revision: Math.max(shop, history), at: clock?.at, wasOpen: false };
}

export async function doneSince(store: ShopStore, arrival: Arrival | undefined): Promise<DoneSince> {
  if (!arrival) return "entered";
  const written = await store.query<{ list: ListKey }>(
    "SELECT DISTINCT list FROM records WHERE revision > $1 AND id <> '' AND list <> 'pos_business_day'",
    [arrival.revision],
  );
  // Whatever else people do is carried out as a request.
  const requests = await store.query("SELECT 1 FROM requests WHERE made_at > $1::timestamptz LIMIT 1", [
    arrival.at ?? "-infinity",
  ]);
  // A copy has the registrations of its counters. They were here only if somebody has let them in.
  if (written.length === 0 && (!arrival.wasOpen || (await otherPcs(store)).length === 0)) return "nothing";
  if (requests.length > 0 || !written.every(({ list }) => SENT.includes(list))) return "entered";
  return written.length === 0 ? "joined" : "sent";
}

/** The counters of a shop whose PC isn't the server's. */
export async function otherPcs(store: ShopStore): Promise<string[]> {
  const rows = await store.query<{ id: string }>(
    "SELECT counters.id FROM registrations JOIN counters ON counters.id = counter WHERE active AND NOT is_server ORDER BY series",
  );
  return rows.map(({ id }) => id);
}

/** Fails where a part of the shop can't be read any more, though its database opens. */
export async function checkReadable(store: ShopStore): Promise<void> {
  for (const table of ["records", "requests", "activity", "accounts"]) {
    await store.query(`SELECT sum(length(${table}::text)) FROM ${table}`);
  }
}
