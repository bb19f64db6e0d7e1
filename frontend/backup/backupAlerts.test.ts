// @vitest-environment jsdom
import { expect, test } from "vitest";
import { openRealShop } from "../core/testing/realShop";
import { backupAlerts } from "./backupAlerts";

/**
 * One product is enough to make a shop worth a warning: without any, a missing backup raises no
 * alert.
 */
const goods = { pos_products: [{ id: 1, name: "Rice" }] };
/**
 * The newest record comes first, as backupAlerts takes the first one for the last backup. `record`
 * is spread last so that a case can override the date. The older bk_1 has no status, so it never
 * passes for a successful copy.
 */
const made = (record: object) => ({
  ...goods,
  backup_history: [{ id: "bk_2", name: "pos-backup-2", datetime: "2027-01-04T10:00:00Z", ...record }, { id: "bk_1" }],
});

test.each<[string, object, string | undefined]>([
  ["sells nothing yet", {}, undefined],
  ["was never backed up", goods, "No backup yet"],
  ["has a backup", made({ status: "Success" }), undefined],
  [
    "has one that nobody has followed up",
    made({ status: "Success", datetime: "2027-01-03T10:00:00Z" }),
    "No backup for 8 days",
  ],
  [
    "has one, and is to get the next by itself",
    { ...made({ status: "Success", datetime: "2026-01-03T10:00:00Z" }), backup_daily_enabled: "true" },
    undefined,
  ],
  [
    "has only a copy from before an import",
    { ...goods, backup_history: [{ id: "bk_1", name: "pos-backup-1 (before data import)", status: "Success" }] },
    "No backup yet",
  ],
  [
    "was backed up in vain last night, and has a copy from before an import",
    {
      ...goods,
      backup_history: [
        { id: "bk_2", name: "pos-backup-2 (before data import)", status: "Success" },
        { id: "bk_1", name: "Scheduled backup failed: The disk is full.", status: "Failed" },
      ],
    },
    "Backup failed",
  ],
  ["has lost photos", made({ status: "Success", lostPhotos: 1, lostPhotosOf: ["Rice"] }), "Last backup lacks photos"],
  ["has chosen when backups are made", { ...goods, backup_daily_enabled: "true" }, undefined],
  ["could not be backed up", made({ status: "Failed" }), "Backup failed"],
  [
    "has no copy where its owner thinks",
    made({ status: "Success", driveError: "full" }),
    "Backup is not in Google Drive",
  ],
])("a shop that %s says: %s", async (_, stored, title) => {
  // The stored data has to be in place first, because backupAlerts reads history and schedule as
  // soon as it is called, and the function it returns only adds the day.
  await openRealShop(stored);
  // From 4 January to this day it is 7 days, which is still allowed; from 3 January it is 8. The
  // whole list is compared, so a second alert would fail the case too.
  expect(backupAlerts()("2027-01-11").map((alert) => alert.title)).toEqual(title ? [title] : []);
});
