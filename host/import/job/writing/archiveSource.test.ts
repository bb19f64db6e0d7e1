/*
 * Archives a small made-up shop into temporary folders and reads back what lies on disk. One test
 * lets archiveSource finish and checks the spreadsheets, the copied originals and the manifest;
 * the other makes the cancel check throw partway and looks at what is left. The clock is fixed, so
 * the times can be foretold.
 */
import { readdirSync, readFileSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { expect, test } from "vitest";
import { temporaryFolder } from "../../../database/testShop";
import { madeUpSource, madeUpTable } from "../testSource";
import { archiveSource } from "./archiveSource";

const NOW = Date.parse("2024-05-01T10:20:30.123Z");

function oldShop() {
  const folder = temporaryFolder();
  // The rows come from madeUpTable, so this file need not be a real table; its text only has to
  // come out unchanged.
  writeFileSync(join(folder, "NINV.DBF"), "raw");
  return madeUpSource(
    [
      madeUpTable("NINV", "INV_NO PARTY", [
        ["1", 'Shop "A"'],
        ["2", null],
      ]),
      madeUpTable("STOCK 2024", "FCODE", [], { deletedRows: 3, codePage: "cp720" }),
    ],
    { format: "dbf", rawFiles: [{ path: join(folder, "NINV.DBF"), name: "old/NINV.DBF" }], ignoredFiles: ["x.cdx"] },
  );
}

test("a raw archive holds the files as they were, and every table as a spreadsheet reads it", async () => {
  const dataFolder = temporaryFolder();
  const options = { clock: () => NOW, onProgress() {}, checkCancelled() {} };
  const folder = await archiveSource(oldShop(), dataFolder, options);
  // The colons and the dot of the time become hyphens. What follows the last hyphen is left open.
  expect(folder).toContain(join(dataFolder, "import-archives", "2024-05-01T10-20-30-123Z-"));
  const read = (name: string) => readFileSync(join(folder, name), "utf8");
  // Starts with a byte order mark, doubles inner quotes, writes null as an empty cell and ends the
  // last row with a line break too.
  expect(read("001-NINV.csv")).toBe('\uFEFF"INV_NO","PARTY"\r\n"1","Shop ""A"""\r\n"2",""\r\n');
  // The slash of the source name turns into an underscore, so the copy lies directly in originals.
  expect(read("originals/1-old_NINV.DBF")).toBe("raw");
  expect(JSON.parse(read("manifest.json"))).toMatchObject({
    format: "dbf",
    createdAt: "2024-05-01T10:20:30.123Z",
    tables: [
      { table: "NINV", archiveFile: "001-NINV.csv", rowCount: 2, deletedRows: 0 },
      { table: "STOCK 2024", archiveFile: "002-STOCK_2024.csv", rowCount: 0, deletedRows: 3, codePage: "cp720" },
    ],
    originals: [{ sourceFile: "old/NINV.DBF", archiveFile: "originals/1-old_NINV.DBF" }],
    ignoredFiles: ["x.cdx"],
  });
});

test("an archive that breaks off says where", async () => {
  const dataFolder = temporaryFolder();
  let checks = 0;
  const checkCancelled = () => {
    checks += 1;
    // Two checks pass and the third throws, by which time one of the two rows of NINV counts as
    // saved.
    if (checks > 2) throw new Error("Cancelled");
  };
  const archived = archiveSource(oldShop(), dataFolder, { clock: () => NOW, onProgress() {}, checkCancelled });
  await expect(archived).rejects.toThrow("Cancelled");
  // The call was rejected and gave no path, so the folder is found by listing.
  const [name = ""] = readdirSync(join(dataFolder, "import-archives"));
  const folder = join(dataFolder, "import-archives", name);
  // Neither the unfinished spreadsheet nor a manifest may remain.
  expect(readdirSync(folder).sort()).toEqual(["incomplete.json", "originals"]);
  expect(JSON.parse(readFileSync(join(folder, "incomplete.json"), "utf8"))).toEqual({
    table: "NINV",
    rowsSaved: 1,
    reason: "Cancelled",
  });
});
