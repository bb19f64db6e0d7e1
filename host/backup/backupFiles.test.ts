/*
 * Checks what a backup holds and what reading it gives back, with real files in temporary folders.
 * The tests write backups through backUp, damage or remove files between the steps, and then
 * compare the folder, the document or the answer of readBackup. They cover the plain document,
 * photos inside and beside it, the removal of old backups, failures to write, and the backup
 * password. Many depend on their order, since a backup is judged by what was read, lost or written
 * before it.
 */
import { existsSync, readdirSync, readFileSync, rmSync, utimesSync, writeFileSync } from "node:fs";
import { basename, join } from "node:path";
import { expect, test, vi } from "vitest";
import { asAdmin } from "../access/testShop";
import { sessionMethods } from "../signIn/session";
import { resolveBackupFolder } from "./backupFolder";
import { backupMethods } from "./backupMethods";
import { saveBackupPassword } from "./backupPassword";
import { openShopWithBackups, photo, writeWithPhotosBeside } from "./testBackups";

vi.mock("./runTask", () => import("./testTasks"));

/**
 * The database holds texts, so lists go in as JSON; a plain text such as biz_address must not pass
 * through here.
 */
const ofShop = (values: Record<string, unknown>) =>
  Object.fromEntries(Object.entries(values).map(([key, value]) => [key, JSON.stringify(value)]));

test("a plain backup is a document that anybody can read", async () => {
  const { context, backUp, files } = await openShopWithBackups();
  // Quotes, a line break, a control character, a backslash and Urdu letters each have to survive
  // being escaped. The brands are escaped twice, as JSON within the JSON of the document, so their
  // one backslash is four in the file.
  context.database.setMany({ biz_address: 'Shop "4"\n\u0001Saddar', ...ofShop({ pos_brands: ["چائے \\ Tea"] }) });
  const { path, sizeBytes } = await backUp();
  const text = readFileSync(path, "utf8");
  expect(files()).toEqual([expect.stringMatching(/^pos-backup-\d{4}-\d\d-\d\d-\d{6}\.json$/)]);
  // Bytes and not characters: the Urdu letters take two bytes each in UTF-8, so the length of the
  // text would be too small.
  expect(sizeBytes).toBe(Buffer.byteLength(text));

  const document = JSON.parse(text);
  expect(text).toBe(JSON.stringify(document, null, 2));
  expect(Object.keys(document)).toEqual(["version", "exportedAt", "data"]);
  expect(document.data).toMatchObject({
    biz_address: 'Shop "4"\n\u0001Saddar',
    pos_brands: '["چائے \\\\ Tea"]',
    // Nothing was ever stored there.
    pos_expenses: "[]",
  });
  expect(document.data).not.toHaveProperty("backup_path");
  expect(document.data).not.toHaveProperty("pos_units");
});

test("photos that don't fit into the document lie beside it, and come back only as they were", async () => {
  const { context, backUp, folder } = await openShopWithBackups();
  const { database } = context;
  const [first, second] = ["rice", "tea"].map((name) => database.media.save(photo(name)));
  await sessionMethods.login(context, asAdmin);
  database.set("pos_products", JSON.stringify([{ id: 1, name: "Rice", image: first }]));
  // This reference stands in the middle of a text, not in a field of its own, and its photo has to
  // be found all the same.
  database.set("invoice_footer", `<img src="${second}">`);
  const payload = JSON.stringify({ version: 1, data: database.entries() });
  const saved = writeWithPhotosBeside(context, folder, payload);
  if (!saved.mediaFolder) throw new Error("There are no photos beside the backup.");
  expect(saved.mediaFiles).toBe(2);

  const shopPhotos = readdirSync(database.media.folder).sort();
  expect(readdirSync(saved.mediaFolder).sort()).toEqual(shopPhotos);
  // The shop now lacks the first photo, and the backup's copy of the second is a wrong one.
  // Reading must fail as a whole: the folder still has one file afterwards, so the first photo
  // wasn't brought back either, although its copy is good.
  rmSync(join(database.media.folder, shopPhotos[0] ?? ""));
  const intact = readFileSync(join(saved.mediaFolder, shopPhotos[1] ?? ""));
  writeFileSync(join(saved.mediaFolder, shopPhotos[1] ?? ""), "another picture");
  expect(await backupMethods.readBackup(context, saved.path, "")).toMatchObject({ ok: false, code: "read_failed" });
  expect(readdirSync(database.media.folder)).toHaveLength(1);

  writeFileSync(join(saved.mediaFolder, shopPhotos[1] ?? ""), intact);
  // With the right copy back in place, files of the same names but with broken content in the
  // shop's folder must not stop the reading.
  for (const name of shopPhotos) writeFileSync(join(database.media.folder, name), "half a pict");
  expect(await backupMethods.readBackup(context, saved.path, "")).toEqual({ ok: true, content: payload });
  expect(readdirSync(database.media.folder).sort()).toEqual(shopPhotos);

  // In the document of the whole shop there is room; inside of a page a photo stays a reference.
  const next = await backUp();
  expect(next).toMatchObject({ mediaFiles: 1 });
  expect(next).not.toHaveProperty("lostPhotos");
});

test("no backup stops for a photo that is gone or damaged, and each names the products", async () => {
  const { context, backUp } = await openShopWithBackups();
  const { database } = context;
  const names = ["Rice", "Tea", "Salt", "Soap", "Bread"];
  const images = names.map((name) => database.media.save(photo(name)));
  const products = names.map((name, place) => ({ id: place + 1, name, image: images[place] }));
  const bill = { id: "INV-1", time: "2025-01-01T00:00:00Z", total: 1, items: [{ name: "Rice", image: images[0] }] };
  // Nobody can choose the photo of a deleted product again.
  const gone = { id: 9, name: "Rice of last year", image: images[0], deletedAt: "2025-01-01T00:00:00Z" };
  // The photo of Rice is used three times, by the product, by a bill and by a deleted product, to
  // show that it is counted once.
  database.setMany(ofShop({ pos_completed_orders: [bill], pos_products: [...products, gone] }));
  expect(await backUp()).not.toHaveProperty("lostPhotos");
  const files = images.map((image) => database.media.resolve(image) ?? "");
  rmSync(files[0] ?? "");
  writeFileSync(files[1] ?? "", "half a pict");
  // A missing file and a damaged one both count as lost. The deleted product shares the lost photo
  // of Rice and isn't named.
  expect(await backUp()).toMatchObject({ lostPhotos: 2, lostPhotosOf: ["Rice", "Tea"] });
  for (const file of files.slice(2)) rmSync(file);

  const { path, ...written } = await backUp();
  // The number covers all five photos, while the names stop after three.
  expect(written).toMatchObject({ lostPhotos: 5, lostPhotosOf: ["Rice", "Tea", "Salt"] });
  const { data } = JSON.parse(readFileSync(path, "utf8"));
  // A lost photo leaves an empty image instead of a reference that leads nowhere, in old bills and
  // deleted products too.
  expect(JSON.parse(data.pos_completed_orders)[0].items).toMatchObject([{ name: "Rice", image: "" }]);
  expect(JSON.parse(data.pos_products)).toMatchObject([...names, gone.name].map((name) => ({ name, image: "" })));
});

test("never is the backup removed that is being restored, nor what another PC is still writing", async () => {
  const { context, time, backUp, files, folder } = await openShopWithBackups();
  await sessionMethods.login(context, asAdmin);
  writeFileSync(join(folder, "pos-backup-a.json"), '{"version":1,"data":{}}');
  const abandoned = join(folder, "pos-backup-d.json.0123456789abcdef.tmp");
  writeFileSync(abandoned, "half a backup");
  // The old file time sets this half-written file apart from one that is being written now; it is
  // missing from the list expected below.
  utimesSync(abandoned, new Date("2020-01-01"), new Date("2020-01-01"));

  await backupMethods.readBackup(context, join(folder, "pos-backup-a.json"), "");
  const next = await backUp({ keepCount: "1" });
  // With a keep count of one only the new backup would stay. The other is still there because
  // readBackup has just opened it.
  expect(files()).toEqual([basename(next.path), "pos-backup-a.json"].sort());

  // Whoever has only looked at it restores nothing the day after.
  time.now += 25 * 60 * 60_000;
  // 25 hours later the reading protects it no more, so both earlier backups go.
  const last = await backUp({ keepCount: "1" });
  expect(files()).toEqual([basename(last.path)]);
});

test("shops that share a folder remove only their own backups", async () => {
  const [one, other] = [await openShopWithBackups(), await openShopWithBackups()];
  const names: string[] = [];
  // The first shop's third and fourth backups each push out its one before, while the second
  // shop's only backup, names[1], is never counted among them.
  for (const shop of [one, other, one, one]) {
    const { path } = await shop.backUp({ folder: one.folder, keepCount: "1" });
    names.push(basename(path));
  }
  expect(one.files()).toEqual([names[1], names[3]].sort());
});

test("backups for a drive of Windows go where the next setup looks for them", () => {
  expect(resolveBackupFolder("C:\\KavroPOS\\Backups")).toBe(resolveBackupFolder(""));
});

test("a backup that can't be written says why and leaves the folder as it was", async () => {
  const { backUp, files, folder } = await openShopWithBackups();
  const { path } = await backUp();
  await expect(backUp({ encrypt: true })).rejects.toThrow("Encryption is turned on but no backup password is set.");
  // The path of the first backup is a file, so no folder can be made there and the system answers
  // EEXIST.
  await expect(backUp({ folder: path })).rejects.toThrow(`Could not write the backup to ${path}: EEXIST`);
  expect(files()).toEqual([path.slice(folder.length + 1)]);
});

test("a protected backup opens with its password alone, which stands nowhere in the clear", async () => {
  const { context, backUp, folder } = await openShopWithBackups();
  const logged: unknown[] = [];
  // The log is exchanged in the context itself and not in a copy, so whatever holds this context
  // writes into the list as well.
  Object.assign(context, {
    log: { info: (...said: unknown[]) => logged.push(said), error: (...said: unknown[]) => logged.push(said) },
  });
  await sessionMethods.login(context, asAdmin);
  saveBackupPassword(context, "open-sesame");
  expect(backupMethods.backupPasswordSet(context)).toBe(true);
  const { path } = await backUp({ encrypt: true });
  // One capital letter is the whole difference, so the password is compared exactly. A missing
  // file is told apart from a wrong password below.
  expect(await backupMethods.readBackup(context, path, "Open-sesame")).toMatchObject({
    ok: false,
    code: "invalid_password",
  });
  expect(await backupMethods.readBackup(context, path, "open-sesame")).toMatchObject({ ok: true });
  expect(await backupMethods.readBackup(context, `${path}.gone`, "open-sesame")).toMatchObject({ code: "read_failed" });

  // Searches the raw bytes of each file, subfolders included, both where the backups lie and where
  // the program keeps its data.
  for (const place of [folder, context.dataFolder]) {
    for (const name of readdirSync(place, { recursive: true, withFileTypes: true })) {
      if (name.isFile())
        expect(readFileSync(join(name.parentPath, name.name)).includes("open-sesame"), name.name).toBe(false);
    }
  }
  expect(JSON.stringify(logged)).not.toContain("open-sesame");

  saveBackupPassword(context, "");
  expect(backupMethods.backupPasswordSet(context)).toBe(false);
  expect(existsSync(join(context.dataFolder, "backup-password.bin"))).toBe(false);
});
