// @vitest-environment jsdom

import { afterEach, expect, test, vi } from "vitest";
import type { BackupHistoryRecord } from "../../../shared/backup/backupHistory";
import type { DesktopChannel } from "../../../shared/bridge";
import type { ReadBackup } from "../../../shared/bridge/backupMethods";
import { openScreen } from "../../core/testing/openScreen";
import { Backup } from "../screen/Backup";
import { comparedRows } from "./comparedRows";

// openRestore puts a bridge on window, which outlives the screen. Left there, it would make the
// next test run as if in the desktop app with the previous answers.
afterEach(() => {
  delete window.posDesktop;
  vi.unstubAllGlobals();
});

/**
 * The ending .mrvb matters: the comparison offers its password form only for such a path.
 */
const PATH = "E:\\Backups\\pos-backup-2026-03-14-230000.mrvb";
const record: BackupHistoryRecord = {
  id: "bk_1",
  name: "pos-backup-2026-03-14-230000",
  datetime: "2026-03-14T18:00:00.000Z",
  sizeBytes: 2_000,
  destination: "Local",
  status: "Success",
  path: PATH,
};
/**
 * The answer of a bridge that could read the file. The given data is spread last, so a test can
 * replace the trade "grocery", which otherwise matches the stored shop.
 */
const shopOf = (data: Record<string, string>): ReadBackup => ({
  ok: true,
  content: JSON.stringify({ version: 1, exportedAt: "", data: { biz_type: "grocery", ...data } }),
});

/** The Backup screen of City Store, with one backup in its history. */
async function openRestore(host: Partial<DesktopChannel>, user = {}, stored = {}) {
  // Fails unless a test passes its own, so a confirmed restore stops at the safety backup.
  const runBackup = vi.fn<DesktopChannel["runBackup"]>(async () => ({ ok: false, error: "The disk is full." }));
  window.posDesktop = { runBackup, ...host };
  const screen = await openScreen(<Backup />, {
    user,
    stored: {
      biz_type: "grocery",
      biz_name: "City Store",
      pos_customers: [{ id: 1, name: "Ali" }],
      backup_history: [record],
      ...stored,
    },
  });
  // Goes through both steps: the button in the history table, then the question. The selector
  // keeps to the table because other buttons on the screen also speak of restoring.
  const pickRecord = async () => {
    await screen.press("Restore", "table button");
    await screen.press("Compare backup");
  };
  // Throws while there is no such button. The tests use this both ways: until(confirm) waits for
  // it to appear, and expect(confirm).toThrow() proves that it is absent.
  const confirm = () => screen.find<HTMLButtonElement>("button", "Confirm restore");
  return { ...screen, runBackup, pickRecord, confirm };
}

// The multiCounter user makes the shop a shared one, and the card must then say that the server's
// records stay.
test("on a PC of a shared shop nobody is told that a backup of this PC brings the shop's records back", async () => {
  const readBackup = async () => shopOf({ biz_name: "City Store" });
  const { pickRecord, confirm, texts, until } = await openRestore({ readBackup }, { multiCounter: true });
  await pickRecord();
  await until(confirm);
  expect(texts("[role=dialog]").join()).toContain("they stay as they are there");
});

test("another shop's backup comes in only by its name, and never without a safety backup", async () => {
  // Sales in the form of a long history: the row count stands in the text itself, so 330000 can be
  // shown without a list of sales.
  const sales = JSON.stringify({ inFile: "file-1", rows: 330_000 });
  const readBackup = async () => shopOf({ biz_name: "Main Store", pos_customers: "[]", pos_completed_orders: sales });
  const { pickRecord, confirm, type, press, texts, until, runBackup, shop } = await openRestore({ readBackup });
  await pickRecord();
  await until(confirm);
  const rows = texts("[role=dialog] tbody tr");
  // Title, current value and backup value run together in the text of a row: "Customers10" is 1
  // customer here and 0 in the backup.
  expect(rows).toEqual(expect.arrayContaining(["Shop nameCity StoreMain Store", "Customers10", "Sales0330000"]));
  // Only the capitals differ, and that is enough to keep the button disabled.
  await type("Name of the backup's shop", "main store");
  expect(confirm().disabled).toBe(true);
  await type("Name of the backup's shop", "Main Store");
  await press("Confirm restore");
  expect(runBackup).toHaveBeenCalled();
  expect(texts("[role=alert]")).toEqual(["The disk is full."]);
  // The backup has no customers, so the one still stored shows that the failed safety backup
  // stopped the restore before anything was replaced.
  expect(shop.value("pos_customers")).toHaveLength(1);
});

// The names are equal and only the phone differs. The name still has to be typed, and the hint
// speaks of another address or phone instead of a different shop.
test("a branch with the same name counts as another shop", async () => {
  const readBackup = async () => shopOf({ biz_name: "City Store", biz_phone: "0300-7654321" });
  const { pickRecord, confirm, type, texts, until } = await openRestore(
    { readBackup },
    {},
    { biz_phone: "021-1234567" },
  );
  await pickRecord();
  await until(confirm);
  expect(confirm().disabled).toBe(true);
  expect(texts("[role=dialog]").join()).toContain("Another address or phone: type City Store");
  await type("Name of the backup's shop", "City Store");
  expect(confirm().disabled).toBe(false);
});

test("a protected backup opens with its own password, and nothing is offered before", async () => {
  const readBackup = async (_path: string, password: string): Promise<ReadBackup> =>
    password === "secret-1"
      ? shopOf({ biz_name: " CITY store" })
      : { ok: false, code: "invalid_password", message: "" };
  const { pickRecord, confirm, type, press, texts, until } = await openRestore({ readBackup });
  await pickRecord();
  expect(texts("[role=dialog] p")).toContain("Incorrect backup password.");
  expect(confirm).toThrow();
  await press("Cancel");

  await pickRecord();
  // The field is found by its place in the card and given a label of its own, so that type, which
  // looks fields up by label, reaches this one.
  const passwordOfCard = () => document.querySelector("[role=dialog] input") as HTMLInputElement;
  passwordOfCard().setAttribute("aria-label", "The backup's own");
  await type("The backup's own", "wrong");
  await press("Open encrypted backup");
  expect(texts("[role=alert]")).toEqual(["The backup password is incorrect or the file cannot be read."]);
  await type("The backup's own", "secret-1");
  await press("Open encrypted backup");
  await until(confirm);
  // Enabled at once, because for the same shop there is no name to type.
  expect(confirm().disabled).toBe(false);
});

test.each<[string, ReadBackup, string]>([
  ["of another trade", shopOf({ biz_type: "garments" }), "The backup business type must match this shop."],
  ["that is something else", { ok: true, content: "{}" }, "Failed to parse backup file"],
  ["that is gone", { ok: false, code: "read_failed", message: "" }, `It may have been moved or deleted: ${PATH}`],
])("a backup %s can't be restored", async (_, answer, reason) => {
  const { pickRecord, confirm, texts, until } = await openRestore({ readBackup: async () => answer });
  await pickRecord();
  // Looks for a part of the sentence only, since the reason can stand within a longer text.
  await until(() => expect(texts("[role=dialog] p")).toContainEqual(expect.stringContaining(reason)));
  expect(confirm).toThrow();
});

test("nobody is asked for the password of a backup that was copied by half", async () => {
  const answer: ReadBackup = { ok: false, code: "incomplete", message: "" };
  const { pickRecord, texts, until } = await openRestore({ readBackup: async () => answer });
  await pickRecord();
  const reason = "This backup file is not complete. Take another copy of it, or another backup.";
  await until(() => expect(texts("[role=dialog] p")).toContain(reason));
  // The path ends in .mrvb, so the password form would be there if the opened backup still carried
  // its path.
  expect(document.querySelector("[role=dialog] input")).toBeNull();
});

test("a card that was closed stays closed when the file has been read at last", async () => {
  // Replaced by the resolve function of the pending read, so the test itself decides when the file
  // has been read: here, after Cancel.
  let answer = (_: ReadBackup) => {};
  const readBackup = () => new Promise<ReadBackup>((resolve) => (answer = resolve));
  const { pickRecord, press, texts, until } = await openRestore({ readBackup });
  await pickRecord();
  expect(texts("[role=dialog]")).toEqual([expect.stringContaining("Opening the backup…")]);
  await press("Cancel");
  answer(shopOf({}));
  // Gives the late answer time to reach the screen before the check that no card has opened.
  await until(() => {});
  expect(texts("[role=dialog]")).toEqual([]);
});

test("the latest copy in Google Drive is looked at like any other backup", async () => {
  // The answers come in this order, one for each call: a password is needed, an error is thrown,
  // several PCs have copies, and from then on the backup itself.
  const download = vi
    .fn<DesktopChannel["downloadLatestDriveBackup"]>()
    .mockResolvedValueOnce({ ok: false, code: "password_required" })
    .mockRejectedValueOnce(new Error("The backup password is wrong."))
    .mockResolvedValueOnce({
      ok: false,
      code: "several_pcs",
      copies: [{ id: "copy-1", madeAt: "2026-03-14T18:00:00.000Z", shopName: "City Store", pcName: "", lastBill: "" }],
    })
    .mockResolvedValue({
      ok: true,
      filename: "pos-backup-1.json",
      content: (shopOf({ biz_name: "City Store" }) as { content: string }).content,
    });
  const { press, confirm, texts, until } = await openRestore({
    driveStatus: async () => true,
    downloadLatestDriveBackup: download,
  });
  const fetchLatest = () => press("Restore Latest From Google Drive");
  await fetchLatest();
  expect(texts("[role=dialog] p")).toEqual(["Enter the backup password first, then try restore again."]);
  await press("Got it");
  await fetchLatest();
  expect(texts("[role=dialog] p")).toContain("The backup password is wrong.");
  await press("Cancel");
  await fetchLatest();
  // The empty PC name and last bill leave no trace in the label, only shop and date.
  expect(texts("[role=dialog] label")).toEqual(["City Store14 Mar 2026, 11:00 PM"]);
  await press("Compare backup");
  await until(confirm);
  // The fourth call must carry the id of the copy that was chosen in the card.
  expect(download).toHaveBeenLastCalledWith("", "copy-1");
  expect(texts("[role=dialog] p")).toContain("pos-backup-1.json");
});

test("whoever has deleted goods by mistake sees which backup still has them", () => {
  // Without an argument deletedAt is undefined and JSON.stringify leaves it out, so both products
  // count. With a date the second one is deleted, which gives 1 against 2.
  const goods = (deletedAt?: string) => ({ pos_products: JSON.stringify([{ id: 1 }, { id: 2, deletedAt }]) });
  expect(comparedRows(goods("2027-01-11T04:30:23Z"), goods())).toContainEqual({
    title: "Products",
    current: "1",
    backup: "2",
  });
});
