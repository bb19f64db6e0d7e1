/*
 * Starts a real server in a folder whose name is full of shell characters, then checks by its own
 * answer and by a missing file that the name stayed plain text.
 */
import { existsSync, rmSync } from "node:fs";
import { basename, dirname, join } from "node:path";
import pg from "pg";
import { expect, onTestFinished, test } from "vitest";
import { temporaryFolder } from "../../database/testShop";
import { BuiltInPostgres } from "./builtInPostgres";
import { postgresHome } from "./postgresHome";

test("the name of a folder is a name alone, whatever a shell would make of it", async () => {
  const home = postgresHome(temporaryFolder());
  onTestFinished(() => home.runAs && rmSync(dirname(home.data), { recursive: true, force: true }));
  const data = join(dirname(home.data), 'Ali\'s "Shop" $(touch ran) `touch ran` $HOME \\ 100%');
  const postgres = new BuiltInPostgres({ ...home, data }, "secret", "-c fsync=off");
  const client = new pg.Client({ ...(await postgres.start()), database: "postgres" });
  await client.connect();
  const { rows } = await client.query("SHOW data_directory");
  await client.end();
  await postgres.stop();
  expect(basename(rows[0].data_directory)).toBe(basename(data));
  // `pg_ctl` runs with `programs` as its working folder, so a `touch ran` carried out by a shell
  // would leave its file here.
  expect(existsSync(join(home.programs, "ran"))).toBe(false);
});
