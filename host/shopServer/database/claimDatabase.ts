import pg, { type ClientConfig } from "pg";
import { Refusal } from "../../../shared/refusal";

const LOCK_NOT_AVAILABLE = "55P03";

/**
 * Keeps every other shop server out of a database until the answered connection ends: each of them would believe what it
 * has in its own memory.
 */
export async function claimDatabase(config: ClientConfig): Promise<pg.Client> {
  const client = new pg.Client(config);
  client.on("error", () => undefined);
  try {
    await client.connect();
    // One that was just ended may still be on its way out.
    await client.query("SET lock_timeout = '5s'");
    await client.query("SELECT pg_advisory_lock(2)");
    return client;
  } catch (error) {
    await client.end();
    if ((error as pg.DatabaseError).code !== LOCK_NOT_AVAILABLE) throw error;
    throw new Refusal("Another shop server works with this database. Stop it first, or choose another name.");
  }
}
