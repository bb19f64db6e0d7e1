import { expect, test, vi } from "vitest";
import type { BackupScheduleConfig } from "../../shared/bridge/backupMethods";
import { readList } from "../database/testShop";
import { makeDueBackup, setSchedule } from "./keepBackupsGoing";
import { openShopWithBackups } from "./testBackups";

vi.mock("./runTask", () => import("./testTasks"));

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
  time.now = at(now);
  const history = () => readList(context.database, "backup_history") ?? [];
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
  expect(await look("14T09:30")).toBe(3);
});

test("a new schedule starts with what was missed, and ends with the one before", async () => {
  const { context, files, look } = await openAt("10T15:00", { times: ["11:00", "14:00"] });
  await expect.poll(() => files()).toHaveLength(1);
  setSchedule(context, { ...nightly, mode: "off" });
  expect(await look("11T15:00")).toBe(1);
  setSchedule(context, { ...nightly, mode: "weekly", days: [] });
  expect(await look("12T15:00")).toBe(1);
});

test("a copy from before an import is not the backup of the day", async () => {
  const { context, look, history } = await openAt("10T23:30");
  const copy = { id: "bk_1", name: "pos-backup-1 (before data import)", datetime: "2026-03-10T18:10:00.000Z" };
  context.database.setMany({
    backup_daily_enabled: "true",
    backup_keep_count: "1",
    backup_history: JSON.stringify([{ ...copy, status: "Success" }]),
  });
  expect(await look("10T23:30")).toBe(1);
  expect(await look("10T23:31")).toBe(1);
  expect(history()).toMatchObject([{ status: "Success" }, copy]);
});

test("a record from the future doesn't end the backups", async () => {
  const { context, look } = await openAt("10T23:00");
  context.database.setMany({
    backup_daily_enabled: "true",
    backup_history: JSON.stringify([{ id: "bk_1", datetime: "2035-01-01T00:00:00.000Z", status: "Success" }]),
  });
  expect(await look("10T23:00")).toBe(1);
});

test("a backup that fails is noted, and tried again at the next time", async () => {
  const { context, look, history } = await openAt("10T22:00");
  context.database.setMany({ backup_daily_enabled: "true", backup_encrypt: "true", backup_keep_count: "2" });
  for (const time of ["10T23:00", "10T23:01", "11T23:00", "12T23:00"]) expect(await look(time), time).toBe(0);
  expect(history()).toMatchObject([
    { status: "Failed", datetime: "2026-03-12T18:00:00.000Z", sizeBytes: 0 },
    { status: "Failed", name: expect.stringMatching(/^Scheduled backup failed: Encryption is turned on but/) },
  ]);
});
