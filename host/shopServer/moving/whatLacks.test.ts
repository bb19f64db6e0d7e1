/*
 * Restores a small shop under different descriptions of its backup and compares the sentences that
 * whatLacks gives, in number and order, first for a fresh backup and then for an old one.
 */
import { expect, test } from "vitest";
import type { BackupShop } from "../../../shared/backup/backupDocument";
import { openTestShop } from "../../database/testShop";
import { openShopFile } from "./shopFile";
import { whatLacks } from "./whatLacks";

const EXPORTED = "2026-03-14T12:00:00.000Z";
/**
 * Copied 20 seconds before the export, which is within the usual delay and gives no sentence.
 */
const counter: BackupShop = { id: "shop", counter: "Counter 2", isServer: false, copiedAt: "2026-03-14T11:59:40.000Z" };
const NO_STAFF = /“Counter 2”\. It has no employees, salaries/;

test.each<[string, BackupShop | undefined, RegExp[]]>([
  ["without an id", undefined, [/several counters \(Counter 1, Main PC\).*connected anew.*made now on one of them/]],
  ["of a counter", counter, [NO_STAFF]],
  ["of the server PC", { ...counter, isServer: true }, []],
  ["of a counter that copied the shop still", { ...counter, copiedAt: undefined }, [NO_STAFF, /not copied the whole/]],
  [
    "of a counter without its server",
    { ...counter, copiedAt: "2026-03-13T17:00:00.000Z" },
    [NO_STAFF, /13 Mar, 10:00 pm/],
  ],
])("people read what a backup %s lacks", (_, shop, sentences) => {
  const pc = openTestShop();
  const bill = { total: 5, items: [], status: "completed", time: EXPORTED };
  // Only mirrored bills tell of other counters. They stand here in reverse, since the sentence has
  // to name them sorted.
  const bills = [
    { id: "1" },
    { id: "2", mirrored: true, counterId: "Main PC" },
    { id: "3", mirrored: true, counterId: "Counter 1" },
  ];
  pc.restore({ pos_completed_orders: JSON.stringify(bills.map((each) => ({ ...bill, ...each }))) }, { shop });
  const file = openShopFile(pc.file);
  const read = sentences.map((sentence) => expect.stringMatching(sentence));
  const made = Date.parse(EXPORTED);
  // One hour is no full day, so nothing is said about age.
  expect(whatLacks(file, EXPORTED, made + 3_600_000)).toEqual(read);
  // The stick of last month lies beside that of today.
  const old = shop ? [expect.stringMatching("21 days old")] : [];
  expect(whatLacks(file, EXPORTED, made + 21 * 24 * 3_600_000)).toEqual([...old, ...read]);
  file.close();
});
