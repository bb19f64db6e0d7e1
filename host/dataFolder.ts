import { mkdirSync, readFileSync, rmSync, writeFileSync } from "node:fs";
import { request } from "node:http";
import { homedir } from "node:os";
import { join } from "node:path";
import { text } from "node:stream/consumers";
import { setTimeout as pause } from "node:timers/promises";
import Database from "better-sqlite3";
import { Refusal } from "../shared/refusal";

/** An older shop's data is brought up to date while it opens. */
const OPENING_LIMIT = 30_000;

/** Where the running host can be asked for an address, and the secret that it wants to hear. */
export interface HostContact {
  port: number;
  secret: string;
}

export type TakenFolder = NonNullable<ReturnType<typeof takeDataFolder>>;

/** Where this PC's user keeps the shop when nobody names a folder. */
export function usualDataFolder(): string {
  if (process.platform === "win32") {
    return join(process.env.APPDATA ?? join(homedir(), "AppData", "Roaming"), "Kavro POS");
  }
  if (process.platform === "darwin") return join(homedir(), "Library", "Application Support", "Kavro POS");
  return join(process.env.XDG_DATA_HOME || join(homedir(), ".local", "share"), "kavro-pos");
}

/** What belongs to this PC and not to the shop, so that it doesn't go along when the shop moves to another PC. */
export function folderOfThisPc(): string {
  if (process.platform === "win32") {
    return join(process.env.LOCALAPPDATA ?? join(homedir(), "AppData", "Local"), "Kavro POS");
  }
  return join(process.env.XDG_STATE_HOME || join(homedir(), ".local", "state"), "kavro-pos");
}

/**
 * Makes the folder and keeps other hosts out of it. Where one is at work already, answers a fresh address of that one
 * instead. It may just be starting, or ending: then the folder is free a moment later.
 */
export async function enterDataFolder(folder: string): Promise<TakenFolder | string> {
  for (const end = performance.now() + OPENING_LIMIT; performance.now() < end; await pause(100)) {
    const entered = takeDataFolder(folder) ?? (await askRunningHost(folder));
    if (entered) return entered;
  }
  throw new Refusal("The shop is already running but does not answer. Restart the PC, then open it again.");
}

function takeDataFolder(folder: string) {
  const lock = lockFolder(folder);
  if (!lock) return null;
  // Left behind by a host that was ended without notice.
  rmSync(contactFile(folder), { force: true });
  return {
    announce: ({ port, secret }: HostContact) =>
      writeFileSync(contactFile(folder), JSON.stringify({ port, secret }), { mode: 0o600, flag: "wx" }),
    release() {
      rmSync(contactFile(folder), { force: true });
      lock.close();
    },
  };
}

/** The lock of a database file is the system's own: it ends with the process, however that ends. */
export function lockFolder(folder: string): Database.Database | null {
  let lock: Database.Database | undefined;
  try {
    mkdirSync(folder, { recursive: true, mode: 0o700 });
    lock = new Database(join(folder, "host.lock"), { timeout: 0 });
    lock.pragma("journal_mode = MEMORY");
    lock.exec("BEGIN EXCLUSIVE");
    return lock;
  } catch (error) {
    lock?.close();
    if ((error as { code?: string }).code === "SQLITE_BUSY") return null;
    throw new Refusal(`The data folder ${folder} can't be written. Choose another one with --data.`);
  }
}

async function askRunningHost(folder: string): Promise<string | null> {
  try {
    const { port, secret } = JSON.parse(readFileSync(contactFile(folder), "utf8")) as HostContact;
    return await askForAddress(port, secret);
  } catch {
    return null;
  }
}

/** Without `fetch`, whose machinery would hold the program on the PC for a while after it has done its work. */
function askForAddress(port: number, secret: string): Promise<string | null> {
  return new Promise((resolve, reject) => {
    const options = { method: "POST", headers: { authorization: secret }, agent: false, timeout: OPENING_LIMIT };
    const asked = request(`http://127.0.0.1:${port}/address`, options, (answer) => {
      text(answer).then((address) => resolve(answer.statusCode === 200 ? address : null), reject);
    });
    asked.on("timeout", () => asked.destroy());
    asked.on("error", reject);
    asked.end();
  });
}

const contactFile = (folder: string) => join(folder, "host.json");
