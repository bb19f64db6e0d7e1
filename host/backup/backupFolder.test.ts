/*
 * Checks which backups stay in the folder once a new one is written, and in which order
 * listBackups names them. The tests lay files with chosen names and times there, let backUp write
 * one or more backups, and compare what is left. Age comes from the name where it holds a date;
 * safety copies, other shops' files and the last backup with all photos have rules of their own.
 * The history in the shop's records must follow the same rules, so some tests check
 * withBackupRecord too.
 */
import { readdirSync, rmSync, utimesSync, writeFileSync } from "node:fs";
import { basename, join } from "node:path";
import { expect, test, vi } from "vitest";
import { type BackupHistoryRecord, backupRecord, withBackupRecord } from "../../shared/backup/backupHistory";
import type { BackupJobOptions } from "../../shared/bridge/backupMethods";
import { temporaryFolder } from "../database/testShop";
import { listBackups } from "./backupFolder";
import { encryptBackup } from "./envelope";
import { openShopWithBackups, photo } from "./testBackups";

vi.mock("./runTask", () => import("./testTasks"));

/** The shop's clock says 10 Mar 2026, 9 AM. Names without the time of their files lie there since that day. */
const NOW = Date.parse("2026-03-10T09:00:00+05:00");
/**
 * The name of a backup carries the time in Pakistan: NOW is 4 AM in UTC, but 090000 here.
 */
const NEW = "2026-03-10-090000";
const DAY = 24 * 60 * 60_000;
/**
 * A pair sets the time of the file as well, for cases where the name and the file disagree or the
 * name has no date.
 */
type Files = readonly (string | [name: string, fileTime: string])[];

// Each row lists what lies there and what stays, with a keep count of three and an ordinary backup
// unless it says otherwise. Safety copies have three places of their own: of three old ones and a
// new one the oldest goes, even with a keep count of one. Copies from before a restore take no
// place for a week. The one of 2 March is older, so it competes with the three safety copies and
// loses as the oldest, while the four of today and the new one stay beside them.
test.each<
  [string, { there: Files; keepCount?: string; options?: Partial<BackupJobOptions>; stays: string[]; newest?: string }]
>([
  [
    "an ordinary backup pushes out the oldest",
    {
      there: ["2026-03-07-230000", "2026-03-08-230000", "2026-03-09-230000"],
      stays: ["2026-03-08-230000", "2026-03-09-230000", NEW],
    },
  ],
  [
    "with a keep count of two",
    { there: ["2026-03-08-230000", "2026-03-09-230000"], keepCount: "2", stays: ["2026-03-09-230000", NEW] },
  ],
  [
    "with a keep count of one",
    {
      there: ["2026-03-08-230000", "2026-03-09-230000-safety"],
      keepCount: "1",
      stays: ["2026-03-09-230000-safety", NEW],
    },
  ],
  [
    "a safety copy pushes out safety copies only, whatever the keep count",
    {
      there: [
        "2026-03-09-230000",
        "2026-03-09-100000-safety",
        "2026-03-09-110000-safety",
        "2026-03-09-120000-safety-1",
      ],
      ...{ keepCount: "1", options: { isSafetyCopy: true } },
      stays: ["2026-03-09-110000-safety", "2026-03-09-120000-safety-1", "2026-03-09-230000", `${NEW}-safety`],
      newest: `${NEW}-safety`,
    },
  ],
  [
    "copies from before a restore stay for a week, and then they are like the others",
    {
      there: [
        ..."0123".split("").map((minute) => `2026-03-10-080${minute}00-safety-restore`),
        ...["2026-03-02-100000-safety-restore", "2026-03-09-100000-safety"],
        ...["2026-03-09-110000-safety", "2026-03-09-120000-safety"],
      ],
      options: { isSafetyCopy: true, isBeforeRestore: true },
      stays: [
        ..."0123".split("").map((minute) => `2026-03-10-080${minute}00-safety-restore`),
        ...["2026-03-09-100000-safety", "2026-03-09-110000-safety", "2026-03-09-120000-safety"],
        `${NEW}-safety-restore`,
      ],
      newest: `${NEW}-safety-restore`,
    },
  ],
  [
    "copying has given the oldest a new time, and the newest an old one",
    {
      there: [["2026-03-01-230000", "2026-03-10"], ["2026-03-09-230000", "2020-01-01"], "2026-03-08-230000"],
      stays: ["2026-03-08-230000", "2026-03-09-230000", NEW],
    },
  ],
  [
    "those from a clock that was a year ahead go first, the latest of them last",
    {
      there: ["2027-03-01-230000", "2027-03-02-230000", "2026-03-09-230000"],
      stays: ["2026-03-09-230000", NEW, "2027-03-02-230000"],
    },
  ],
  [
    "a name without a date goes by the time of its file",
    {
      there: [
        ["by-hand", "2026-03-09"],
        ["of-long-ago", "2020-01-01"],
        ["2026-99-99-230000", "2020-01-02"],
        "2026-03-08-230000",
      ],
      stays: ["2026-03-08-230000", NEW, "by-hand"],
    },
  ],
  [
    "of two in the same second the second is the newer one",
    { there: ["2026-03-09-230000", "2026-03-09-230000-1"], keepCount: "2", stays: ["2026-03-09-230000-1", NEW] },
  ],
])("%s", async (_, { there, keepCount = "3", options, stays, newest = NEW }) => {
  const { backUp, files, folder } = await openShopWithBackups();
  for (const file of there) {
    // Midnight in UTC is 5 AM in Pakistan, before NOW. Files without a time of their own all share
    // it, so only their names can put them in order.
    const [name, time = "2026-03-10"] = typeof file === "string" ? [file] : file;
    const path = join(folder, `pos-backup-${name}.json`);
    writeFileSync(path, "{}");
    utimesSync(path, new Date(time), new Date(time));
  }
  // It isn't named like a backup, so it must neither be removed nor take a place from one.
  writeFileSync(join(folder, "notes.json"), "{}");
  const { path } = await backUp({ keepCount, ...options });
  expect(basename(path)).toBe(`pos-backup-${newest}.json`);
  expect(files()).toEqual(["notes.json", ...stays.map((name) => `pos-backup-${name}.json`)].sort());
  // The new backup comes first even where a file from 2027 lies beside it, and its time is that of
  // the shop's clock, not of the test run.
  const [first] = await listBackups(NOW, folder);
  expect(first).toMatchObject({ name: basename(path), modifiedAt: new Date(NOW).toISOString() });
});

test("the history names each copy from before a restore for a week", () => {
  const names = ["", "before data import", ...Array(5).fill("before restore")];
  const add = (history: readonly BackupHistoryRecord[], label: string, day: number) =>
    withBackupRecord(
      history,
      backupRecord({ path: `${day}`, sizeBytes: 1, madeAt: NOW + day * DAY }, (label || undefined) as "before "),
      "3",
    );
  // The place in the list becomes the day, 0 to 0.6, and also the path by which a record is
  // recognised below.
  const history = names.reduce<BackupHistoryRecord[]>((made, label, place) => add(made, label, place / 10), []);
  // Five copies from before a restore are more than the three places, but none is a week old yet,
  // so all seven records stay.
  expect(history).toHaveLength(7);
  const week = add(history, "before data import", 7.6);
  // On day 7.6 even the copy of day 0.6 is a week old. Now the three places of the safety copies
  // go to 7.6, 0.6 and 0.5, and the ordinary backup of day 0 keeps its own.
  expect(week.map(({ path }) => path)).toEqual(["7.6", "0.6", "0.5", "0"]);
});

test("a backup that somebody has copied there goes only if it is of this shop", async () => {
  const { context, backUp, files, folder } = await openShopWithBackups();
  const data = { biz_name: "City Store", biz_address: "Saddar, Karachi", biz_phone: "0300-1234567" };
  context.database.setMany(data);
  // Capitals, double spaces and the form of the phone number make no other shop. A different name
  // or address does, even if the rest is the same.
  const copied = {
    own: { ...data, biz_name: "CITY  store", biz_phone: "+92 300 1234567" },
    "another-shop": { ...data, biz_name: "Main Store" },
    "another-branch": { ...data, biz_address: "Clifton, Karachi" },
  };
  // They all bear a date before the new backups, so age alone would let each of them go.
  const nameOf = (name: string, type = "json") => `pos-backup-2026-03-08-230000-${name}.${type}`;
  for (const [name, shop] of Object.entries(copied)) {
    writeFileSync(join(folder, nameOf(name)), JSON.stringify({ version: 1, data: shop }));
  }
  const passwords = { locked: "another-secret", "own-locked": "open-sesame" };
  for (const [name, password] of Object.entries(passwords)) {
    const envelope = encryptBackup(JSON.stringify({ version: 1, data }), password);
    writeFileSync(join(folder, nameOf(name, "mrvb")), envelope);
  }
  writeFileSync(join(folder, nameOf("half")), '{"version":1,"da');
  const made: string[] = [];
  for (let night = 0; night < 3; night += 1) {
    made.push(basename((await backUp({ encrypt: true, password: "open-sesame", keepCount: "2" })).path));
  }
  // What can't be read stays, because nobody can tell whose it is: the half document and the one
  // with another password. The own copies go, the locked one too since this shop's password opens
  // it, and so does the first of the three new backups.
  const stay = [...["another-shop", "another-branch", "half"].map((name) => nameOf(name)), nameOf("locked", "mrvb")];
  expect(files()).toEqual([...stay, ...made.slice(1)].sort());
});

test("a new PC in the wrong time zone finds the newest backup all the same", async () => {
  const folder = temporaryFolder();
  const names = ["2026-03-09-230000", "2026-03-10-083000", "2026-03-11-090000"].map(
    (time) => `pos-backup-${time}.json`,
  );
  for (const name of names) writeFileSync(join(folder, name), "{}");
  const pacific = 13 * 60 * 60_000;
  const found = await listBackups(NOW - pacific, folder);
  // The clock given here stands at 8 PM on 9 March. The first two names are 3 and 12.5 hours ahead
  // of it and still count as real, the later one first. The third is 37 hours ahead, so it is
  // taken for a wrong clock and comes last.
  expect(found.map(({ name }) => name)).toEqual([names[1], names[0], names[2]]);
});

test.each(["1", "2", "3"])(
  "while photos are lost, the last backup that has them all stays: %s kept",
  async (keepCount) => {
    const { context, backUp, folder, time, files } = await openShopWithBackups();
    const image = context.database.media.save(photo("rice"));
    context.database.set("pos_products", JSON.stringify([{ id: 1, name: "Rice", image }]));
    const names: string[] = [];
    let history: ReturnType<typeof withBackupRecord> = [];
    // Goes on by a day, so that each backup has its own date, and checks every night that the
    // history keeps exactly the files that the folder keeps.
    const nextNight = async () => {
      time.now += 24 * 60 * 60_000;
      const { path, lostPhotos } = await backUp({ keepCount });
      names.push(basename(path));
      history = withBackupRecord(
        history,
        { id: path, name: "", datetime: "", sizeBytes: 1, destination: "Local", status: "Success", lostPhotos },
        keepCount,
      );
      expect(history.map(({ id }) => basename(id)).sort()).toEqual(files());
    };
    await nextNight();
    await nextNight();
    rmSync(context.database.media.resolve(image) ?? "");
    for (let night = 0; night < 5; night += 1) await nextNight();
    expect(readdirSync(folder)).toContain(names[1]);
    // names[1] is the last backup from before the loss. It stays in addition to the newest ones
    // and takes no place from them, so two files are left with a keep count of one.
    expect(files()).toHaveLength(Number(keepCount) + 1);

    // Without a reference no photo is missing any more. The next backup is complete, and the old
    // one loses its protection.
    context.database.set("pos_products", JSON.stringify([{ id: 1, name: "Rice", image: "" }]));
    await nextNight();
    expect(files()).toEqual(names.slice(-Number(keepCount)));
  },
);

test("copies of an earlier version, which only the history tells apart, push out no backup either", async () => {
  const { context, backUp, files, folder } = await openShopWithBackups();
  const image = context.database.media.save(photo("rice"));
  context.database.set("pos_products", JSON.stringify([{ id: 1, name: "Rice", image }]));
  rmSync(context.database.media.resolve(image) ?? "");
  const [whole, copy] = ["pos-backup-2026-03-08-230000.json", "pos-backup-2026-03-09-100000.json"];
  for (const name of [whole, copy]) writeFileSync(join(folder, name), "{}");
  // The file's name doesn't say that it is a safety copy; only this record does, tied to the file
  // by its path. Taken for an ordinary backup it would have to go with a keep count of one. The
  // oldest file stays as well, because the new backup lacks the photo.
  const record = { id: "1", name: "pos-backup-2026-03-09-100000 (before data import)", lostPhotos: 1 };
  context.database.set("backup_history", JSON.stringify([{ ...record, path: join(folder, copy) }]));
  const { path } = await backUp({ keepCount: "1" });
  expect(files()).toEqual([whole, copy, basename(path)]);
});
