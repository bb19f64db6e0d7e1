// @vitest-environment jsdom
import { afterEach, expect, test, vi } from "vitest";
import type { DesktopChannel } from "../../../shared/bridge";
import type { BackupFileEntry, DriveSignIn } from "../../../shared/bridge/backupMethods";
import { openScreen } from "../../core/testing/openScreen";
import { SetupRestore } from "./SetupRestore";

// The host and the stubbed location are global and would otherwise reach into the next test.
afterEach(() => {
  delete window.posDesktop;
  vi.unstubAllGlobals();
});

/**
 * The ending decides whether the file counts as encrypted, so a test picks a locked or an open
 * backup by the name alone.
 */
const file = (name: string, modifiedAt: string): BackupFileEntry => ({
  path: `E:\\KavroPOS\\Backups\\${name}`,
  name,
  folder: "E:\\KavroPOS\\Backups",
  sizeBytes: 1_048_576,
  modifiedAt,
  encrypted: name.endsWith(".mrvb"),
});
/**
 * The text of a backup as the host would deliver it. The data of the test comes after the shop
 * name and may replace it; the shop id and hasCopies are expected again in the call that restores.
 */
const backup = (data: object) =>
  JSON.stringify({
    ...{
      version: 1,
      exportedAt: "2026-03-14T18:00:00.000Z",
      shop: { id: "shared", counter: "Main PC" },
      hasCopies: true,
    },
    data: { biz_name: "City Store", ...data },
  });
/**
 * The stored value is itself JSON text, so it is encoded once here and again with the whole
 * backup. A backup without this entry is refused.
 */
const ADMIN = { pos_setup_admin: JSON.stringify({ id: "1", name: "Amina", username: "amina", role: "admin" }) };

async function openSetup(host: Partial<DesktopChannel>, initial?: BackupFileEntry[]) {
  const reload = vi.fn();
  // The whole location is replaced, because jsdom does not carry out a reload and the test has to
  // see that one was asked for.
  vi.stubGlobal("location", { reload });
  window.posDesktop = host;
  const onBack = vi.fn();
  const screen = await openScreen(<SetupRestore initial={initial} onBack={onBack} />, {
    stored: { pos_setup_complete: "", pos_setup_admin: "" },
  });
  return { ...screen, reload, onBack };
}

test("the newest backup is opened with its password, looked at and restored", async () => {
  const restoreSetupBackup = vi.fn(async () => {});
  // The password is checked first, so a wrong one hides what else is amiss. Of the two files only
  // the one of the 14th holds an administrator.
  const readBackup: DesktopChannel["readBackup"] = async (path, password) => {
    if (password !== "secret-1") return { ok: false, code: "invalid_password", message: "" };
    return { ok: true, content: backup(path.includes("-14-") ? ADMIN : {}) };
  };
  const found = [
    file("pos-backup-2026-03-14-230000.mrvb", "2026-03-14T18:00:00Z"),
    file("pos-backup-2026-03-13-230000.mrvb", "2026-03-13T18:00:00Z"),
  ];
  const { press, type, texts, reload, onBack } = await openSetup({
    findSetupBackups: async () => found,
    readBackup,
    restoreSetupBackup,
  });
  // Nothing was chosen before this press: the first file of the list is already marked.
  await press("Open this backup");
  expect(texts("[role=alert]")).toEqual([expect.stringContaining("The backup password is wrong.")]);
  await type("Backup password", "secret-1");
  await press("13 Mar 2026", "label");
  await press("Open this backup");
  // The list holds this one error, so the complaint about the password has gone.
  expect(texts("[role=alert]")).toEqual([expect.stringContaining("This backup has no administrator account")]);
  await press("14 Mar 2026", "label");
  await press("Open this backup");
  expect(texts("h2")).toEqual(["City Store"]);

  // The file and its password are still there.
  await press("Go back");
  // No password is typed again, so this works only if going back has kept both the file and its
  // password.
  await press("Open this backup");
  await press("Restore this shop");
  // The folder is cut from the path of the file, while the time, the shop id and hasCopies come
  // from inside the backup.
  expect(restoreSetupBackup).toHaveBeenCalledWith(
    expect.objectContaining(ADMIN),
    "E:\\KavroPOS\\Backups",
    "2026-03-14T18:00:00.000Z",
    "shared",
    true,
  );
  expect(reload).toHaveBeenCalled();
  // The one "Go back" left the review only and must not have left the restore as a whole.
  expect(onBack).not.toHaveBeenCalled();
});

test("a restore that fails says why, and nothing else was done", async () => {
  const { press, texts, reload } = await openSetup(
    {
      // A .json file needs no password here, and the list is handed in, so no search of the host
      // is needed.
      readBackup: async () => ({ ok: true, content: backup(ADMIN) }),
      restoreSetupBackup: () => Promise.reject(new Error("This restore needs about 3.9 GB of free space.")),
    },
    [file("pos-backup-2026-03-14-230000.json", "2026-03-14T18:00:00Z")],
  );
  await press("Open this backup");
  await press("Restore this shop");
  // The host's own reason takes the place of the general message that the shop could not be
  // restored.
  expect(texts("[role=alert]")).toEqual(["This restore needs about 3.9 GB of free space."]);
  expect(reload).not.toHaveBeenCalled();
});

// The hint depends on the role of the PC: a server is sent to the settings, any other role to the
// choice of how the PC is used.
test.each([
  ["server", "Bring a lost shop back"],
  ["single", "Main Server + Counter"],
] as const)("on a new %s PC somebody reads how a shop of several PCs comes back", async (role, where) => {
  const { page } = await openSetup({ setupRole: async () => ({ role }) }, []);
  expect(page.textContent).toContain(".kvrodb");
  expect(page.textContent).toContain(where);
});

test("who gives the sign-in to Google up is not led on by it later", async () => {
  // Holds the resolver of the latest sign-in, so the test decides when, and which, attempt ends.
  let signIn = (_: DriveSignIn) => {};
  const download = vi.fn<DesktopChannel["downloadLatestDriveBackup"]>(async () => ({
    ok: false,
    code: "password_required",
  }));
  const cancelGoogleDrive = vi.fn(async () => true as const);
  const { press, type, texts, shop, until } = await openSetup(
    {
      driveConfigured: async () => true,
      driveStatus: async () => false,
      connectGoogleDrive: () => new Promise((resolve) => (signIn = resolve)),
      downloadLatestDriveBackup: download,
      cancelGoogleDrive,
    },
    [],
  );
  await press("Get latest backup");
  expect(texts("[role=alert]")).toEqual(["Type the Google email that holds your Kavro POS backups."]);
  await type("Google email", " Shop@Example.com");
  await press("Get latest backup");
  // The address is stored trimmed and in lower case, although it was typed with a space and
  // capitals.
  expect(shop.text("pos_admin_email")).toBe("shop@example.com");
  await press("Cancel");
  expect(cancelGoogleDrive).toHaveBeenCalled();
  // Kept now, because the next press puts the resolver of the second attempt in its place.
  const abandoned = signIn;
  await press("Get latest backup");
  // The abandoned attempt succeeds late, while the second one still waits. It must not start a
  // download.
  abandoned({ ok: true });
  // This button exists only during a sign-in, so finding it also shows that the second attempt is
  // still waiting.
  await press("Copy sign-in link");
  expect(texts("[role=alert]")).toEqual(["The sign-in link is not ready yet. Wait a moment and try again."]);
  expect(download).not.toHaveBeenCalled();

  signIn({ ok: true });
  await until(() =>
    expect(texts("[role=alert]")).toEqual([expect.stringContaining("This Google Drive backup is encrypted.")]),
  );
  // Two sign-ins have succeeded by now, but only the one that was not given up led to a download.
  expect(download).toHaveBeenCalledTimes(1);
});

test("whoever has lost one of two PCs chooses its shop among those of the Google account", async () => {
  const copies = [
    { id: "1", madeAt: "2026-03-14T18:00:00.000Z", shopName: "Clifton Store", pcName: "TILL", lastBill: "2026-03-14" },
    { id: "2", madeAt: "2026-03-13T18:00:00.000Z", shopName: "Saddar Store", pcName: "OLD-PC", lastBill: "2026-01-02" },
  ];
  // The first answer names the PCs instead of giving a backup; the later one gives the document of
  // the chosen shop.
  const download = vi
    .fn<DesktopChannel["downloadLatestDriveBackup"]>()
    .mockResolvedValueOnce({ ok: false, code: "several_pcs", copies })
    .mockResolvedValue({
      ok: true,
      filename: "pos-backup-1.json",
      content: backup({ ...ADMIN, biz_name: "Saddar Store" }),
    });
  const host = {
    driveConfigured: async () => true,
    driveStatus: async () => true,
    downloadLatestDriveBackup: download,
  };
  const { press, type, texts, until } = await openSetup(host, []);
  await type("Google email", "shop@example.com");
  await press("Get latest backup");
  // The copy was made at 18:00 UTC and reads 11:00 PM, so the expected text holds for a clock five
  // hours ahead of UTC.
  await until(() =>
    expect(texts("fieldset label")[1]).toBe("Saddar Store13 Mar 2026, 11:00 PM · PC OLD-PC · last bill 2 Jan 2026"),
  );
  // Several PCs are a question to the user, not a failure, so no error may stand beside the
  // choice.
  expect(texts("[role=alert]")).toEqual([]);
  await press("Saddar Store", "label");
  await press("Get this backup");
  // The second argument is the id of the chosen copy; without the choice the newer shop could come
  // back instead.
  expect(download).toHaveBeenLastCalledWith("", "2");
  // A copy from Drive arrives at the same review as a file, which shows the name from inside the
  // document.
  await until(() => expect(texts("h2")).toEqual(["Saddar Store"]));
});
