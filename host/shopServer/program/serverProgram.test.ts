/*
 * Runs ServerProgram against real PostgreSQL processes in temporary folders. Each test first saves
 * the database settings, then makes the owner, since provisioning needs an open database. No test
 * calls start(), so the door for counters stays closed and the actions that require a stopped
 * server go through. The waits on a database that is recovering poll instead of sleeping for a
 * fixed time.
 */
import { readFileSync, rmSync } from "node:fs";
import { dirname, join } from "node:path";
import pg from "pg";
import { expect, onTestFinished, test } from "vitest";
import { temporaryFolder } from "../../database/testShop";
import type { SecretStore } from "../../desktop/types";
import { BuiltInPostgres } from "../database/builtInPostgres";
import { postgresHome } from "../database/postgresHome";
import type { SharedShop } from "../sharedShop";
import { answered } from "./programOperations";
import { ServerProgram } from "./serverProgram";

const PASSWORD = "secret-1";
const FIRST = { tax: { isCharged: false, rate: "0" }, settings: [] };
const log = { info: () => undefined, error: () => undefined };
/**
 * Nothing but available() exists behind the cast: a call to any other method of the store would
 * throw.
 */
const secrets = { available: () => false } as SecretStore;

function openProgram(folder: string): ServerProgram {
  const program = new ServerProgram(folder, { secrets, log });
  // Runs after a failed test too. Tests that close the program themselves close it a second time
  // here.
  onTestFinished(() => program.close());
  return program;
}

/** What PostgreSQL keeps of a shop server lies elsewhere for root. */
function databaseHome(folder: string) {
  const home = postgresHome(folder);
  // Call this before openProgram: Vitest runs these callbacks in reverse order, so the program
  // lets go of its database before the folder goes.
  onTestFinished(() => home.runAs && rmSync(dirname(home.data), { recursive: true, force: true }));
  return home;
}

test("the built-in database is started again when something has ended it, and a full disk is named", async () => {
  const folder = temporaryFolder();
  const { data } = databaseHome(folder);
  const program = openProgram(folder);
  // The null says that no settings are saved yet; with any saved revision it would be refused.
  await program.configureBuiltIn(8443, null);
  await program.provision("owner", PASSWORD, FIRST);
  const { store } = await program.shop();

  // The first line of postmaster.pid is the process id of the main server process. SIGKILL leaves
  // it no chance to shut down in order.
  const [id] = readFileSync(join(data, "postmaster.pid"), "utf8").split("\n");
  process.kill(Number(id), "SIGKILL");
  // What is under way as it ends fails; whoever has asked tries again.
  const saved = async () => {
    // The store is the one from before the kill, so it has to reach the restarted database without
    // being fetched again.
    await store.change(async (turn) => turn.setValue("pos_tax_rate", "5", "Main PC")).catch(() => undefined);
    return store.value<string>("pos_tax_rate")?.text;
  };
  await expect.poll(saved, { timeout: 30_000 }).toBe("5");

  // What was saved may have been the last work of the processes that the database has left behind.
  const fillDisk = () => store.query("DO $$ BEGIN RAISE disk_full; END $$");
  // An answer can still report a lost connection at first, which is why this is polled until the
  // disk is named.
  const onFullDisk = () => answered(log, fillDisk);
  const named = { ok: false, error: expect.stringContaining("the disk of this PC is full") };
  await expect.poll(onFullDisk, { timeout: 30_000 }).toMatchObject(named);
  // The caller gets the raw database error, while the turn keeps the readable sentence for
  // status().
  await expect(program.whileStopped(fillDisk)).rejects.toThrow("disk_full");
  expect(program.status().error).toBe(
    "The shop server could not go on, because the disk of this PC is full. Free some space and try again.",
  );
});

test("whoever asks while the right shop takes the place of a wrong one gets that one, out of one database", async () => {
  const folder = temporaryFolder();
  databaseHome(folder);
  const program = openProgram(folder);
  await program.configureBuiltIn(8443, null);
  await program.provision("owner", PASSWORD, FIRST);
  const bringIn = (id: string) =>
    program.bringIn({ confirmed: true }, ({ store }) =>
      store.bringIn((_turn, rows) => rows.add("pos_products", [{ record: { id }, counter: "Main PC" }])),
    );
  await bringIn("wrong");
  const wrong = await program.shop();

  const found = new Set<SharedShop>();
  // As this PC's own counter does.
  const asking = setInterval(() => void program.shop().then((shop) => found.add(shop)), 5);
  // Without the finally, a failed bringIn would leave the timer asking after the test.
  await bringIn("right").finally(() => clearInterval(asking));
  const right = await program.shop();
  expect([...right.store.list("pos_products").keys()]).toEqual(["right"]);
  // Compares by identity: a half-filled successor, or a second opening of the same database, would
  // show up as a third shop.
  expect([...found].filter((shop) => shop !== wrong && shop !== right)).toEqual([]);
});

test("a PC that begins anew gets a shop database of its own, whatever an earlier life has left", async () => {
  const folder = temporaryFolder();
  databaseHome(folder);
  for (const owner of ["amina", "nadia"]) {
    const program = openProgram(folder);
    await program.configureBuiltIn(8443, null);
    await program.provision(owner, PASSWORD, FIRST);
    expect(await (await program.shop()).people.list()).toMatchObject([{ username: owner }]);
    await program.close();
    // Only the settings go; the database files stay. The next round therefore passes null again,
    // and its list must hold nadia without amina.
    rmSync(join(folder, "settings"));
  }
});

test("a separately installed database serves as well, and a wrong one is named", async () => {
  // Plays the separately installed server, with fsync off because its data needn't survive a
  // crash.
  const installed = new BuiltInPostgres(databaseHome(temporaryFolder()), PASSWORD, "-c fsync=off");
  const server = await installed.start();
  onTestFinished(() => installed.stop());
  const client = new pg.Client({ ...server, database: "postgres" });
  await client.connect();
  await client.query("CREATE DATABASE kavro_pos_mc_dev_books");
  await client.end();
  // A connection belongs to one database, so the table needs a second client.
  const books = new pg.Client({ ...server, database: "kavro_pos_mc_dev_books" });
  await books.connect();
  await books.query("CREATE TABLE invoices (id int)");
  await books.end();

  const right = {
    ...{ databaseName: "kavro_pos_mc_dev_shop", databasePort: server.port ?? 0, port: 8443 },
    ...{ databaseUser: String(server.user), databasePassword: PASSWORD },
  };
  const program = openProgram(temporaryFolder());
  for (const [wrong, problem] of [
    [{ databasePort: 1 }, "No database answers at port 1."],
    [{ databasePassword: "other" }, "refuses this username or password"],
    [{ databaseName: "kavro_pos_mc_dev_books" }, "belongs to another program"],
  ] as const) {
    // Settings are saved only after the database has opened, so null stays the right revision for
    // each attempt.
    await expect(program.configure({ ...right, ...wrong }, null)).rejects.toThrow(problem);
    // "stopped" shows that the problem came as a Refusal; any other error would leave "failed".
    expect(program.status()).toMatchObject({ phase: "stopped", configured: false });
  }
  await program.configure(right, null);
  await program.provision("owner", PASSWORD, FIRST);

  // Has a folder and settings of its own; the two programs share just the database.
  const second = openProgram(temporaryFolder());
  await expect(second.configure(right, null)).rejects.toThrow("Another shop server works with this database.");
  await program.close();
  await second.configure(right, null);
  // The owner stands in the database, not in the settings, so the second program finds the first
  // one's.
  await expect(second.provision("other", PASSWORD, FIRST)).rejects.toThrow("already complete");
});
