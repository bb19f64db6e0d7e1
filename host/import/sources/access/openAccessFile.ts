import { readFile } from "node:fs/promises";
import MDBReader from "mdb-reader";
import { Refusal } from "../../../../shared/refusal";

const TABLE_DESCRIPTION = 2;
/** "LVAL": long texts and pictures. */
const LONG_VALUES = 0x4c41564c;
/** More of them follow each other in no file. */
const LONGEST_CHAINS = { description: 100, values: 1_000_000 };

/** The two codes let the screen ask for the password. */
export class AccessPasswordError extends Refusal {
  override name = "AccessPasswordError";

  constructor(override readonly code: "password_required" | "password_wrong") {
    super(
      code === "password_required"
        ? "This Access database is password protected."
        : "That password is not correct for this Access database.",
    );
  }
}

export async function openAccessFile(path: string, password: string | undefined): Promise<MDBReader> {
  const file = await readFile(path);
  try {
    return new MDBReader(guarded(file), password ? { password } : {});
  } catch (error) {
    const { message } = error as Error;
    if (/password/i.test(message)) throw new AccessPasswordError(password ? "password_wrong" : "password_required");
    // Where the bytes make no sense, the library stumbles in words for programmers.
    const isDamaged = error instanceof RangeError || error instanceof TypeError || /\bpage\b/i.test(message);
    const refusal = new Refusal(`Unable to read Access source: ${isDamaged ? "the file is damaged" : message}`);
    refusal.cause = error;
    throw refusal;
  }
}

/**
 * The library turns the bytes of negative money round where they lie, so that a second reading gives 5 for -5, and it
 * never leaves a chain of pages that a damaged file closes to a ring. So it gets copies, and only so many of a chain.
 */
function guarded(file: Buffer): Buffer {
  let last: keyof typeof LONGEST_CHAINS | undefined;
  let chain = 0;
  file.slice = (start, end) => {
    const page = Buffer.from(file.subarray(start, end));
    const kind = linkKind(page);
    chain = kind === last ? chain + 1 : 1;
    last = kind;
    if (kind && chain > LONGEST_CHAINS[kind]) throw new Error("The file is damaged: its pages run in a circle.");
    return page;
  };
  return file;
}

function linkKind(page: Buffer): keyof typeof LONGEST_CHAINS | undefined {
  if (page[0] === TABLE_DESCRIPTION) return "description";
  return page.length >= 8 && page.readUInt32LE(4) === LONG_VALUES ? "values" : undefined;
}
