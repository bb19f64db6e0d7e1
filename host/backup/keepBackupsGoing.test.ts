/*
 * Runs the backup schedule against a shop whose clock the tests set by hand. `openAt` opens the
 * shop at a given moment, and each `look` moves the clock, lets `makeDueBackup` decide once and
 * answers how many backup files there are. The first tests cover a clock that is right: missed
 * times, changed schedules, failures and misleading records. The later ones cover a PC that starts
 * in 2015 after each power cut, where business dates and bills have to tell what the clock can't.
 */
import { expect, onTestFinished, test, vi } from "vitest";
import type { BackupScheduleConfig } from "../../shared/bridge/backupMethods";
import { readList } from "../database/testShop";
import { isBackupOverdue, keepBackupsGoing, makeDueBackup, setSchedule } from "./keepBackupsGoing";
import { backupSettings, runBackup } from "./runBackup";
import { openShopWithBackups } from "./testBackups";

// Vitest lifts this above the imports, so the modules under test get the replacement as well.
vi.mock("./runTask", () => import("./testTasks"));

/**
 * All times are those of a day in March 2026 at UTC+5, so "10T23:00" is stored as 18:00 UTC.
 */
const at = (time: string) => Date.parse(`2026-03-${time}:00+05:00`);
const nightly: BackupScheduleConfig = {
  mode: "daily",
  time: "23:00",
  times: ["23:00"],
  days: [],
  date: "1",
  folder: "",
  encrypt: false,
  keepCount: "3",
};

async function openAt(now: string, config?: Partial<BackupScheduleConfig>) {
  const shop = await openShopWithBackups();
  const { context, time, files } = shop;
  // Has to come before `setSchedule`, which judges by this clock what was missed.
  time.now = at(now);
  const history = () => readList(context.database, "backup_history") ?? [];
  // A backup that is already due is begun here, but nobody waits for it: tests that pass a config
  // poll for its file before they go on.
  if (config) setSchedule(context, { ...nightly, ...config });
  const look = async (later: string) => {
    time.now = at(later);
    await makeDueBackup(context);
    return files().length;
  };
  return { ...shop, history, look };
}

test("one backup makes up for all the nights on which the PC was off", async () => {
  const { context, look, history, files } = await openAt("10T08:00");
  context.database.setMany({ backup_daily_enabled: "true", backup_daily_times: '["23:00"]' });
  expect(await look("10T08:00")).toBe(1);
  expect(history()).toMatchObject([{ status: "Success", destination: "Local", datetime: "2026-03-10T03:00:00.000Z" }]);
  expect(files()).toEqual([`${history()[0].name}.json`]);

  for (const later of ["10T08:01", "10T22:59"]) expect(await look(later), later).toBe(1);
  expect(await look("10T23:00")).toBe(2);
  expect(await look("10T23:01")).toBe(2);
  // The nights of the 11th, 12th and 13th were missed, and one file makes up for all three.
  expect(await look("14T09:30")).toBe(3);
});

test("a new schedule starts with what was missed, and ends with the one before", async () => {
  // At 15:00 both times have passed, and still only one backup is made.
  const { context, files, look } = await openAt("10T15:00", { times: ["11:00", "14:00"] });
  await expect.poll(() => files()).toHaveLength(1);
  setSchedule(context, { ...nightly, mode: "off" });
  expect(await look("11T15:00")).toBe(1);
  // A weekly schedule without a day is never due.
  setSchedule(context, { ...nightly, mode: "weekly", days: [] });
  expect(await look("12T15:00")).toBe(1);
});

test("a copy from before an import is not the backup of the day", async () => {
  const { context, look, history } = await openAt("10T23:30");
  // 18:10 UTC is 23:10 in the shop, so this copy is later than the time due at 23:00 and would
  // hide it if it counted as a backup.
  const copy = { id: "bk_1", name: "pos-backup-1 (before data import)", datetime: "2026-03-10T18:10:00.000Z" };
  context.database.setMany({
    backup_daily_enabled: "true",
    backup_keep_count: "1",
    backup_history: JSON.stringify([{ ...copy, status: "Success" }]),
  });
  expect(await look("10T23:30")).toBe(1);
  expect(await look("10T23:31")).toBe(1);
  // The copy stays in the list although only one backup is to be kept.
  expect(history()).toMatchObject([{ status: "Success" }, copy]);
});

test("a record from the future doesn't end the backups", async () => {
  const { context, look } = await openAt("10T23:00");
  // Compared by its date alone, this record would be later than any time due for years.
  context.database.setMany({
    backup_daily_enabled: "true",
    backup_history: JSON.stringify([{ id: "bk_1", datetime: "2035-01-01T00:00:00.000Z", status: "Success" }]),
  });
  expect(await look("10T23:00")).toBe(1);
});

test("a backup that fails is noted, and tried again at the next time", async () => {
  const { context, look, history } = await openAt("10T22:00");
  context.database.setMany({ backup_daily_enabled: "true", backup_encrypt: "true", backup_keep_count: "2" });
  // No password is set, so encryption fails on each of the three evenings. 23:01 lies between two
  // due times and must not bring another try.
  for (const time of ["10T23:00", "10T23:01", "11T23:00", "12T23:00"]) expect(await look(time), time).toBe(0);
  // Two records are left of three failed evenings, in line with the keep count of 2.
  expect(history()).toMatchObject([
    { status: "Failed", datetime: "2026-03-12T18:00:00.000Z", sizeBytes: 0 },
    { status: "Failed", name: expect.stringMatching(/^Scheduled backup failed: Encryption is turned on but/) },
  ]);
});

/** The battery is dead: each start begins at the same moment of 2015. */
const AFTER_POWER_CUT = Date.parse("2015-01-01T00:02:00+05:00");

test("while the clock begins anew at each start, each business date gets one backup, named after it", async () => {
  const { context, time, files, look } = await openAt("10T23:00", { times: ["23:00"] });
  const { database } = context;
  await expect.poll(() => files()).toHaveLength(1);
  // Sets the clock to so many milliseconds after a start in 2015 and answers the name of the last
  // file, since here the name matters more than the count.
  const lookNow = async (afterStart: number) => {
    time.now = AFTER_POWER_CUT + afterStart;
    await makeDueBackup(context);
    return files().at(-1);
  };
  // Closes a business date as the shop stores it, the newest close in front. `closedAt` takes the
  // clock as it is, so it may say 2015 while the dates go on in 2026.
  const close = (date: string, next: string) => {
    const stored = readList(database, "pos_day_closes") ?? [];
    const closedAt = new Date(time.now).toISOString();
    database.setMany({
      pos_day_closes: JSON.stringify([{ id: date, date, closedAt, nextBusinessDate: next }, ...stored]),
      pos_business_day: JSON.stringify(next),
    });
  };
  close("2026-03-10", "2026-03-11");
  expect(isBackupOverdue(context)).toBe(false);
  time.now = AFTER_POWER_CUT;
  expect(isBackupOverdue(context)).toBe(true);
  // Even 700 minutes after the start the business date is still the 11th, so its one backup is
  // enough.
  for (const minutes of [0, 1, 700]) {
    expect(await lookNow(minutes * 60_000)).toBe("pos-backup-2026-03-11-000000.json");
  }
  // Nor does a backup that somebody makes now stand behind it.
  await runBackup(context, backupSettings(context));
  // Named one second later than the one before, so that it sorts behind it although the clock
  // stands in 2015.
  expect(files().at(-1)).toBe("pos-backup-2026-03-11-000001.json");
  expect(isBackupOverdue(context)).toBe(false);
  close("2026-03-11", "2026-03-12");
  expect(await lookNow(0)).toBe("pos-backup-2026-03-12-000000.json");
  // With the clock right again, names follow it. Five backups were made by now, and the keep count
  // of 3 leaves three files.
  expect(await look("12T23:00")).toBe(3);
  expect(files().at(-1)).toBe("pos-backup-2026-03-12-230000.json");
});

test("a bill and a backup from a month ahead stop no backup while the clock is right", async () => {
  const { context, time, files, look } = await openAt("10T15:00", { times: ["23:00"] });
  const { database } = context;
  const stored = (times: string[]) => {
    // The time serves as id too, so each bill is one of its own.
    const bill = (at: string) => ({ id: `INV-${at}`, time: at, total: 1, items: [] });
    database.patch({ pos_completed_orders: { upsert: times.map((at) => JSON.stringify(bill(at))), front: true } });
  };
  const ahead = "2026-04-10T10:00:00.000Z";
  const backup = { id: "bk_1", name: "pos-backup-2026-04-10-230000", datetime: ahead, status: "Success" };
  database.setMany({ pos_business_day: '"2026-03-10"', backup_history: JSON.stringify([backup]) });
  await expect.poll(() => files()).toHaveLength(1);
  // The newer bill lies a month ahead, the older one on the day before. Going by the newest alone,
  // a right clock would seem to be late.
  stored([ahead, "2026-03-09T10:00:00.000Z"]);
  expect(await look("10T22:59")).toBe(1);
  time.now = at("10T23:00");
  expect(isBackupOverdue(context)).toBe(true);
  expect(await look("10T23:00")).toBe(2);
  expect(files()).toContain("pos-backup-2026-03-10-230000.json");
  expect(isBackupOverdue(context)).toBe(false);

  // Without a battery it can run for some days, too: named after 2015, its backups would be removed first.
  time.now = AFTER_POWER_CUT + 2 * 24 * 60 * 60_000;
  // A bill sold under the wrong clock carries its date, which must not pass for proof that it is
  // 2015.
  stored([new Date(AFTER_POWER_CUT).toISOString()]);
  await makeDueBackup(context);
  expect(files().filter((name) => name.startsWith("pos-backup-2015"))).toEqual([]);
});

test("where nobody closes days, the next start makes one once something was sold", async () => {
  const { context, time, files, history } = await openAt("10T23:00", { times: ["23:00"] });
  const { database } = context;
  await expect.poll(() => files()).toHaveLength(1);
  const sell = (id: string, at: number) => {
    // The business date stays the same for each bill, as nobody closes the day. Only a new bill
    // can show that there is something to back up.
    const bill = { id, time: new Date(at).toISOString(), businessDate: "2026-03-10", total: 1, items: [] };
    database.patch({ pos_completed_orders: { upsert: [JSON.stringify(bill)], front: true } });
  };
  // Stands for the time since the program started, which goes on evenly whatever the clock says.
  const running = vi.spyOn(performance, "now");
  onTestFinished(() => running.mockRestore());
  // Sold an hour before the first backup, so the starts that follow find nothing new.
  sell("INV-1", at("10T22:00"));
  const start = () => {
    time.now = AFTER_POWER_CUT;
    running.mockReturnValue(0);
    keepBackupsGoing(context)();
  };
  const looks = async () => {
    await makeDueBackup(context);
    return files().length;
  };
  // On a day of power cuts.
  for (let cut = 0; cut < 3; cut += 1) {
    start();
    expect(await looks()).toBe(1);
  }
  sell("INV-2", time.now);
  // The internet may still set the clock.
  expect(await looks()).toBe(1);
  running.mockReturnValue(10 * 60_000);
  // Ten minutes after the start the clock is no longer waited for, and INV-2 gets its backup.
  expect(await looks()).toBe(2);
  sell("INV-3", time.now);
  // One backup for each such start: INV-3 has to wait for the next.
  expect(await looks()).toBe(2);
  // The first backup was made at 23:00:00 on the 10th, and this one is named a second behind it.
  expect(history()[0].name).toBe("pos-backup-2026-03-10-230001");

  // Now somebody says that the date is right, and was wrong before: then its own times count.
  database.set("pos_clock_was_ahead", JSON.stringify({ from: time.now, to: at("20T00:00") }));
  // From 00:02 on 1 January 2015 to 00:02 on the 2nd, so 23:00 has passed once and the name is
  // taken from the clock itself.
  time.now += 24 * 60 * 60_000;
  await makeDueBackup(context);
  expect(history()[0].name).toBe("pos-backup-2015-01-02-000200");
});
