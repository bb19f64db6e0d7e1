import { existsSync, mkdirSync, readdirSync, readFileSync, rmdirSync, rmSync } from "node:fs";
import { join } from "node:path";
import { finish, writeDurableFile } from "./database/media/durableFile";

/*
 * A PC can begin anew without losing what it was. Everything that its data folder holds is put aside then, into a folder of
 * its own, from which it can come back. That is ordered while the shop runs, and done at its next start, before anything is
 * opened: killed before the order stands, the PC is what it was; after it, whichever start comes next goes on. Only names
 * are changed on the way, so that a full disk keeps nobody from the shop.
 */

/** A PC that was put aside, by the folder that holds it. */
export interface PutAside {
  /** The name of the folder that takes what is here. */
  aside: string;
  /** The folder of an earlier one, which takes its place. */
  back?: string;
  /** Where nothing takes its place: what the new PC is told of the one before. */
  about?: object;
}

const FOLDER = "put-aside";
const ORDER = "order.json";
const ABOUT = "former-pc.json";
const UNFINISHED = ".unfinished";

/** What belongs to this PC, whatever it is in its shop: the lock of the running host, its diary, the browser, updates. */
const STAYS: readonly string[] = [
  FOLDER,
  ...["host.lock", "host.json", "host.log", "host.old.log", "window", "updates", "machine-id"],
];

const orderIn = (dataFolder: string) => join(dataFolder, FOLDER, ORDER);
export const folderAside = (dataFolder: string, name: string) => join(dataFolder, FOLDER, name);

/** From now on the next start of the shop puts aside what is here. */
export function orderPutAside(dataFolder: string, order: PutAside): void {
  const folder = folderAside(dataFolder, order.aside + UNFINISHED);
  mkdirSync(folder, { recursive: true, mode: 0o700 });
  try {
    writeDurableFile(orderIn(dataFolder), Buffer.from(JSON.stringify(order)));
  } catch (error) {
    rmdirSync(folder);
    throw error;
  }
}

export const isPutAsideOrdered = (dataFolder: string): boolean => existsSync(orderIn(dataFolder));

/** What this PC was told of the one that it was before. It goes with this PC when that one comes back. */
export function formerPc(dataFolder: string): PutAside | undefined {
  const file = join(dataFolder, ABOUT);
  return existsSync(file) ? JSON.parse(readFileSync(file, "utf8")) : undefined;
}

/** What it was has done its part here. */
export const forgetFormerPc = (dataFolder: string): void => rmSync(join(dataFolder, ABOUT), { force: true });

/** Carries out what was ordered, from wherever an earlier start was ended. Nothing in the folder may be open. */
export function finishPutAside(dataFolder: string): void {
  if (!isPutAsideOrdered(dataFolder)) return;
  const { aside, back, about } = JSON.parse(readFileSync(orderIn(dataFolder), "utf8")) as PutAside;
  const kept = folderAside(dataFolder, aside);
  if (!existsSync(kept)) {
    moveAll(dataFolder, kept + UNFINISHED);
    finish(kept + UNFINISHED, kept);
  }
  const coming = back && folderAside(dataFolder, back);
  if (coming && existsSync(coming)) {
    moveAll(coming, dataFolder);
    rmdirSync(coming);
  }
  if (about) finish(orderIn(dataFolder), join(dataFolder, ABOUT));
  else rmSync(orderIn(dataFolder));
}

function moveAll(from: string, to: string): void {
  for (const name of readdirSync(from)) if (!STAYS.includes(name)) finish(join(from, name), join(to, name));
}
