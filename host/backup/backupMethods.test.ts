/*
 * Calls the backup and compaction methods as a screen would, on test shops with real files, and
 * looks at answers, files and the backup history. Each test opens its own shop. Signing in changes
 * what the same context may do from then on, so the order of logins and calls inside a test
 * matters.
 */
import { join } from "node:path";
import { expect, test, vi } from "vitest";
import { asAdmin, asCashier } from "../access/testShop";
import type { HostContext } from "../context";
import { openTestShop, readList, temporaryFolder } from "../database/testShop";
import { sessionMethods } from "../signIn/session";
import { backupMethods, compactionMethods } from "./backupMethods";
import { noteSendsCopies } from "./drive/sendsCopies";
import { openShopWithBackups } from "./testBackups";

// Vitest moves this above the imports, so backupMethods too gets the replacement when it loads
// runTask.
vi.mock("./runTask", () => import("./testTasks"));

test("two backups never run at once, and a screen hears how its own goes on", async () => {
  const { context, folder } = await openShopWithBackups();
  const said: unknown[] = [];
  // Keeps the progress messages alone. Saving the history pushes on another channel, and that
  // would otherwise mix into the list.
  const push = (channel: string, value: unknown) => channel === "posDesktop.onBackupProgress" && said.push(value);
  const listening = { ...context, push } as HostContext;
  await sessionMethods.login(context, asAdmin);
  noteSendsCopies(context, true);
  const options = { folder, encrypt: false, keepCount: "3" };
  // Both calls start before either is awaited, so the second meets the first still at work. The
  // place in the array decides which one is refused.
  const [first, other] = await Promise.all([
    backupMethods.runBackup(listening, options),
    backupMethods.runBackup(listening, options),
  ]);
  // The refused run resolves with an answer instead of throwing, otherwise Promise.all would
  // reject and the first result would be lost.
  const refused = { ok: false, error: "A backup is already running. Please wait for it to finish." };
  expect(other).toEqual(refused);
  // Without Google Drive the backup on this PC stands all the same.
  expect(first).toMatchObject({
    ok: true,
    driveError: expect.stringMatching(/^Google Drive is not connected any more/),
  });
  // Both runs push to the same list, so a single set of messages also shows that the refused one
  // reported nothing.
  expect(said).toEqual([
    "Preparing database snapshot...",
    "Preparing backup data and product photos...",
    "Writing and verifying backup file...",
    "Uploading backup and product photos to Google Drive...",
    "Backup completed.",
  ]);
});

test("who may not make backups takes one only before an import, with the shop's own settings", async () => {
  const { context, folder, files } = await openShopWithBackups();
  const elsewhere = temporaryFolder();
  // These differ from the shop's settings on purpose: the folder in the last answer then tells
  // whose options were used.
  const options = { folder: elsewhere, encrypt: false, keepCount: "1" };
  // The rights are checked before any promise exists, so the call throws at once. The async
  // wrapper turns that into a rejection that can be awaited.
  await expect(async () => backupMethods.runBackup(context, options)).rejects.toThrow("Please sign in first.");
  await sessionMethods.login(context, asCashier);

  const path = join(folder, "pos-backup.json");
  // Functions, not results: each call has to happen inside the loop, where its refusal is caught.
  // The key names the method when an expectation fails.
  const refused: Record<string, () => unknown> = {
    runBackup: () => backupMethods.runBackup(context, options),
    readBackup: () => backupMethods.readBackup(context, path, ""),
    setBackupSchedule: () => backupMethods.setBackupSchedule(context, { mode: "off" } as never),
    backupInfo: () => backupMethods.backupInfo(context, elsewhere),
    verifyBackups: () => backupMethods.verifyBackups(context, [path]),
    revealBackup: () => backupMethods.revealBackup(context, path),
    openBackupFolder: () => backupMethods.openBackupFolder(context, folder),
    saveBackupPassword: () => backupMethods.saveBackupPassword(context, "known-to-me"),
    restoreSetupBackup: () => backupMethods.restoreSetupBackup(context, {}),
    finishRestoreReview: () => backupMethods.finishRestoreReview(context, { details: {} as never, passwords: [] }),
    databaseInfo: () => compactionMethods.databaseInfo(context),
    compactDatabase: () => compactionMethods.compactDatabase(context),
  };
  // Not all are refused for the role: restoring at setup fails because the shop is set up, and
  // finishing a review because none is pending.
  for (const [name, call] of Object.entries(refused)) {
    await expect(async () => call(), name).rejects.toThrow(
      /^Your role cannot|^Only the admin|set up already|no restored/,
    );
  }

  // A manager who may import data gets a backup without its accounts.
  context.database.setMany({
    pos_cashier_sidebar: '{"Data Import":true}',
    pos_cashier_features: '{"Data Import.create":true}',
  });
  // The cashier passed another folder, yet the backup lands in the shop's own: asAllowed replaced
  // the options.
  expect(await backupMethods.runBackup(context, options)).toMatchObject({ ok: true, folder });
  const answer = await backupMethods.readBackup(context, join(folder, files()[0] ?? ""), "");
  expect(answer).toMatchObject({ ok: true, content: expect.not.stringContaining('"users_list":') });
});

test("a restored shop is looked through before anybody signs in", async () => {
  const { context, backUp } = await openShopWithBackups();
  context.database.set("biz_name", "Karachi Store");
  const { path } = await backUp();
  const dataFolder = temporaryFolder();
  // Acts as a second PC: its data folder and database are its own, while the rest of the context
  // is shared with the first.
  const pc = { ...context, dataFolder, database: openTestShop({}, dataFolder) };
  const read = async () => {
    const answer = await backupMethods.readBackup(pc, path, "");
    return answer.ok ? JSON.parse(answer.content).data : {};
  };
  // Without this key and with an empty user list, nobody in the data could administer the shop.
  const { pos_setup_admin: _, ...withoutAdmin } = await read();
  await expect(backupMethods.restoreSetupBackup(pc, { ...withoutAdmin, users_list: "[]" })).rejects.toThrow(
    "This backup has no administrator account",
  );
  // The refused restore must not leave a review behind.
  expect(backupMethods.restoreReviewStatus(pc)).toEqual({ pending: false });
  await backupMethods.restoreSetupBackup(pc, await read());

  expect(backupMethods.restoreReviewStatus(pc)).toMatchObject({
    pending: true,
    details: { biz_name: "Karachi Store", biz_owner: "" },
    users: [
      { id: "setup-admin-1", role: "admin", username: "ayesha" },
      { id: "u-1", role: "Cashier", username: "Bilal" },
    ],
  });
  const details = { biz_name: "Karachi Store", biz_phone: "", biz_address: "Saddar", pos_admin_email: "" };
  // The owner is filled in by default, so that the later calls can fail only for their passwords.
  const finish = (passwords: { id: string; password: string }[], owner = "Ayesha") =>
    backupMethods.finishRestoreReview(pc, { details: { ...details, biz_owner: owner }, passwords });
  // A lone space counts as no owner. Each of these three refusals leaves the review open, or the
  // fourth call could not succeed. "short" has five characters, one too few.
  await expect(finish([], " ")).rejects.toThrow("Enter the shop name and owner name.");
  await expect(finish([{ id: "u-1", password: "short" }])).rejects.toThrow("New passwords need at least 6 characters");
  await expect(finish([{ id: "u-9", password: "long enough" }])).rejects.toThrow("not in the restored shop");
  await finish([{ id: "u-1", password: "for-today" }]);

  expect(backupMethods.restoreReviewStatus(pc)).toEqual({ pending: false });
  // The password is long enough and the user exists, so only the finished review can be the
  // reason.
  await expect(finish([{ id: "setup-admin-1", password: "mine-now" }])).rejects.toThrow("no restored shop");
  expect(pc.database.get("biz_address")).toBe("Saddar");
  // The administrator got no new password in the review and still signs in with the old one. The
  // cashier's new one is good only for choosing another.
  expect(await sessionMethods.login(pc, asAdmin)).toMatchObject({ role: "admin" });
  expect(await sessionMethods.login(pc, { ...asCashier, password: "for-today" })).toEqual({ mustChangePassword: true });
});

test("compacting takes a backup first and gives the room of what was removed back", async () => {
  const { context, files } = await openShopWithBackups();
  const { database } = context;
  await sessionMethods.login(context, asAdmin);
  // About 1.5 million characters of notes, enough to outweigh whatever else the database holds.
  const expenses = Array.from({ length: 3_000 }, (_, id) => ({ id, note: "x".repeat(500) }));
  // The order counts: the full list makes the database grow, then the empty one frees that room
  // without the file having to shrink by itself.
  for (const list of [expenses, []]) database.restore({ pos_expenses: JSON.stringify(list) });
  const answer = await compactionMethods.compactDatabase(context);
  if (!answer.ok) throw new Error(answer.error);
  expect(answer.after).toBeLessThan(answer.before / 2);
  expect(compactionMethods.databaseInfo(context)).toMatchObject({ bytes: answer.after, retentionDays: 30 });
  // The test makes no backup itself, so this one file comes from the compaction.
  expect(files()).toHaveLength(1);
  expect(readList(database, "backup_history")).toMatchObject([{ status: "Success" }]);
});
