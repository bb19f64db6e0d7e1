/*
 * Runs the backup methods and a counter's takeover against a folder on a pretend drive, and fails
 * if the host's own thread touches it through the file system. Both file modules are wrapped so
 * that calls with a path on the drive land in one shared list. Tasks are replaced by promises that
 * never settle, so what the host does before or beside them is all that can fill the list.
 */
import type * as files from "node:fs";
import { join } from "node:path";
import { expect, test, vi } from "vitest";
import type { CounterState } from "../../shared/shopServer/operations";
import { asAdmin, openTestShop } from "../access/testShop";
import type { ServerLink } from "../counter/serverLink";
import { takeOver } from "../counter/takeOver";
import { sessionMethods } from "../signIn/session";
import { backupMethods } from "./backupMethods";

const DRIVE = "/network-drive";
/**
 * Hoisted because the mock factories run before the module's ordinary constants exist; for the
 * same reason the watcher spells the drive's path out instead of using `DRIVE`.
 */
const looks = vi.hoisted((): string[] => []);

/** The same module, which notes whoever looks into the drive. */
const watched = vi.hoisted(() => <Module extends object>(module: Module): Module => {
  const watch = (name: string, call: unknown) => {
    // Capitalised exports such as `Stats` are classes, and an arrow function around them could not
    // be called with `new`.
    if (typeof call !== "function" || /^[A-Z]/.test(name)) return call;
    return (...given: unknown[]) => {
      if (String(given[0]).startsWith("/network-drive")) looks.push(`${name} ${given[0]}`);
      return call(...given);
    };
  };
  return Object.fromEntries(Object.entries(module).map(([name, call]) => [name, watch(name, call)])) as Module;
});
vi.mock("node:fs", async (original) => watched(await original<typeof files>()));
// Needs its own mock: the `promises` object inside `node:fs` is no function, so the watcher hands
// it on unwrapped.
vi.mock("node:fs/promises", async (original) => watched(await original<typeof files.promises>()));
// As the processes of tasks are that the drive holds.
vi.mock("./runTask", () => ({ runTask: () => new Promise(() => {}) }));

test("the host itself never looks into the folder of the backups: a drive that doesn't answer would hold the till", async () => {
  const { context } = await openTestShop();
  const folder = join(DRIVE, "Backups");
  const path = join(folder, "pos-backup-2026-03-14-230000.json");
  await sessionMethods.login(context, asAdmin);
  const options = { folder, encrypt: false, keepCount: "3" };
  // A counter that was interrupted while it took a restored shop over.
  const { keepNote } = context.database.queries.counterWork;
  const restored = { shop: "ours", restored: "today" };
  keepNote("origin", { shop: "ours" });
  keepNote("state", restored as CounterState);
  keepNote("savedBefore", { ...restored, backup: path });
  const calls: Record<string, () => unknown> = {
    backupInfo: () => backupMethods.backupInfo(context, folder),
    verifyBackups: () => backupMethods.verifyBackups(context, [path]),
    revealBackup: () => backupMethods.revealBackup(context, path),
    openBackupFolder: () => backupMethods.openBackupFolder(context, folder),
    readBackup: () => backupMethods.readBackup(context, path, ""),
    runBackup: () => backupMethods.runBackup(context, options),
    takeOver: () => takeOver(context, {} as ServerLink).catch(() => undefined),
  };
  for (const [name, call] of Object.entries(calls)) {
    // Not awaited, since a call that waits for a task would never return.
    void call();
    // Gives steps that follow an await time to reach the disk before the list is checked.
    await new Promise((done) => setTimeout(done, 50));
    expect(looks, name).toEqual([]);
  }
});
