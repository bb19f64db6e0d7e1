import pg, { type ClientConfig } from "pg";
import { Refusal } from "../../../shared/refusal";

/**
 * Makes the shop's own database on a server that has none yet, and answers how to reach it. It takes every script,
 * whatever the server was installed for.
 */
export async function createDatabase(config: ClientConfig, name: string): Promise<ClientConfig> {
  const client = new pg.Client({ ...config, database: "postgres" });
  await client.connect();
  try {
    const { rows } = await client.query<{ encoding: string }>(
      "SELECT pg_encoding_to_char(encoding) AS encoding FROM pg_database WHERE datname = $1",
      [name],
    );
    const [found] = rows;
    if (found && found.encoding !== "UTF8") {
      throw new Refusal("This database can't keep Urdu names. Choose another name, and the shop makes its own.");
    }
    if (!found) {
      const form = "ENCODING 'UTF8' LC_COLLATE 'C' LC_CTYPE 'C' TEMPLATE template0";
      await client.query(`CREATE DATABASE ${client.escapeIdentifier(name)} ${form}`);
    }
    return { ...config, database: name };
  } finally {
    await client.end();
  }
}
