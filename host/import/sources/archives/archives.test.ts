/*
 * Feeds archives built by zipFile and rarFile to extractZipSafely and extractRarSafely, and checks
 * what reaches the disk, how a refusal is worded and what is left behind. Each test writes its
 * archives into a folder from sourceFolder. The ZIP cases cover refusals made while listing as
 * well as those made while writing, the RAR ones also the warnings for skipped entries.
 */
import { existsSync, readFileSync } from "node:fs";
import { join } from "node:path";
import { expect, test } from "vitest";
import { rarFile, zipFile } from "../testing/archiveFiles";
import { sourceFolder } from "../testing/sourceFolder";
import { extractRarSafely } from "./extractRarSafely";
import { extractZipSafely } from "./extractZipSafely";

/**
 * The link kind 0xa000 with permission bits 0x1ff: isLink masks with 0xf000 and finds 0xa000.
 */
const LINK = 0xa1ff;

test("a ZIP archive is unpacked, but for links", async () => {
  const { folder, write } = sourceFolder();
  const path = write(
    "old.zip",
    zipFile([
      { name: "DATA/" },
      { name: "DATA\\ITEMS.DBF", data: "rows" },
      { name: "link", data: "/etc", unixMode: LINK },
    ]),
  );
  await extractZipSafely(path, join(folder, "out"));
  expect(readFileSync(join(folder, "out/DATA/ITEMS.DBF"), "utf8")).toBe("rows");
  // In a ZIP a link is dropped without a word, whereas a RAR with one is refused as a whole.
  expect(existsSync(join(folder, "out/link"))).toBe(false);
});

test("a hostile or damaged ZIP archive is refused in a sentence", async () => {
  const { folder, write } = sourceFolder();
  const unsafe = (name: string) => [[{ name, data: "x" }], `The archive contains an unsafe path: ${name}`] as const;
  const cases = [
    unsafe("../up.dbf"),
    unsafe("a\\..\\..\\up.dbf"),
    unsafe("/etc/cron.dbf"),
    unsafe("C:\\Windows\\x.dbf"),
    [
      [{ name: "bomb.dbf", data: "0".repeat(100_000), declaredSize: 10 }],
      "The archive expands to more data than is allowed.",
    ],
    [[{ name: "a" }, { name: "b" }, { name: "../c" }], "The archive has more than 2 entries."],
    [
      [
        { name: "a", data: "0".repeat(600_000) },
        { name: "b", data: "0".repeat(600_000) },
      ],
      "The archive expands to more data than is allowed.",
      "nothing is unpacked",
    ],
    [[{ name: "a", data: "x", isEncrypted: true }], /^This archive is password protected/],
    [
      [
        { name: "a", data: "1" },
        { name: "a", data: "2" },
      ],
      "Duplicate archive entry: a",
    ],
    [
      [
        { name: "a", data: "1" },
        { name: "a/b", data: "2" },
      ],
      "Duplicate archive entry: a/b",
    ],
    [[{ name: "a", data: "1", checksum: 7 }], "An archive entry could not be read."],
  ] as const;
  for (const [index, [entries, message, isEmpty]] of cases.entries()) {
    const path = write("bad.zip", zipFile([...entries]));
    // Low limits let tiny archives reach them. The third entry fails on the count before its name
    // ../c is looked at, and two entries of 600,000 bytes declare 1,200,000 together.
    const limits = { maxEntries: 2, maxTotalBytes: 1_000_000 };
    await expect(extractZipSafely(path, join(folder, String(index)), limits), String(message)).rejects.toThrow(message);
    // Declared sizes are added up before the first folder is made, so this case leaves none. The
    // bomb declares only 10 bytes, passes the listing and is stopped while it is written.
    if (isEmpty) expect(existsSync(join(folder, String(index)))).toBe(false);
  }
  // From subfolder 0, ../up.dbf would land right here.
  expect(existsSync(join(folder, "up.dbf"))).toBe(false);
});

test("a RAR archive is unpacked without what is no data, and without a damaged entry", async () => {
  const { folder, write } = sourceFolder();
  const path = write(
    "old.rar",
    rarFile([
      { name: "DATA\\ITEMS.DBF", data: "rows" },
      { name: "DATA\\ITEMS.CDX", data: "index" },
      { name: "BROKEN.DBF", data: "torn", checksum: 7 },
      { name: "BOMB.DBF", data: "0".repeat(100_000), declaredSize: 10 },
      { name: "SALES.DBF", data: "sales" },
    ]),
  );
  // Takes three passes: the first ends at BROKEN.DBF, the second at BOMB.DBF, and the third still
  // reaches SALES.DBF.
  const { warnings, ignored } = await extractRarSafely(path, join(folder, "out"));
  expect(readFileSync(join(folder, "out/DATA/ITEMS.DBF"), "utf8")).toBe("rows");
  expect(readFileSync(join(folder, "out/SALES.DBF"), "utf8")).toBe("sales");
  expect(existsSync(join(folder, "out/BROKEN.DBF"))).toBe(false);
  expect(ignored.map((name) => name.replaceAll("\\", "/"))).toEqual(["DATA/ITEMS.CDX"]);
  expect(warnings).toEqual(
    ["BROKEN.DBF", "BOMB.DBF"].map((name) => `${name}: damaged archive entry skipped (ERAR_BAD_DATA)`),
  );
});

test("a hostile RAR archive is refused before anything is written", async () => {
  const { folder, write } = sourceFolder();
  const cases = [
    [[{ name: "..\\up.dbf", data: "x" }], /^Unsafe archive path: /],
    [
      [{ name: "good.dbf" }, { name: "link", data: "/etc", unixMode: LINK }],
      "Symbolic links are not allowed in archives: link",
    ],
    [[{ name: "ITEMS.DBF" }, { name: "items.dbf" }], "Duplicate archive entry: items.dbf"],
    [
      Array.from({ length: 5 }, (_, index) => ({ name: `${index}`, declaredSize: 4e9 })),
      "Archive exceeds entry/size limits",
    ],
    [[{ name: "a", data: "x", isEncrypted: true }], /^Password-protected RAR archives are not supported/],
  ] as const;
  // Five sizes of 4e9 make 20e9, above the limit of 16 * 1024 ** 3, about 17.2e9; four would still
  // pass. The two spellings of ITEMS.DBF collide because names are compared in lower case.
  for (const [index, [entries, message]] of cases.entries()) {
    const path = write("bad.rar", rarFile([...entries]));
    const out = join(folder, String(index));
    await expect(extractRarSafely(path, out), String(message)).rejects.toThrow(message);
    // Even good.dbf, listed ahead of the link, must not be written.
    expect(existsSync(out)).toBe(false);
  }
  const locked = write("locked.rar", rarFile([{ name: "a", data: "x" }], { hasLockedHeaders: true }));
  await expect(extractRarSafely(locked, folder)).rejects.toThrow("Password-protected");
});
