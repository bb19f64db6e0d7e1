import pg, { type ClientConfig } from "pg";

/** Makes the shop's own database on a server that has none yet, and answers how to reach it. */
export async function createDatabase(config: ClientConfig, name: string): Promise<ClientConfig> {
  const client = new pg.Client({ ...config, database: "postgres" });
  await client.connect();
  try {
    const { rowCount } = await client.query("SELECT 1 FROM pg_database WHERE datname = $1", [name]);
    if (!rowCount) await client.query(`CREATE DATABASE ${client.escapeIdentifier(name)}`);
    return { ...config, database: name };
  } finally {
    await client.end();
  }
}
