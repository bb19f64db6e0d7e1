import { appendFileSync, renameSync, statSync } from "node:fs";
import { join } from "node:path";

/** The host's diary. Callers hand in sentences and errors, never passwords, codes or tokens. */
export interface Log {
  info(message: string): void;
  error(message: string, cause?: unknown): void;
}

const LONGEST = 2 * 1024 * 1024;

/** Writes the diary to `host.log` in the data folder; the one before it is kept as `host.old.log`. */
export function openLog(dataFolder: string): Log {
  const file = join(dataFolder, "host.log");
  const write = (line: string) => {
    try {
      if (sizeOf(file) > LONGEST) renameSync(file, join(dataFolder, "host.old.log"));
      appendFileSync(file, `${new Date().toISOString()} ${line}\n`, { mode: 0o600 });
    } catch {
      // A full disk must not stop the sale that wanted to be noted.
    }
  };
  return {
    info: (message) => write(message),
    error: (message, cause) => write(cause === undefined ? message : `${message}\n${describe(cause)}`),
  };
}

function sizeOf(file: string): number {
  return statSync(file, { throwIfNoEntry: false })?.size ?? 0;
}

/** JSON.parse quotes what it stumbled over, which can be a password. */
const QUOTED_DATA = /(?<=^SyntaxError: Unexpected token ).*(?= is not valid JSON)/s;

/** Stacks alone: the other properties of an error can hold the data that it stumbled over. */
function describe(cause: unknown): string {
  if (!(cause instanceof Error)) return String(cause);
  const text = (cause.stack ?? String(cause)).replace(QUOTED_DATA, "…");
  return cause.cause === undefined ? text : `${text}\nCaused by ${describe(cause.cause)}`;
}
