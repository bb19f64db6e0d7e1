// @vitest-environment jsdom
import { act } from "react";
import { expect, onTestFinished, test, vi } from "vitest";
import type { DesktopChannel } from "../../../shared/bridge";
import type { BackupFolderInfo, BackupJobResult, DriveSignIn } from "../../../shared/bridge/backupMethods";
import { openScreen } from "../../core/testing/openScreen";
import { Backup } from "./Backup";

/**
 * The absolute path matters here: with isAbsolute true the folder hook returns early, so it
 * neither rewrites backup_path nor adds a notice of its own to the exact lists of notices that the
 * tests compare.
 */
const FOLDER: BackupFolderInfo = {
  folder: "E:\\Backups",
  isAbsolute: true,
  writable: true,
  files: 1,
  sameDiskAsData: false,
};
/**
 * The result type is split by ok, which is why tests write "written.ok && written.path": the check
 * narrows the type before path is read. With mediaFiles at 0 the sentence about copied photos
 * stays out of the notice.
 */
const written: BackupJobResult = {
  ok: true,
  path: "E:\\Backups\\pos-backup-2026-03-14-230000.mrvb",
  folder: "E:\\Backups",
  sizeBytes: 2_000,
  madeAt: Date.parse("2026-03-14T23:00:00+05:00"),
  mediaFiles: 0,
  mediaFolder: null,
};

/** The Backup screen beside a host that answers as given. */
async function openBackups(host: Partial<DesktopChannel> = {}, options: Parameters<typeof openScreen>[1] = {}) {
  // The answers of a test are spread last, so it replaces single methods and keeps the defaults
  // for the others. The merged object is handed back so that its spies can be asserted on.
  const desktop = {
    runBackup: vi.fn(async () => written),
    backupInfo: async () => FOLDER,
    verifyBackups: async () => ({}),
    backupPasswordSet: async () => false,
    saveBackupPassword: vi.fn(async () => {}),
    setBackupSchedule: vi.fn(async () => true as const),
    driveStatus: async () => false,
    ...host,
  };
  // The host has to stand before the screen opens, because the hooks of the screen ask it as soon
  // as they run.
  window.posDesktop = desktop;
  onTestFinished(() => {
    delete window.posDesktop;
  });
  // Stored values come after the spread of the options, since options.stored would otherwise
  // replace the whole object and drop backup_path. Inside, the test's own values win, so one test
  // can still start from the path "Backups".
  const screen = await openScreen(<Backup />, {
    ...options,
    stored: { backup_path: "E:\\Backups", ...options.stored },
  });
  return { ...screen, desktop };
}

test("Backup Now goes by what stands on the screen, and tells a copy that Google Drive has not taken", async () => {
  // A result can be ok and carry a driveError at once: the local file exists, only its upload
  // failed. That turns the toast into a warning which tells both.
  const result = { ...written, driveError: "The disk there is full." };
  const { press, type, choose, desktop, notices } = await openBackups({ runBackup: vi.fn(async () => result) });
  await press("Encrypt backups with a password", "label");
  await type("Backup password", "known-to-me");
  await choose("Keep Last N Backups", "1");
  await press("Backup Now");
  // No save comes before this press, so the values can only come from the fields as they stand.
  // The count travels as the text "1", not as a number.
  expect(desktop.runBackup).toHaveBeenCalledWith({
    folder: "E:\\Backups",
    encrypt: true,
    password: "known-to-me",
    keepCount: "1",
  });
  expect(notices).toEqual([
    `Backup saved to ${written.ok && written.path}, but it was NOT uploaded to Google Drive. The disk there is full.`,
  ]);
});

test("the history tells what became of each copy", async () => {
  const made = { datetime: "2026-03-14T18:00:00.000Z", sizeBytes: 2_000, status: "Success", destination: "Local" };
  // All three records share the status "Success", so what a row says has to come from the one
  // field that differs: a copy still to follow, a failed upload, or both destinations.
  const copies = [{ copyFollows: true }, { driveError: "The disk there is full." }, { destination: "Both" }];
  const backup_history = copies.map((copy, id) => ({ ...made, id: `bk_${id}`, name: `pos-backup-${id}`, ...copy }));
  const { texts } = await openBackups({}, { stored: { backup_history } });
  // A row without one of the three phrases gives undefined here, which fails the comparison
  // instead of shortening the list.
  const said = texts("tbody tr").map((row) => /Being copied|Not uploaded|Local \+ Drive/.exec(row)?.[0]);
  expect(said).toEqual(["Being copied", "Not uploaded", "Local + Drive"]);
});

test("a backup names the products whose photos are lost", async () => {
  // Fifteen photos are lost but three products are named, so the text has to end in "12 more".
  const lost = { lostPhotos: 15, lostPhotosOf: ["Rice", "Tea", "Soap"] };
  const { press, notices } = await openBackups({ runBackup: async () => ({ ...written, ...lost }) });
  await press("Backup Now");
  const advice =
    "The photos of Rice, Tea, Soap and 12 more are lost on this PC. Choose them again in the products, or remove them there.";
  expect(notices).toEqual([`Backup saved to ${written.ok && written.path}. ${advice}`]);
});

test("a backup that failed is no backup", async () => {
  const error = "Could not write the backup to E:\\Backups: ENOSPC (the disk is full)";
  const { press, notices, shop, texts } = await openBackups({ runBackup: async () => ({ ok: false, error }) });
  await press("Backup Now");
  expect(notices).toEqual([error]);
  expect(texts("p")).toContain(error);
  // The refusal is thrown before the success path goes on, so no record of a backup may appear in
  // the history.
  expect(shop.value("backup_history")).toBeNull();
});

test("whoever may only look changes nothing", async () => {
  const may = () => false;
  const user = { id: "u-1", role: "manager" as const };
  const { press, desktop, notices, shop, texts } = await openBackups({}, { may, user });
  // The buttons can still be pressed without the right; the guard answers at the press. They are
  // pressed one after the other, so the notices come in the same order: create for the backup,
  // edit for both saves.
  for (const button of ["Backup Now", "Save Schedule", "Save Settings"]) await press(button);
  expect(notices.map((notice) => /^Your role cannot (\w+) on Backup/.exec(notice)?.[1])).toEqual([
    "create",
    "edit",
    "edit",
  ]);
  expect(desktop.runBackup).not.toHaveBeenCalled();
  expect(desktop.setBackupSchedule).not.toHaveBeenCalled();
  expect(shop.value("backup_encrypt")).toBeNull();
  expect(texts("p")).toContainEqual(expect.stringContaining("only the administrator can do it"));
});

test("the backup password goes to the host alone", async () => {
  const { press, type, desktop, notices, shop } = await openBackups();
  await press("Encrypt backups with a password", "label");
  await press("Save Settings");
  // Five characters, one fewer than the least that is accepted.
  await type("Backup password", "short");
  await press("Save Settings");
  expect(notices).toEqual([
    "Enter a password to encrypt backups, or turn encryption off.",
    "Choose a backup password of at least 6 characters.",
  ]);
  // Both refused saves must leave the switch unstored as well, or backups would count as encrypted
  // without a password that the host knows.
  expect(shop.value("backup_encrypt")).toBeNull();

  await type("Backup password", "known-to-me");
  await press("Save Settings");
  expect(desktop.saveBackupPassword).toHaveBeenLastCalledWith("known-to-me");
  expect(shop.value("backup_encrypt")).toBe(true);
  await press("Encrypt backups with a password", "label");
  // After a save the same button reads "Saved!", so the second save has to find it under that
  // label.
  await press("Saved!");
  expect(desktop.saveBackupPassword).toHaveBeenLastCalledWith("");
});

test("only a schedule that the host goes by is stored", async () => {
  // The first save is refused by the host and each later one accepted, so the same schedule can be
  // tried twice.
  const setBackupSchedule = vi.fn().mockRejectedValueOnce(new Error("The disk is full.")).mockResolvedValue(true);
  const { press, type, notices, shop } = await openBackups({ setBackupSchedule });
  await press("Weekly");
  // Monday is chosen from the start, so this press takes it away and leaves a weekly schedule
  // without a day, which is the first refusal.
  await press("Monday");
  await press("Save Schedule");
  await press("Saturday");
  await press("Use 11 AM, 2 PM & 10 PM");
  // The preset gives 11:00, 14:00 and 22:00. Setting the first to 14:00 makes two equal times,
  // which is the second refusal.
  await type("Backup time 1", "14:00");
  await press("Save Schedule");
  const refusal = "Choose 1 to 3 different valid times, and at least one day for weekly backups.";
  expect(notices).toEqual([refusal, refusal]);

  // The times now stand as 23:30, 14:00, 22:00. They are sent and stored in order of the clock,
  // and "time" is the earliest of them, 14:00.
  await type("Backup time 1", "23:30");
  await press("Save Schedule");
  expect(notices.at(-1)).toBe("Schedule could not be saved: The disk is full.");
  // The host is asked before anything is stored, so its failure leaves the old settings as they
  // were.
  expect(shop.value("backup_weekly_enabled")).toBeNull();
  await press("Save Schedule");
  expect(setBackupSchedule).toHaveBeenLastCalledWith(
    expect.objectContaining({ mode: "weekly", time: "14:00", times: ["14:00", "22:00", "23:30"], days: ["Saturday"] }),
  );
  expect(shop.value("backup_weekly_times")).toEqual(["14:00", "22:00", "23:30"]);
});

test("a folder that nobody could find by its name gets its whole path", async () => {
  // The answer depends on the path asked about: "Backups" has no colon and is not absolute, while
  // the corrected path is. The correction therefore happens once and gives a single notice.
  const backupInfo = async (path: string) => ({
    ...FOLDER,
    folder: "C:\\Users\\Amina\\Backups",
    isAbsolute: path.includes(":"),
  });
  const { shop, notices, until } = await openBackups({ backupInfo }, { stored: { backup_path: "Backups" } });
  await until(() => expect(shop.text("backup_path")).toBe("C:\\Users\\Amina\\Backups"));
  expect(notices).toEqual([
    expect.stringContaining(`The backup folder was saved as "Backups", which isn't a full path.`),
  ]);
});

// Each row pairs the end of a sign-in with the text of the dialog; null means that no dialog
// opens, as after a cancel. "no credentials" is no answer of the host but makes driveConfigured
// say false.
test.each<[DriveSignIn | "no credentials", string | RegExp | null]>([
  [{ ok: true }, "Google Drive is connected."],
  [
    { ok: false, code: "email_mismatch" },
    /with shop@example.com\..* changes it under Settings → Business Information\./,
  ],
  [{ ok: false, code: "oauth_timeout" }, "Google connection timed out."],
  [{ ok: false, code: "drive_scope_missing" }, "Google Drive connection could not be completed."],
  [{ ok: false, code: "oauth_cancelled" }, null],
  ["no credentials", "Enter the OAuth Client ID and Client Secret from Google Cloud."],
])("a sign-in to Google that ends with %j says so: %s", async (answer, said) => {
  const { press, texts } = await openBackups(
    {
      driveConfigured: async () => answer !== "no credentials",
      connectGoogleDrive: async () => answer as DriveSignIn,
    },
    { stored: { pos_admin_email: "shop@example.com" } },
  );
  await press("Connect Google Account");
  // A plain string is taken as a pattern too, so it may be just a part of the dialog's text.
  expect(texts("[role=dialog]")).toEqual(said ? [expect.stringMatching(said)] : []);
});

test("copies end by a word of whoever may edit backups, and a lost connection asks for a new one", async () => {
  const driveStatus = vi.fn(async () => true);
  const host = { driveStatus, sendsDriveCopies: async () => true, endDriveCopies: vi.fn(async () => {}) };
  const { press, texts, shop } = await openBackups(host, { stored: { pos_admin_email: "shop@example.com" } });
  // A function, because the section has to be read anew after each change.
  const drive = () => texts("section[aria-label='Google Drive']");
  expect(drive()).toEqual([expect.stringContaining("Connected shop@example.com")]);
  // The next backup finds out, and the host notes why it has no copy.
  driveStatus.mockResolvedValue(false);
  // A change of the history from outside makes the screen ask for the Drive status again; act
  // waits until that answer has been drawn.
  await act(async () => shop.changeOutside({ backup_history: [] }));
  expect(drive()).toEqual([expect.stringContaining("The connection is lost")]);
  await press("No More Copies");
  // The button in the dialog bears the same label as the one that opened it, so the selector has
  // to limit the search to the dialog.
  await press("No More Copies", "[role=dialog] button");
  expect(host.endDriveCopies).toHaveBeenCalled();
  expect(drive()).toEqual([expect.not.stringMatching(/No More Copies|connection is lost/)]);
});
