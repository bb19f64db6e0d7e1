import { mkdirSync, readdirSync, readFileSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { expect, test, vi } from "vitest";
import { temporaryFolder } from "./database/testShop";
import { beginAnew, comeBack, finishChange, folderAside, formerPc, isToChange, stayNew } from "./putAside";

/** After so many changed names the program is killed. */
let left = Number.POSITIVE_INFINITY;
let isDiskFull = false;
vi.mock("./database/media/durableFile", async (original) => {
  const real = await original<typeof import("./database/media/durableFile")>();
  const finish = (from: string, to: string) => {
    if (left === 0) throw new Error("killed");
    left -= 1;
    real.finish(from, to);
  };
  const writeDurableFile = (file: string, bytes: Uint8Array) => {
    if (isDiskFull) throw new Error("ENOSPC");
    real.writeDurableFile(file, bytes);
  };
  return { ...real, finish, writeDurableFile };
});

const FORMER = { aside: "Counter", about: { counterId: "Counter 1" } };
const FILES = ["pos.db", "pos.db-wal", "counter-pairing", "media/1.png"];

function fill(folder: string, content: string): void {
  mkdirSync(join(folder, "media"));
  for (const name of FILES) writeFileSync(join(folder, name), content);
}

const read = (folder: string) => [...new Set(FILES.map((name) => readFileSync(join(folder, name), "utf8")))];

/** A start that is killed, and the next one. Answers whether the first has come to its end. */
function start(folder: string, names: number): boolean {
  let isDone = true;
  left = names;
  try {
    finishChange(folder);
  } catch {
    isDone = false;
  }
  left = Number.POSITIVE_INFINITY;
  finishChange(folder);
  expect(isToChange(folder)).toBe(false);
  return isDone;
}

test("killed at any moment, a PC begins anew whole at the next start, or comes back whole", () => {
  for (let [names, isDone] = [0, false]; !isDone; names += 1) {
    const folder = temporaryFolder();
    fill(folder, "counter");
    writeFileSync(join(folder, "host.log"), "diary");
    beginAnew(folder, FORMER);
    isDone = start(folder, names);
    expect(readdirSync(folder).sort()).toEqual(["former-pc.json", "host.log", "put-aside"]);
    expect(formerPc(folder)).toEqual(FORMER);
    expect(read(folderAside(folder, "Counter"))).toEqual(["counter"]);

    fill(folder, "new PC");
    comeBack(folder);
    isDone = start(folder, names) && isDone;
    expect(read(folder)).toEqual(["counter"]);
    expect(formerPc(folder)).toBe(undefined);
    expect(read(folderAside(folder, "New PC after Counter"))).toEqual(["new PC"]);
    expect(readdirSync(join(folder, "put-aside"))).toEqual(["New PC after Counter"]);
  }
});

test("on a full disk a PC stays what it is, and one that has begun anew comes back all the same", () => {
  const folder = temporaryFolder();
  fill(folder, "counter");
  isDiskFull = true;
  expect(() => beginAnew(folder, FORMER)).toThrow("ENOSPC");
  finishChange(folder);
  expect([read(folder), readdirSync(join(folder, "put-aside"))]).toEqual([["counter"], []]);
  isDiskFull = false;
  beginAnew(folder, FORMER);
  isDiskFull = true;
  finishChange(folder);
  comeBack(folder);
  finishChange(folder);
  isDiskFull = false;
  expect(read(folder)).toEqual(["counter"]);
});

test("once the new PC has everything, the former one stays on the disk and doesn't come back", () => {
  const folder = temporaryFolder();
  fill(folder, "counter");
  beginAnew(folder, FORMER);
  finishChange(folder);
  stayNew(folder);
  expect(formerPc(folder)).toBe(undefined);
  expect(readdirSync(join(folder, "put-aside"))).toEqual(["Counter"]);
  expect(read(folderAside(folder, "Counter"))).toEqual(["counter"]);
});
