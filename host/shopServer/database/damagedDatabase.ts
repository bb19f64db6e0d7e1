import { statfsSync } from "node:fs";

/**
 * The built-in database doesn't open, however often it is tried. It is no refusal: to the counters the server is only away,
 * and whoever has signed in on the server PC before still gets in to put this right.
 */
export class DamagedDatabase extends Error {
  override name = "DamagedDatabase";

  /** `reason` is what PostgreSQL says. */
  constructor(reason: string) {
    super(`The shop database of this PC is damaged and doesn't open (${reason}).`);
  }
}

/** Two of the pieces in which the database writes what it does. */
const LEAST_SPACE = 32 * 1024 ** 2;

/** What keeps a sound database from starting. */
const OBSTACLES: [says: RegExp, code: string][] = [
  [/no space left|not enough space|quota exceeded/i, "ENOSPC"],
  [/permission denied/i, "EACCES"],
  [/could not (?:bind|create any TCP)|address already in use/i, "EADDRINUSE"],
  [/lock file/i, "EBUSY"],
  [/cannot allocate memory|shared memory|semaphores|signal 9/i, "ENOMEM"],
  // Windows' numbers for a full memory, a PC that is shutting down and a program that somebody has ended.
  [/exception 0x(?:C0000017|C000009A|C000012D|C000013A|C0000142|40010004)/i, "ENOMEM"],
];

/** What PostgreSQL's programs have written last, and what of this PC keeps them from their work, if anything does. */
export function obstacleIn(folder: string, written: string): { reason: string | undefined; obstacle?: Error } {
  const lines = written.split("\n").filter(Boolean);
  const last = lines.findLast((line) => /\b(?:FATAL|PANIC):/.test(line)) ?? lines.at(-1);
  const reason = last?.replace(/^.*?\b(?:FATAL|PANIC|LOG): +/, "");
  // On a full disk they can't even write that.
  const code = hasSpace(folder) ? OBSTACLES.find(([says]) => says.test(written))?.[1] : "ENOSPC";
  const message = `The shop database could not start: ${reason ?? "it has written nothing"}`;
  return { reason, ...(code && { obstacle: Object.assign(new Error(message), { code }) }) };
}

/** Why a database has ended as it started, by what it has written then; nothing when it wrote nothing. */
export function whyNotStarted(folder: string, written: string): Error | undefined {
  const { reason, obstacle } = obstacleIn(folder, written);
  return obstacle ?? (reason === undefined ? undefined : new DamagedDatabase(reason));
}

/** Whether a database that lies here has room for its next start. */
export function hasSpace(folder: string): boolean {
  const { bavail, bsize } = statfsSync(folder);
  return bavail * bsize >= LEAST_SPACE;
}

/**
 * PostgreSQL's codes for broken contents: its own inner errors, missing files, unreadable ones, a store whose database or
 * password is gone.
 */
const DAMAGED = /^(?:XX|58P01|58030|3D000|28)/;

/** The damage that an answer of the built-in database tells of. */
export function damageIn(error: unknown): DamagedDatabase | undefined {
  if (error instanceof DamagedDatabase) return error;
  const { code, message } = error as { code?: unknown; message?: string };
  return typeof code === "string" && DAMAGED.test(code) ? new DamagedDatabase(String(message)) : undefined;
}
