/*
 * Checks that an id is made once, written to the PC's own folder and read from there later, with
 * the shop's folder as the fallback.
 */
import { mkdirSync, readFileSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { expect, it } from "vitest";
import { temporaryFolder } from "../database/testShop";
import { machineId } from "./machineId";

it("the PC keeps its first name, whatever its system says later", async () => {
  const folder = temporaryFolder();
  const pc = join(folder, "pc");
  const id = await machineId(folder, pc);
  expect(id).toMatch(/^[0-9A-F]{24}$/);
  expect(readFileSync(join(pc, "machine-id"), "utf8")).toBe(id);

  const older = join(folder, "older");
  mkdirSync(older);
  writeFileSync(join(older, "machine-id"), "0123456789ABCDEF01234567");
  expect(await machineId(folder, older)).toBe("0123456789ABCDEF01234567");

  // Where the PC has no place for it, it stays with the shop.
  const data = temporaryFolder();
  // This path leads through a file, so the folder can't be created and keepId fails there. The
  // same system name gives the same id again.
  expect(await machineId(data, join(older, "machine-id", "no-folder"))).toBe(id);
  expect(readFileSync(join(data, "machine-id"), "utf8")).toBe(id);
});
