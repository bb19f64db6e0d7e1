import { existsSync, mkdirSync, readdirSync, readFileSync, rmdirSync, rmSync } from "node:fs";
import { join } from "node:path";
import { finish, PATIENT_WAIT, writeDurableFile } from "./database/media/durableFile";

/*
 * A PC can begin anew without losing what it was. Everything that its data folder holds is put aside then, into a folder of
 * its own, from which it can come back. That is ordered while the shop runs, and done at its next start, before anything is
 * opened: killed before the order stands, the PC is what it was; after it, whichever start comes next goes on. Once it is
 * ordered only names are changed, also on the way back, so that a full disk keeps nobody from the shop.
 */

/** What a PC was before it began anew. */
export interface FormerPc {
  /** The name of the folder that has everything. */
  aside: string;
  /** What the new PC is told of it. */
  about: object;
}

const FOLDER = "put-aside";
const BEGIN = "begin-anew.json";
const RETURN = "come-back.json";
const FORMER = "former-pc.json";

/** What belongs to this PC, whatever it is in its shop: the lock of the running host, its diary, the browser, updates. */
const STAYS: readonly string[] = [
  FOLDER,
  ...["host.lock", "host.json", "host.log", "host.old.log", "window", "updates", "machine-id"],
];

export const folderAside = (dataFolder: string, name: string): string => join(dataFolder, FOLDER, name);
/** Where the new PC goes when the former one comes back. */
const newPcOf = (aside: string) => `New PC after ${aside}`;
const unfinished = (folder: string) => `${folder}.unfinished`;

/** From its next start on this PC is a new one. */
export function beginAnew(dataFolder: string, former: FormerPc): void {
  const folders = [former.aside, newPcOf(former.aside)].map((name) => unfinished(folderAside(dataFolder, name)));
  try {
    for (const folder of folders) mkdirSync(folder, { recursive: true, mode: 0o700 });
    writeDurableFile(folderAside(dataFolder, BEGIN), Buffer.from(JSON.stringify(former)));
  } catch (error) {
    for (const folder of folders) rmSync(folder, { recursive: true, force: true });
    throw error;
  }
}

/** What this PC was before, as long as it can be that again. */
export const formerPc = (dataFolder: string): FormerPc | undefined => read(join(dataFolder, FORMER));

/** From its next start on this PC is what it was before. */
export const comeBack = (dataFolder: string): void => finish(join(dataFolder, FORMER), folderAside(dataFolder, RETURN));

/** The new PC has taken over what the former one had, whose folder stays. */
export function stayNew(dataFolder: string): void {
  const former = formerPc(dataFolder);
  if (!former) return;
  rmSync(join(dataFolder, FORMER));
  rmSync(unfinished(folderAside(dataFolder, newPcOf(former.aside))), { recursive: true, force: true });
}

/** Whether the next start makes this PC another one. */
export const isToChange = (dataFolder: string): boolean =>
  [BEGIN, RETURN].some((order) => existsSync(folderAside(dataFolder, order)));

/** Carries out what was ordered, from wherever an earlier start was ended. Nothing in the folder may be open. */
export function finishChange(dataFolder: string): void {
  const beginning = read(folderAside(dataFolder, BEGIN));
  if (beginning) {
    putAside(dataFolder, beginning.aside);
    finish(folderAside(dataFolder, BEGIN), join(dataFolder, FORMER));
  }
  const returning = read(folderAside(dataFolder, RETURN));
  if (returning) {
    putAside(dataFolder, newPcOf(returning.aside));
    const coming = folderAside(dataFolder, returning.aside);
    if (existsSync(coming)) {
      moveAll(coming, dataFolder);
      rmdirSync(coming);
    }
    rmSync(folderAside(dataFolder, RETURN));
  }
}

function putAside(dataFolder: string, name: string): void {
  const folder = folderAside(dataFolder, name);
  if (existsSync(folder)) return;
  moveAll(dataFolder, unfinished(folder));
  finish(unfinished(folder), folder);
}

function moveAll(from: string, to: string): void {
  const names = readdirSync(from).filter((name) => !STAYS.includes(name));
  for (const name of names) finish(join(from, name), join(to, name), PATIENT_WAIT);
}

const read = (file: string): FormerPc | undefined =>
  existsSync(file) ? JSON.parse(readFileSync(file, "utf8")) : undefined;
