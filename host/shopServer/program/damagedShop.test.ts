/*
 * Drives a ServerProgram with a real PostgreSQL folder through damage, wrong copies and lost
 * settings, and checks which restores go through. Each test fills the shop with bills, writes
 * encrypted copies with copyShop, harms the files while the program is closed, and restores
 * through bringIn. The bill numbers tell which copy is in place, the error codes tell whether a
 * confirmation would help, and the folders beside the database show what an attempt has left
 * behind.
 */
import { randomUUID } from "node:crypto";
import { mkdirSync, readdirSync, readFileSync, renameSync, rmSync, writeFileSync } from "node:fs";
import { basename, dirname, join } from "node:path";
import { expect, onTestFinished, test, vi } from "vitest";
import { hashPassword } from "../../../shared/people/passwords";
import { temporaryFolder } from "../../database/testShop";
import type { SecretStore } from "../../desktop/types";
import { SHOP_ID } from "../copies/nameShop";
import { copyShop, restoreShop } from "../copies/shopCopy";
import { postgresHome } from "../database/postgresHome";
import type { OwnServer } from "./ownAccess";
import { ServerProgram } from "./serverProgram";

// Each test starts the database several times, which takes far longer than the usual limit.
vi.setConfig({ testTimeout: 120_000 });

const PASSWORD = "kept-apart";
const FIRST = { tax: { isCharged: false, rate: "0" }, settings: [] };
const log = { info: () => undefined, error: () => undefined };
const secrets = { available: () => false } as SecretStore;

/** A server PC whose program can be ended and started again, as after a power cut. */
async function openServer() {
  const folder = temporaryFolder();
  const { data, runAs } = postgresHome(folder);
  let program = new ServerProgram(folder, { secrets, log });
  // Closes whichever program is current at the end, as meanwhile replaces the first one.
  onTestFinished(async () => {
    await program.close();
    if (runAs) rmSync(dirname(data), { recursive: true, force: true });
  });
  await program.configureBuiltIn(8443, null);
  await program.provision("owner", "secret-1", FIRST);
  // The password differs from the provisioned secret-1 on purpose: which of the two works after a
  // restore tells whether the owner came from here or from the server's own database. The id R1 is
  // likewise recognisable later.
  const own: OwnServer = {
    ...FIRST,
    owner: { id: randomUUID(), username: "owner", passwordHash: await hashPassword("secret-2") },
    counter: { id: "R1", counterId: "Main PC", machineId: "PC", secretHash: "hash", series: 1 },
  };
  return {
    data,
    folder,
    // A function and not the value, so that tests which took it out of this object still reach the
    // new program after meanwhile.
    program: () => program,
    restore: (file: string, password = PASSWORD, confirmed?: true) =>
      program.bringIn({ own, confirmed }, ({ store }, ending) => restoreShop(store, file, password, ending)),
    async addBill(id: string) {
      // The shop is asked for anew each time, because a restore puts another store in place of the
      // one before.
      await (await program.shop()).store.change(async (turn) =>
        turn.put("pos_completed_orders", { id, time: new Date().toISOString() }, { counter: "Main PC" }),
      );
    },
    async bills() {
      const { store } = await program.shop();
      const rows = await store.query<{ id: string }>("SELECT id FROM records WHERE list = 'pos_completed_orders'");
      return rows.map(({ id }) => id).sort();
    },
    /** Ends the program, has something happen to its files, and starts it again. */
    async meanwhile(happens: () => void) {
      // The database must be down before its files are touched, or it could write over the change
      // or keep working from memory. The new program then knows only what the folder tells it, as
      // after a real restart.
      await program.close();
      happens();
      program = new ServerProgram(folder, { secrets, log });
    },
  };
}

/**
 * What lies next to the database folder, without the numbers at the end: beside a folder named
 * data, data.aside-17 gives ".aside-" and data.filling gives ".filling". The folder itself has no
 * dot after its name and is left out.
 */
const beside = (data: string) =>
  readdirSync(dirname(data))
    .filter((name) => name.startsWith(`${basename(data)}.`))
    .map((name) => name.slice(basename(data).length).replace(/\d+$/, ""));

test("a damaged shop database makes room for a good copy alone, and a kill on the way loses neither", async () => {
  const { data, program, restore, meanwhile, ...server } = await openServer();
  await server.addBill("INV-1");
  const copy = join(temporaryFolder(), "shop.kvrodb");
  await copyShop((await program().shop()).store, copy, PASSWORD);
  // A copy that lacks its last 100 bytes stands for one whose writing or copying broke off.
  writeFileSync(`${copy}.half`, readFileSync(copy).subarray(0, -100));
  await server.addBill("INV-2");

  await expect(restore(copy)).rejects.toThrow("has data already");
  // PostgreSQL reads this control file at every start and refuses to run when it is not valid.
  await meanwhile(() => writeFileSync(join(data, "global/pg_control"), Buffer.alloc(8_192)));
  await expect(program().shop()).rejects.toThrow(/is damaged and doesn't open \(.+\)/);
  // Unconfirmed, the restore only reports what is in the way. The next two are confirmed and get
  // as far as the copy itself, where a wrong password and a missing end stop them.
  await expect(restore(copy)).rejects.toMatchObject({ code: "IN_THE_WAY", message: expect.stringMatching("damaged") });
  await expect(restore(copy, "wrong-one", true)).rejects.toThrow("The password is wrong");
  await expect(restore(`${copy}.half`, PASSWORD, true)).rejects.toThrow("not complete");
  // Neither failed attempt has moved the damaged database or left a half-filled folder.
  expect(beside(data)).toEqual([]);

  await restore(copy, PASSWORD, true);
  // INV-2 was added after the copy was made, so it is only in the damaged database, which is kept
  // aside.
  expect(await server.bills()).toEqual(["INV-1"]);
  expect(beside(data)).toEqual([".aside-"]);
  const { people, counters } = await program().shop();
  expect(await people.list()).toMatchObject([{ username: "owner", isAdmin: true }]);
  expect(await counters.ofServerPc()).toMatchObject({ id: "R1", series: 1 });

  // Cut off before the old one was put aside, and after that.
  for (const isAside of [false, true]) {
    // Sets up a restore that was cut off with its new database complete but not yet in place. In
    // the first round an empty folder still holds that place, in the second nothing does; the next
    // start has to finish the move both times.
    await meanwhile(() => {
      renameSync(data, `${data}.filled`);
      if (!isAside) mkdirSync(data);
      // Half a shop from a try before that.
      mkdirSync(`${data}.filling`);
    });
    expect(await server.bills()).toEqual(["INV-1"]);
    // A set, since more than one folder may have been put aside by now. What counts is that
    // neither .filled nor .filling is left.
    expect(new Set(beside(data))).toEqual(new Set([".aside-"]));
  }

  // Whatever else is gone, an empty shop never passes for the shop.
  await meanwhile(() => rmSync(data, { recursive: true }));
  await expect(program().shop()).rejects.toThrow("its files are missing");
  await restore(copy, PASSWORD, true);
  expect(await server.bills()).toEqual(["INV-1"]);
});

test("a wrong shop makes room for the right one until somebody has entered more than what counters hand over again", async () => {
  const { data, program, restore, meanwhile, ...server } = await openServer();
  const [wrong = "", right = "", other = ""] = [1, 2, 3].map((name) => join(temporaryFolder(), `${name}.kvrodb`));
  await server.addBill("INV-1");
  await copyShop((await program().shop()).store, wrong, PASSWORD);
  await server.addBill("INV-2");
  await copyShop((await program().shop()).store, right, PASSWORD);
  // Confirming doesn't help here: the shop is sound and its bills were entered on this server, not
  // brought in by a restore.
  await expect(restore(right, PASSWORD, true)).rejects.toThrow("has data already");

  const { store } = await program().shop();
  // Gives the third copy a different shop id, so that it can be told from the other two, which
  // were made before this.
  await store.change(async (turn) => turn.setValue(SHOP_ID, "another shop", ""));
  await copyShop(store, other, PASSWORD);
  await store.query("TRUNCATE records, requests");
  // The TRUNCATE went past the store's own change, so the store has to read the database again.
  // With its records gone, the shop takes the first copy unconfirmed.
  await store.reload();
  await restore(wrong);
  await expect(restore(right)).rejects.toMatchObject({ code: "IN_THE_WAY" });
  await restore(right, PASSWORD, true);
  expect(await server.bills()).toEqual(["INV-1", "INV-2"]);
  // The owner's password is the one that this server had.
  const { people } = await program().shop();
  const { id } = (await people.list())[0] ?? { id: "" };
  await expect(people.setPassword(id, "secret-1", "secret-3")).resolves.toMatchObject({ username: "owner" });

  // It was seen only when the counters had come back.
  await server.addBill("INV-3");
  await expect(restore(right)).rejects.toMatchObject({ code: "IN_THE_WAY" });
  await expect(restore(other, PASSWORD, true)).rejects.toThrow("another shop");
  expect(await server.bills()).toEqual(["INV-1", "INV-2", "INV-3"]);
  // The bill entered since the last restore doesn't block a confirmed one, but it goes with the
  // shop that it was in.
  await restore(right, PASSWORD, true);
  expect(await server.bills()).toEqual(["INV-1", "INV-2"]);

  // Unlike the bill before, a row in requests makes even a confirmed restore end in NOT_EMPTY.
  const add = "INSERT INTO requests (id, counter, account) VALUES ('a purchase', 'Main PC', 'owner')";
  await (await program().shop()).store.query(add);
  await server.addBill("INV-3");
  await expect(restore(wrong, PASSWORD, true)).rejects.toMatchObject({ code: "NOT_EMPTY" });

  // The database opens, but not all of it can be read any more.
  const [log] = await (await program().shop()).store.query<{ path: string }>(
    "SELECT pg_relation_filepath('activity') AS path",
  );
  // The path is relative to the database folder and had to be asked for while the database was
  // still running. Only the file of this one table is overwritten, so the start itself succeeds.
  await meanwhile(() => writeFileSync(join(data, log?.path ?? ""), Buffer.alloc(8_192, 7)));
  await expect(restore(right)).rejects.toMatchObject({ code: "IN_THE_WAY", message: expect.stringMatching("damaged") });
});

test("a server PC that can't read its own settings any more takes new ones, and the shop comes back with its own counter", async () => {
  const { folder, program, restore, meanwhile, ...server } = await openServer();
  await server.addBill("INV-1");
  const copy = join(temporaryFolder(), "shop.kvrodb");
  await copyShop((await program().shop()).store, copy, PASSWORD);
  // Windows was installed anew, or the data came from another PC.
  await meanwhile(() => writeFileSync(join(folder, "settings"), "protected elsewhere"));
  expect(program().status()).toMatchObject({ configured: false, error: expect.stringContaining("Save them anew") });
  await program().configureBuiltIn(8443, null);
  await program().provision("amina", "secret-3", FIRST);
  expect(program().status()).toMatchObject({ configured: true });
  // No confirmation is needed, although the folder held a shop before its settings were lost.
  await restore(copy);
  expect(await server.bills()).toEqual(["INV-1"]);
  const { people, counters } = await program().shop();
  // The copy was made under the account owner, and the restore names an owner too, yet amina
  // stays: the people of the newly set up server outlast the restore.
  expect(await people.list()).toMatchObject([{ username: "amina", isAdmin: true }]);
  expect(await counters.ofServerPc()).toMatchObject({ id: "R1", series: 1 });
});
