import { mkdirSync, readdirSync, readFileSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { expect, test, vi } from "vitest";
import { temporaryFolder } from "./database/testShop";
import { finishPutAside, folderAside, formerPc, isPutAsideOrdered, orderPutAside } from "./putAside";

/** After so many changed names the program is killed. */
let left = Number.POSITIVE_INFINITY;
vi.mock("./database/media/durableFile", async (original) => {
  const real = await original<typeof import("./database/media/durableFile")>();
  const finish = (from: string, to: string) => {
    if (left === 0) throw new Error("killed");
    left -= 1;
    real.finish(from, to);
  };
  return { ...real, finish };
});

const ofPc = (name: string) => ({ "pos.db": name, "pos.db-wal": name, "counter-pairing": name, "media/1.png": name });

function fill(folder: string, files: Record<string, string>): void {
  mkdirSync(join(folder, "media"), { recursive: true });
  for (const [name, content] of Object.entries(files)) writeFileSync(join(folder, name), content);
}

const read = (folder: string, files = Object.keys(ofPc(""))) =>
  Object.fromEntries(files.map((name) => [name, readFileSync(join(folder, name), "utf8")]));

test("killed at any moment, a PC is put aside whole at the next start, or comes back whole", () => {
  let wasKilled = true;
  const start = (folder: string, names: number) => {
    left = names;
    try {
      finishPutAside(folder);
      wasKilled = false;
    } catch {
      wasKilled = true;
    }
    left = Number.POSITIVE_INFINITY;
    finishPutAside(folder);
    expect(isPutAsideOrdered(folder)).toBe(false);
  };
  for (let names = 0; wasKilled; names += 1) {
    const folder = temporaryFolder();
    fill(folder, { ...ofPc("counter"), "host.log": "diary" });
    orderPutAside(folder, { aside: "counter", about: { counterId: "Counter 1" } });
    start(folder, names);
    expect(readdirSync(folder).sort()).toEqual(["former-pc.json", "host.log", "put-aside"]);
    expect(formerPc(folder)).toMatchObject({ aside: "counter", about: { counterId: "Counter 1" } });
    expect(read(folderAside(folder, "counter"))).toEqual(ofPc("counter"));
  }
  wasKilled = true;
  for (let names = 0; wasKilled; names += 1) {
    const folder = temporaryFolder();
    fill(folder, ofPc("new"));
    fill(folderAside(folder, "counter"), ofPc("counter"));
    orderPutAside(folder, { aside: "new PC", back: "counter" });
    start(folder, names);
    expect(read(folder)).toEqual(ofPc("counter"));
    expect(read(folderAside(folder, "new PC"))).toEqual(ofPc("new"));
    expect(readdirSync(join(folder, "put-aside"))).toEqual(["new PC"]);
  }
});
