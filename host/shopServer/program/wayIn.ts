import type { ListKey } from "../../../shared/records/stored";
import type { ShopStore } from "../database/shopStore";

/** A whole shop that was brought in, as it was then. */
export interface Arrival {
  revision: number;
  /** By the clock of the database. Older versions didn't note it. */
  at?: string;
}

/** What was done with a shop since it has come in: what counters have sent by themselves, they can send to another one too. */
export type DoneSince = "nothing" | "sent" | "entered";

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
  return { revision: Math.max(shop, history), at: clock?.at };
}

export async function doneSince(store: ShopStore, arrival: Arrival | undefined): Promise<DoneSince> {
  if (!arrival) return "entered";
  const written = await store.query<{ list: ListKey }>(
    "SELECT DISTINCT list FROM records WHERE revision > $1 AND id <> '' AND list <> 'pos_business_day'",
    [arrival.revision],
  );
  if (written.length === 0) return "nothing";
  // Whatever else people do is carried out as a request.
  const requests = await store.query("SELECT 1 FROM requests WHERE made_at > $1::timestamptz LIMIT 1", [
    arrival.at ?? "-infinity",
  ]);
  return requests.length > 0 || !written.every(({ list }) => SENT.includes(list)) ? "entered" : "sent";
}

/** Fails where a part of the shop can't be read any more, though its database opens. */
export async function checkReadable(store: ShopStore): Promise<void> {
  for (const table of ["records", "requests", "activity", "accounts"]) {
    await store.query(`SELECT sum(length(${table}::text)) FROM ${table}`);
  }
}
