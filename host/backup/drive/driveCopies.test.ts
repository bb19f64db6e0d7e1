/*
 * Tests the way of a backup to Google Drive and back: sending, thinning out, choosing, downloading
 * and restoring copies, and what the shop hears when that fails. The Drive is a pretended one: its
 * `files` show what has arrived, and its `instead` decides for a request which fault it meets, or
 * none. Waits end at once, and the PC's identity is a value that tests change. Between a failed
 * copy and its next try the state lies in the shop's `backup_history`, so many tests look at both
 * sides.
 */
import { readdirSync, readFileSync, rmSync } from "node:fs";
import type { IncomingMessage } from "node:http";
import { hostname } from "node:os";
import { basename, join } from "node:path";
import { expect, test, vi } from "vitest";
import { parseShopBackup } from "../../../shared/backup/backupDocument";
import { backupRecord } from "../../../shared/backup/backupHistory";
import type { BackupScheduleConfig } from "../../../shared/bridge/backupMethods";
import type { ActivityEntry } from "../../../shared/records/activity";
import { storeMethods } from "../../bridge/store/storeChannel";
import type { HostContext } from "../../context";
import { openTestShop, readList, temporaryFolder } from "../../database/testShop";
import { addToHistory } from "../backupHistory";
import { backupMethods } from "../backupMethods";
import { copyToDrive, sendWaitingCopy } from "../driveCopies";
import { resumeCopy } from "../keepBackupsGoing";
import { runBackup } from "../runBackup";
import { saveSchedule } from "../scheduleFile";
import { leaveHistoriesInFile, photo, writeWithPhotosBeside } from "../testBackups";
import { saveDriveAccount } from "./driveAccount";
import { driveMethods } from "./driveMethods";
import { sendsCopies } from "./sendsCopies";
import { openDriveShop } from "./testDriveShop";
import { breakLineAfter } from "./testLine";

vi.mock("../runTask", () => import("../testTasks"));
// Nobody waits for Google here.
vi.mock("node:timers/promises", async (actual) => ({ ...(await actual<object>()), setTimeout: async () => {} }));
/**
 * Hoisted, because vi.mock moves above the imports and its factory needs this object. The id is
 * read at each call, so a test turns into another PC by setting it. The value stays for the tests
 * that follow.
 */
const { machine } = vi.hoisted(() => ({ machine: { id: "A" } }));
vi.mock("../../access/machineId", () => ({ machineId: async () => machine.id }));

/**
 * Has to match the name that copiesFolder searches for. The folder is made before the first
 * upload, so it comes first among the files, and the tests skip it with `slice(1)` or start at
 * index 1.
 */
const FOLDER = "Merivo Backups";

async function openConnectedShop() {
  const shop = await openDriveShop();
  const { context, google } = shop;
  // Stored directly, without the browser. The e-mail must be the one that the shop is registered
  // with, as driveAccess forgets a sign-in for any other.
  saveDriveAccount(context, "shop@example.com", { access_token: "access-1", refresh_token: "refresh-1" });
  return {
    ...shop,
    latest: (password = "") => driveMethods.downloadLatestDriveBackup(context, password),
    // Leaves out the folder and the photos, which are files of their own, so the length is the
    // number of finished copies.
    copies: () => google.names().filter((name) => name.startsWith("pos-backup")),
  };
}

test("a backup is copied to Google Drive and comes back from there", async () => {
  const { context, google, backUp, latest } = await openConnectedShop();
  expect(await latest()).toEqual({ ok: false, code: "no_backups" });
  context.database.set("biz_name", "Karachi Store");
  const { path, uploaded } = await backUp();
  expect(uploaded).toBe(true);
  // Without photos beside it, a backup is a single file in Google Drive, under the name that it
  // has on this PC.
  expect(google.names()).toEqual([FOLDER, basename(path)]);
  const answer = await latest();
  expect(answer).toMatchObject({ ok: true, filename: google.names()[1] });
  expect(JSON.parse(answer.ok ? answer.content : "").data.biz_name).toBe("Karachi Store");
  // Nothing of it stays on this PC.
  expect(readdirSync(context.dataFolder).filter((name) => name.startsWith("drive-"))).toEqual([]);
});

test.each([
  ["", /\.json$/],
  ["open-sesame", /\.mrvb$/],
])("photos that lie beside a backup go along (password: %s)", async (password, ending) => {
  const { context, google, latest, folder } = await openConnectedShop();
  const { database } = context;
  const [rice, tea] = ["rice in sacks", "tea in tins"].map((name) => database.media.save(photo(name)));
  const products = [
    { id: 1, name: 'چائے \\ "Rice"', image: rice },
    { id: 2, name: "Tea", image: tea },
  ];
  const payload = JSON.stringify({ version: 1, data: { pos_products: JSON.stringify(products) } }, null, 2);
  const saved = writeWithPhotosBeside(context, folder, payload, password);
  // The file was not written by backUp, so its record has to be put into the history here before
  // the copy starts.
  addToHistory(context, { ...backupRecord(saved), copyFollows: true });
  expect(await copyToDrive(context, saved.path, password)).toEqual({ uploaded: true });
  // The photos go up first and the document last. A copy that breaks off between them leaves no
  // document that names photos which never arrived.
  expect(google.names().slice(1)).toEqual([
    ...Array(2).fill(expect.stringMatching(/^pos-photo-/)),
    expect.stringMatching(ending),
  ]);

  if (password) {
    expect(google.files.some(({ content }) => content.includes("tea in tins"))).toBe(false);
    // No password is an answer that lets the screen ask for one; a wrong password is an error.
    expect(await latest()).toEqual({ ok: false, code: "password_required" });
    await expect(latest("open-sesamee")).rejects.toThrow("The backup password is wrong.");
  }
  const photos = readdirSync(database.media.folder);
  // The list was read before this, so it still names the removed photo: the download has to put
  // that one back among the shop's photos.
  rmSync(join(database.media.folder, photos[0] ?? ""));
  const answer = await latest(password);
  expect(answer.ok && answer.content).toBe(payload);
  expect(readdirSync(database.media.folder)).toEqual(photos);

  // One photo was changed in Google Drive, and this PC has lost its own.
  for (const name of photos) rmSync(join(database.media.folder, name));
  // The names stay and the bytes change. The download has to notice this and fail as a whole,
  // without putting a photo into the shop's folder.
  for (const file of google.files) if (file.name.startsWith("pos-photo-")) file.content = Buffer.from("other");
  await expect(latest(password)).rejects.toThrow();
  expect(readdirSync(database.media.folder)).toEqual([]);
});

test("photos that have arrived before the line broke are not sent again, nor left behind by a newer backup", async () => {
  const { context, google, folder, copies } = await openConnectedShop();
  const { database } = context;
  const products = ["rice", "tea"].map((name, id) => ({ id, name, image: database.media.save(photo(name)) }));
  const payload = JSON.stringify({ version: 1, data: { pos_products: JSON.stringify(products) } });
  const photos = () => google.names().filter((name) => name.startsWith("pos-photo-"));
  const copyNew = () => {
    const saved = writeWithPhotosBeside(context, folder, payload);
    addToHistory(context, { ...backupRecord(saved), copyFollows: true });
    return copyToDrive(context, saved.path, "");
  };
  let uploads = 0;
  const breakAfter =
    (most: number) =>
    ({ method, url }: IncomingMessage) => {
      if (method === "POST" && url?.startsWith("/upload")) uploads += 1;
      return uploads > most ? "before" : undefined;
    };
  // The first photo arrives; the start of the second upload breaks the line.
  google.instead = breakAfter(1);
  await copyNew();
  const [first] = photos();
  uploads = 0;
  // Two uploads are just enough for the missing photo and the document. If the first photo were
  // sent again, the document would be a third and fail.
  google.instead = breakAfter(2);
  await sendWaitingCopy(context);
  expect([photos().length, photos()[0], copies()]).toEqual([2, first, [expect.any(String)]]);

  uploads = 0;
  google.instead = breakAfter(1);
  await copyNew();
  // The two photos of the finished copy, and one of the second backup before its line broke.
  expect(photos()).toHaveLength(3);
  google.instead = () => undefined;
  expect(await copyNew()).toEqual({ uploaded: true });
  // Two photos for each of the two finished copies. The one from the copy that broke off doesn't
  // remain as a fifth.
  expect([photos().length, copies().length]).toEqual([4, 2]);
});

test("each shop of a Google account keeps its own latest copies", async () => {
  const { context, google, backUp, copies } = await openConnectedShop();
  context.database.set("backup_keep_count", "2");
  const names = { A: "Saddar", B: "Clifton", C: "new PC" };
  for (const [id, count] of [
    ["A", 2],
    ["B", 3],
    ["A", 1],
  ] as const) {
    machine.id = id;
    context.database.set("biz_name", names[id]);
    for (let made = 0; made < count; made += 1) await backUp();
  }
  // Each PC keeps its own last two: A's first goes when its third arrives, B's first when B's
  // third does. In the order of arrival that leaves A2, B2, B3, A3.
  expect(google.files.slice(1).map(({ appProperties }) => appProperties.posInstallation)).toEqual(["A", "B", "B", "A"]);
  expect(copies()).toHaveLength(4);

  const latestShop = async (id: string, chosen?: string) => {
    machine.id = id;
    const answer = await driveMethods.downloadLatestDriveBackup(context, "", chosen);
    return answer.ok ? JSON.parse(answer.content).data.biz_name : answer;
  };
  // The newest copy of all is A's third. Going by time alone would bring Saddar here.
  expect(await latestShop("B")).toBe("Clifton");
  // A new PC can be either's.
  const offered = await latestShop("C");
  // The clock stands still during the test, so the copies of both PCs carry this same time.
  const madeAt = new Date(context.clock()).toISOString();
  const ofEach = [
    { shopName: "Saddar", madeAt },
    { shopName: "Clifton", madeAt },
  ];
  expect(offered).toMatchObject({ ok: false, code: "several_pcs", copies: ofEach });
  // An id settles what several_pcs has left open, also on a PC that has made none of the copies.
  expect(await latestShop("C", offered.copies[1].id)).toBe("Clifton");
});

test("of two PCs that send copies of one shop, the one that still sells comes first", async () => {
  const { context, backUp } = await openConnectedShop();
  context.database.set("biz_name", "Saddar");
  const sellOn = (businessDate: string) =>
    context.database.set("pos_completed_orders", JSON.stringify([{ id: businessDate, businessDate, items: [] }]));
  // The PC that stopped selling in January backs up last. Its copy is the later one to arrive, so
  // the expected order can come only from the last bill.
  for (const [id, day] of [
    ["new PC", "2026-03-14"],
    ["old PC", "2026-01-02"],
  ] as const) {
    machine.id = id;
    sellOn(day);
    await backUp();
  }
  machine.id = "C";
  // Both carry the same PC name, since just the machine id is pretended and the host name is the
  // real one.
  const copies = ["2026-03-14", "2026-01-02"].map((lastBill) => ({ shopName: "Saddar", pcName: hostname(), lastBill }));
  expect(await driveMethods.downloadLatestDriveBackup(context, "")).toMatchObject({ code: "several_pcs", copies });
});

test("another shop on this PC sends nothing to the former one's Google Drive, and removes nothing there", async () => {
  const { context, google, backUp, copies, connect } = await openConnectedShop();
  const { database } = context;
  database.setMany({ biz_name: "City Store", biz_address: "Saddar", backup_keep_count: "1" });
  const { path } = await backUp();
  const restore = (shop: Record<string, string>, shopName?: string) =>
    storeMethods.requestAsync(context, { op: "restore", entries: shop, shopName });
  // It has moved.
  expect(await restore({ biz_name: "CITY store", biz_address: "Clifton" })).toEqual({
    ok: true,
    value: { skipped: [] },
  });
  expect(await driveMethods.driveStatus(context)).toBe(true);

  const ended = { ok: true, value: { skipped: [], copiesEnded: true } };
  // The shop's name in the entries is the same as before; the name handed over beside them makes
  // it another shop.
  expect(await restore({ biz_name: "City Store" }, "Main Store")).toEqual(ended);
  expect([await driveMethods.driveStatus(context), sendsCopies(context)]).toEqual([false, false]);
  await backUp();
  // With a keep count of 1, a copy sent now would also have pushed out the former shop's.
  expect(copies()).toEqual([basename(path)]);
  expect(await connect()).toEqual({ ok: true });
  const own = await backUp();
  await backUp();
  // The second of the new shop's backups replaces its first, as the keep count says. The former
  // shop's copy doesn't count towards it, although the machine id is the same.
  expect(copies()).toEqual([basename(path), expect.not.stringMatching(basename(own.path))]);
  expect(google.files.at(-1)?.appProperties.posShop).toBe("City Store");
});

test("while photos are lost, the last copy that has them all stays", async () => {
  const { context, backUp, copies } = await openConnectedShop();
  const { database } = context;
  const image = database.media.save(photo("rice"));
  database.set("backup_keep_count", "1");
  database.set("pos_products", JSON.stringify([{ id: 1, name: "Rice", image }]));
  const backUpOnce = async () => basename((await backUp()).path);
  const whole = await backUpOnce();
  rmSync(database.media.resolve(image) ?? "");
  // With a keep count of 1, the second night's copy replaces that of the first night, but not the
  // whole one.
  for (let night = 0; night < 2; night += 1) {
    const lacking = await backUpOnce();
    expect(copies()).toEqual([whole, lacking]);
  }
  // The same photo saved again is the file that the product still refers to, so the next backup
  // lacks nothing and both earlier copies can go.
  database.media.save(photo("rice"));
  const next = await backUpOnce();
  expect(copies()).toEqual([next]);
});

test("a line that breaks again and again costs time and nothing else", async () => {
  const { context, google, backUp, latest } = await openConnectedShop();
  // Large enough that its upload and download are real work while faults keep coming.
  const note = "x".repeat(10_000_000);
  context.database.set("invoice_footer", note);
  const faults = ["before", "within", "after", { status: 503 }, { status: 429 }] as const;
  let requests = 0;
  // Requests 0, 3, 6 and so on meet a fault, the two after each go through. The counter has
  // already moved on when the fault is picked: 1/3, 4/3, 7/3, 10/3 and 13/3 cut down to 0, 1, 2, 3
  // and 4, and 16/3 begins again at 0.
  google.instead = () => (requests++ % 3 === 0 ? faults[((requests / 3) % faults.length) | 0] : undefined);
  const { path, uploaded } = await backUp();
  expect(uploaded).toBe(true);
  // After some faults Google may have done its work while the answer was lost. Trying again must
  // not make a second folder or a second copy.
  expect(google.names()).toEqual([FOLDER, basename(path)]);
  expect(google.files[1]?.content.equals(readFileSync(path))).toBe(true);
  const answer = await latest();
  expect(answer.ok && JSON.parse(answer.content).data.invoice_footer === note).toBe(true);
});

test.each([
  [
    { status: 403, body: { error: { message: "The storage quota is exceeded." } } },
    "The storage quota is exceeded.",
    true,
  ],
  [
    { status: 403, body: { error: { message: "Insufficient Authentication Scopes" } } },
    "access was not allowed",
    false,
  ],
  ["before", "can't be reached", true],
] as const)("what Google Drive has not taken is no backup there: %j", async (fault, reason, staysConnected) => {
  const { context, google, backUp, copies } = await openConnectedShop();
  // The fault hits the PUT requests alone. The upload can begin, but its content is not taken, and
  // no copy may show for it.
  google.instead = ({ method }) => (method === "PUT" ? fault : undefined);
  const result = await backUp();
  expect(result).not.toHaveProperty("uploaded");
  expect(result.driveError).toMatch(/^Google Drive upload failed: /);
  expect(result.driveError).toContain(reason);
  expect(copies()).toEqual([]);
  expect(await driveMethods.driveStatus(context)).toBe(staysConnected);
});

test("copies that have ended are told of after each backup, until they go on or nobody wants them", async () => {
  const { context, google, backUp, copies, connect } = await openConnectedShop();
  const errors = () => readList(context.database, "backup_history").map(({ driveError = "" }) => driveError);
  await backUp();
  google.isConnected = false;
  for (let day = 0; day < 3; day += 1) {
    expect((await backUp()).driveError).toMatch(/Connect .* again/);
    // Safety copies are made in between, yet they must not add entries to the history or push the
    // errors out of it.
    await backUp({ isSafetyCopy: true });
  }
  // Three entries, all with an error: the first backup, made while connected, is no longer among
  // them.
  expect(errors()).toEqual(Array(3).fill(expect.stringMatching(/Connect .* again|Only the newest/)));

  google.isConnected = true;
  expect(await connect()).toEqual({ ok: true });
  // Polled, because the waiting copy is sent in the background after the sign-in has been
  // answered.
  await expect.poll(() => readList(context.database, "backup_history")[0]).toMatchObject({ destination: "Both" });
  // The copy from before the break and that of the newest backup. Those in between are not sent
  // later.
  expect(copies()).toHaveLength(2);
  // The stored sign-in is for the former e-mail, so the next look at the status forgets it.
  context.database.set("pos_admin_email", "new@example.com");
  expect(await driveMethods.driveStatus(context)).toBe(false);
  expect((await backUp()).driveError).toMatch(/Connect it again/);

  await driveMethods.endDriveCopies(context);
  // Once the shop wants no more copies, the old errors go too, and later backups mention Google
  // Drive no more.
  expect(errors().join("")).toBe("");
  expect(await backUp()).not.toHaveProperty("driveError");
});

test("an upload on which nothing moves holds up no other backup, whose copy then follows", async () => {
  const { context, google, backUp, copies, files } = await openConnectedShop();
  breakLineAfter(200);
  google.instead = ({ method }) => (method === "PUT" ? "never" : undefined);
  // Not awaited, as it ends only with its upload. The history shows when the file is written and
  // the copy has begun; from then on the second backup can start.
  const first = backUp({ keepCount: "1" });
  await expect.poll(() => readList(context.database, "backup_history")).toMatchObject([{ copyFollows: true }]);
  const second = await backUp({ keepCount: "1" });
  expect(second.driveError).toContain("follows by itself");
  // The first is still being read.
  expect(files()).toHaveLength(2);
  google.instead = () => undefined;
  // The first backup's own call finishes its copy once the line works. The second has been
  // answered long before, so its copy is waited for in the history.
  expect(await first).toMatchObject({ uploaded: true });
  await expect.poll(copies).toContain(basename(second.path));
  await expect.poll(() => readList(context.database, "backup_history")[0]).toMatchObject({ destination: "Both" });
  // Neither the error nor the mark of a waiting copy may outlive the copies that have arrived.
  expect(JSON.stringify(readList(context.database, "backup_history"))).not.toMatch(/driveError|copyFollows/);
});

test("a copy that breaks off once there is a newer backup is not promised any more", async () => {
  const { context, google, backUp, copies } = await openConnectedShop();
  breakLineAfter(200);
  google.instead = ({ method }) => (method === "PUT" ? "never" : undefined);
  const first = backUp();
  await expect.poll(() => readList(context.database, "backup_history")).toHaveLength(1);
  await backUp();
  // Unlike in the test before, the line stays dead, so the first upload gives up. By then a newer
  // backup exists, and a later try would send just that one.
  expect((await first).driveError).toMatch(/Only the newest/);
  const errors = () => readList(context.database, "backup_history").map(({ driveError = "" }) => driveError);
  // The history has the newest first: the second backup waits for the hourly try, the first is
  // given up.
  await expect.poll(errors).toEqual([expect.stringMatching(/every hour/), expect.stringMatching(/Only the newest/)]);
  google.instead = () => undefined;
  await sendWaitingCopy(context);
  // One of two backups: the older one is not sent after all.
  expect(copies()).toHaveLength(1);
});

test("a backup whose stick was taken out before it was copied says so in words", async () => {
  const { context, google, backUp } = await openConnectedShop();
  google.instead = () => "before";
  const { path } = await backUp();
  google.instead = () => undefined;
  rmSync(path);
  await sendWaitingCopy(context);
  const [{ driveError = "" } = {}] = readList(context.database, "backup_history");
  // The whole text is compared: the code is explained in words, and the path of the file stays
  // out.
  expect(driveError).toBe("Google Drive upload failed: ENOENT (the folder was not found)");
});

test("what was cut off is tried again at the next start, then every hour, and what Google refuses is not", async () => {
  const { context, google, backUp, copies, time, files } = await openConnectedShop();
  const newest = () => readList(context.database, "backup_history")[0];
  google.instead = () => "before";
  await backUp();
  // Without its error, the record looks as if the program had ended in the middle of the copy,
  // before any outcome was noted.
  const { driveError: _, ...cutOff } = newest() ?? {};
  context.database.set("backup_history", JSON.stringify([cutOff]));
  // The start tries at once and fails, since the line is still broken. That failure begins the
  // hour.
  await resumeCopy(context);
  expect(newest()?.driveError).toMatch(/tried again every hour/);
  google.instead = () => undefined;
  // 59 minutes are too few, so nothing is sent although the line works again. The minute added
  // below completes the hour.
  time.now += 59 * 60_000;
  await resumeCopy(context);
  expect(copies()).toEqual([]);
  time.now += 60_000;
  await resumeCopy(context);
  expect(newest()).toMatchObject({ destination: "Both" });

  google.instead = () => ({ status: 403, body: { error: { message: "The storage quota is exceeded." } } });
  await backUp();
  google.instead = () => undefined;
  // A full hour, which was enough for the broken line, and Google would take the copy now. It is
  // not tried, because the last answer was a refusal.
  time.now += 60 * 60_000;
  await resumeCopy(context);
  expect(newest()?.driveError).toContain("quota");
  // One copy in Google Drive and two backup files on the PC: the refused backup itself is kept.
  expect([copies().length, files().length]).toEqual([1, 2]);
  // The log tells of each backup once.
  const log: ActivityEntry[] = readList(context.database, "pos_activity_log");
  // Two backups, two entries, however often the copy of one was tried.
  expect(log.filter(({ action }) => action === "backup")).toHaveLength(2);
});

test.each<[string, (context: HostContext) => unknown]>([
  ["a sign-in", (context) => saveDriveAccount(context, "a@example.com", { access_token: "", refresh_token: "" })],
  ["a schedule", (context) => saveSchedule(context, { mode: "daily", drive: true } as BackupScheduleConfig)],
  ["a backup", ({ database }) => database.set("backup_history", '[{"id":"bk_1","driveError":"No connection."}]')],
])("an earlier version has left %s that tells of its copies", async (_, leave) => {
  const { context } = await openDriveShop();
  const pc = { ...context, dataFolder: temporaryFolder() };
  // Has to come before `leave`: both contexts share one database, and the history written there
  // would count for this one too. The folder is the new PC's own.
  expect(sendsCopies(context)).toBe(false);
  leave(pc);
  expect(sendsCopies(pc)).toBe(true);
});

test("a sign-in that its owner has taken back is asked for again", async () => {
  const { context, google, backUp, latest } = await openConnectedShop();
  await backUp();
  google.isConnected = false;
  expect(await latest()).toEqual({ ok: false, code: "not_connected" });
  // The failed download has removed the stored sign-in, so the status is right without asking
  // Google again.
  expect(await driveMethods.driveStatus(context)).toBe(false);
});

test("the long histories of a large shop are restored from the copy", async () => {
  const { context, backUp, latest } = await openConnectedShop();
  // From here on nine sales are enough to count as a long history, which is left in the file
  // instead of being handed over.
  leaveHistoriesInFile();
  const sales = Array.from({ length: 9 }, (_, id) => ({
    id: `INV-${id}`,
    time: "2025-01-01T00:00:00Z",
    total: id,
    items: [],
  }));
  context.database.restore({ pos_completed_orders: JSON.stringify(sales) });
  await backUp();
  const answer = await latest();
  const { data } = JSON.parse(answer.ok ? answer.content : "");
  // The answer tells how many rows there are, not the sales themselves.
  expect(JSON.parse(data.pos_completed_orders)).toMatchObject({ rows: 9 });
  const dataFolder = temporaryFolder();
  const pc = { ...context, dataFolder, database: openTestShop({}, dataFolder) };
  // The entries alone could not bring the sales back. They are read from the downloaded backup,
  // which stays for this when it holds long histories.
  await backupMethods.restoreSetupBackup(pc, data);
  expect(readList(pc.database, "pos_completed_orders")).toHaveLength(9);
});

test("a shop that comes back from a file hears that its copies don't go on until Google Drive is connected", async () => {
  const { context, backUp } = await openConnectedShop();
  const { path } = await backUp();
  const dataFolder = temporaryFolder();
  const pc = { ...context, dataFolder, database: openTestShop({}, dataFolder) };
  const answer = await backupMethods.readBackup(pc, path, "");
  const { data, hasCopies } = parseShopBackup(answer.ok ? answer.content : "");
  // The new PC has no sign-in of its own. That copies were made is known from the backup alone and
  // has to be handed on here.
  await backupMethods.restoreSetupBackup(pc, data, undefined, undefined, undefined, hasCopies);
  const next = await runBackup(pc, { folder: temporaryFolder(), encrypt: false, keepCount: "3" });
  // The backup itself succeeds; the error is about the copy that did not go along.
  expect(next).toMatchObject({ ok: true, driveError: expect.stringContaining("Connect it again") });
});
