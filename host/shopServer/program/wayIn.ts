import type { ShopStore } from "../database/shopStore";

/** A whole shop that was brought in, as it was then. */
export interface Arrival {
  revision: number;
  /** The counters' door was open since. */
  wasOpen: boolean;
}

export const lastRevision = ({ revisions: { shop, history } }: ShopStore): number => Math.max(shop, history);

/** Whether nothing was done with the shop since it has come in, by anybody. */
export async function isUntouched(store: ShopStore, arrival: Arrival | undefined): Promise<boolean> {
  if (!arrival) return false;
  const written = await store.query(
    "SELECT 1 FROM records WHERE revision > $1 AND id <> '' AND list <> 'pos_business_day' LIMIT 1",
    [arrival.revision],
  );
  if (written.length > 0) return false;
  // A copy has the registrations of its counters. They were here only if somebody has let them in.
  const others = await store.query(
    `SELECT 1 FROM registrations JOIN counters ON counters.id = counter WHERE active AND NOT is_server LIMIT 1`,
  );
  return !arrival.wasOpen || others.length === 0;
}

/** Fails where a part of the shop can't be read any more, though its database opens. */
export async function checkReadable(store: ShopStore): Promise<void> {
  for (const table of ["records", "requests", "activity", "accounts"]) {
    await store.query(`SELECT sum(length(${table}::text)) FROM ${table}`);
  }
}
