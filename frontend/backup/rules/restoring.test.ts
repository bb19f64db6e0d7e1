// @vitest-environment jsdom
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import type { BackupJobOptions, BackupJobResult } from "../../../shared/bridge/backupMethods";
import { openRealShop } from "../../core/testing/realShop";
import { getHistory } from "./backupHistory";
import { importAllData } from "./importAllData";
import { restoreBackup } from "./restoreBackup";
import { takeSafetyBackup } from "./takeSafetyBackup";

/**
 * The file name in `path` is what the history record is expected to be called: "pos-backup-1",
 * followed by the reason in brackets.
 */
const written = { ok: true, path: "C:\\Backups\\pos-backup-1.json", sizeBytes: 4096, madeAt: 1 } as BackupJobResult;
const runBackup = vi.fn<(options: BackupJobOptions) => Promise<BackupJobResult>>();
const setSession = vi.fn(async () => undefined);
const reload = vi.fn();

beforeEach(() => {
  vi.clearAllMocks();
  // Set again for each test, because clearing the mocks forgets their calls but not the failing
  // answers that some tests put in.
  runBackup.mockResolvedValue(written);
  window.posDesktop = { runBackup, setSession };
  // `startAnew` ends in `location.reload()`, which has to reach a spy here instead of the page of
  // jsdom.
  vi.stubGlobal("location", { reload });
});
afterEach(() => {
  delete window.posDesktop;
  vi.unstubAllGlobals();
});

/**
 * `data` is spread last, so a test can replace the trade: `{ biz_type: "garments" }` wins over
 * "grocery".
 */
const backupOf = (data: Record<string, string>) =>
  JSON.stringify({ version: 1, exportedAt: "", data: { biz_type: "grocery", ...data } });

test("a safety backup is made with the shop's own settings and named after its reason", async () => {
  await openRealShop({ backup_encrypt: true, backup_keep_count: "2", backup_history: [{ id: "1" }, { id: "2" }] });
  await takeSafetyBackup("before restore", true);
  // The password is empty although encryption is on, since `takeSafetyBackup` passes "" whatever
  // the settings say.
  expect(runBackup.mock.lastCall).toMatchObject([{ encrypt: true, password: "", keepCount: "2" }]);
  expect(getHistory()).toMatchObject([
    { name: "pos-backup-1 (before restore)", sizeBytes: 4096 },
    { id: "1" },
    { id: "2" },
  ]);

  // The same failure has two outcomes: a required backup throws the host's sentence, while one
  // that isn't required swallows it, so the last call only has to resolve.
  runBackup.mockResolvedValue({ ok: false, error: "The disk is full." });
  await expect(takeSafetyBackup("before restore", true)).rejects.toThrow("The disk is full.");
  await takeSafetyBackup("before bulk delete");
});

test("a restore keeps this shop's name and this PC's printer, signs everybody out and loads the page anew", async () => {
  const shop = await openRealShop({ biz_type: "grocery", biz_name: "Corner", printer_receipt: "EPSON" });
  // The session refuses to end once. `startAnew` logs that and must load the page all the same.
  setSession.mockRejectedValueOnce(new Error("gone"));
  vi.spyOn(console, "error").mockImplementation(() => undefined);
  const data = { biz_name: "Old", printer_receipt: "Other", pos_customers: '[{"id":4,"name":"Ali","phone":""}]' };
  await restoreBackup(backupOf(data));
  expect([shop.text("biz_name"), shop.text("printer_receipt")]).toEqual(["Corner", "EPSON"]);
  expect(shop.value("pos_customers")).toMatchObject([{ name: "Ali" }]);
  // The reload hangs on a timer that `restoreBackup` doesn't wait for, so it is polled. No key is
  // skipped here, so the delay is 0 ms.
  await expect.poll(() => reload).toHaveBeenCalled();
  expect(setSession).toHaveBeenCalledWith(null);
});

test("without its safety backup, or from another trade, nothing is restored", async () => {
  const shop = await openRealShop({ biz_type: "grocery", pos_customers: [] });
  // The trade is checked before the safety backup is taken, which is why the host must not have
  // been called.
  await expect(restoreBackup(backupOf({ biz_type: "garments" }))).rejects.toThrow("must match this shop");
  expect(runBackup).not.toHaveBeenCalled();
  // An empty error makes `takeSafetyBackup` fall back to its own sentence.
  runBackup.mockResolvedValue({ ok: false, error: "" });
  const restored = restoreBackup(backupOf({ pos_customers: '[{"id":4,"name":"Ali"}]' }));
  await expect(restored).rejects.toThrow("Safety backup could not be saved.");
  expect(shop.value("pos_customers")).toEqual([]);
});

test("a merge knows bills that are older than those the page holds", async () => {
  const old = { id: "INV-1", time: "2019-05-01T10:00:00.000Z", total: 500, status: "returned", items: [] };
  const shop = await openRealShop({ pos_completed_orders: [old] });
  // INV-1 is stored as returned already, so the completed one from the file must be skipped and
  // not undo the return. INV-2 is new and is imported, old as it is.
  const bills = [
    { ...old, status: "completed" },
    { ...old, id: "INV-2", status: "completed", businessDate: "2019-05-01" },
  ];
  const results = await importAllData({ pos_completed_orders: JSON.stringify(bills) }, "merge", () => true);
  expect(results).toEqual([{ key: "pos_completed_orders", imported: 1, skipped: 1, failed: 0 }]);
  const stored = shop.value("pos_completed_orders") as { id: string; status: string }[];
  expect(Object.fromEntries(stored.map(({ id, status }) => [id, status]))).toEqual({
    "INV-1": "returned",
    "INV-2": "completed",
  });
  expect(setSession).not.toHaveBeenCalled();
});
