import { existsSync, mkdirSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { beforeEach, expect, test, vi } from "vitest";
import { temporaryFolder } from "../testShop";
import { finish } from "./durableFile";

/** For how many milliseconds a virus scanner still reads. */
let reading = 0;
vi.mock("node:fs", async (original) => {
  const real = await original<typeof import("node:fs")>();
  const renameSync: typeof real.renameSync = (from, to) => {
    if (reading > 0) throw Object.assign(new Error("in use"), { code: "EPERM" });
    real.renameSync(from, to);
  };
  return { ...real, renameSync };
});

beforeEach(() => {
  vi.spyOn(process, "platform", "get").mockReturnValue("win32");
  vi.spyOn(Atomics, "wait").mockImplementation((_array: unknown, _index: unknown, _value: unknown, wait = 0) => {
    reading -= wait;
    return "timed-out";
  });
});

test("what a virus scanner reads on Windows gets its name afterwards: a file soon, a folder also after seconds", () => {
  const folder = temporaryFolder();
  const [file, whole] = [join(folder, "file"), join(folder, "folder")];
  writeFileSync(file, "");
  mkdirSync(whole);
  reading = 900;
  finish(file, `${file} 2`);
  reading = 10_000;
  finish(whole, `${whole} 2`);
  expect([`${file} 2`, `${whole} 2`].map((path) => existsSync(path))).toEqual([true, true]);

  // Whoever sells meanwhile isn't held up for long.
  reading = 10_000;
  expect(() => finish(`${file} 2`, file)).toThrow(expect.objectContaining({ code: "EBUSY" }));
  expect(reading).toBeGreaterThan(8_000);
});
