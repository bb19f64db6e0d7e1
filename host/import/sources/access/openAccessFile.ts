import { readFile } from "node:fs/promises";
import MDBReader from "mdb-reader";
import { Refusal } from "../../../../shared/refusal";
import { markCalculated } from "./calculatedColumns";
import { readResultTypes } from "./resultTypes";

const TABLE_DESCRIPTION = 2;
/** "LVAL": long texts and pictures. */
const LONG_VALUES = 0x4c41564c;
/** More of them follow each other in no file. */
const LONGEST_CHAINS = { description: 100, values: 1_000_000 };

const PAGE = 4_096;
const NO_KEY = 0xfb8abc4e;
const RING = "The file is damaged: its pages run in a circle.";

/** The true types of calculated columns by name, by the page of their table's description. */
type TypesByPage = Map<number, ReadonlyMap<string, number>>;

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

interface AccessFile {
  database: MDBReader;
  /** The calculated columns of a locked file by table: they can't be marked, and so not be read. */
  lost: ReadonlyMap<string, ReadonlySet<string>>;
}

export async function openAccessFile(path: string, password: string | undefined): Promise<AccessFile> {
  const file = await readFile(path);
  const isLocked = isEncrypted(file);
  try {
    const hasCalculated = hasCalculatedColumns(file);
    const types: TypesByPage | undefined = hasCalculated && !isLocked ? new Map() : undefined;
    const database = new MDBReader(guarded(file, types), password ? { password } : {});
    const found = hasCalculated ? readResultTypes(database) : [];
    for (const table of found) types?.set(table.page, table.types);
    return {
      database,
      lost: new Map(isLocked ? found.map((table) => [table.table, new Set(table.types.keys())]) : []),
    };
  } catch (error) {
    const { message } = error as Error;
    if (/password/i.test(message)) throw new AccessPasswordError(password ? "password_wrong" : "password_required");
    // Where the bytes make no sense, the library stumbles in words for programmers.
    const isDamaged = error instanceof RangeError || error instanceof TypeError || /\bpage\b/i.test(message);
    const refusal = new Refusal(
      isLocked && !isNewlyEncrypted(file)
        ? "This Access database is protected in a way that can't be read here. Open it in Access, take its password " +
            "off (Decrypt Database), then choose it again."
        : `Unable to read Access source: ${isDamaged ? "the file is damaged" : message}`,
    );
    refusal.cause = error;
    throw refusal;
  }
}

/**
 * The library turns the bytes of negative money round where they lie, so that a second reading gives 5 for -5, and it
 * never leaves a chain of pages that a damaged file closes to a ring. So it gets copies, and only so many of a chain.
 * With `types`, calculated columns are marked.
 */
function guarded(file: Buffer, types: TypesByPage | undefined): Buffer {
  let last: keyof typeof LONGEST_CHAINS | undefined;
  let chain = 0;
  file.slice = (start, end) => {
    const page = Buffer.from(file.subarray(start, end));
    const kind = linkKind(page);
    chain = kind === last ? chain + 1 : 1;
    last = kind;
    if (kind && chain > LONGEST_CHAINS[kind]) throw new Error(RING);
    if (!types || kind !== "description") return page;
    return markCalculated(wholeDescription(file, page), types.get((start ?? 0) / PAGE));
  };
  return file;
}

/** A wide table's description goes on in further pages, each of which begins with eight bytes of its own. */
function wholeDescription(file: Buffer, first: Buffer) {
  const pages = [first];
  for (let next = first.readUInt32LE(4); next > 0; next = (pages.at(-1) as Buffer).readUInt32LE(4)) {
    if (pages.length > LONGEST_CHAINS.description) throw new Error(RING);
    pages.push(file.subarray(next * PAGE, (next + 1) * PAGE));
  }
  const whole = Buffer.concat(pages.map((page, index) => (index === 0 ? page : page.subarray(8))));
  whole.writeUInt32LE(0, 4);
  return whole;
}

/** Since Access 2010. */
const hasCalculatedColumns = (file: Buffer) => (file[0x14] ?? 0) >= 3;

/** Files since Access 2007 say so by a key, which all of them hide in one way. */
const isEncrypted = (file: Buffer) =>
  file.length >= PAGE && file.readUInt8(0x14) >= 2 && file.readUInt32BE(0x3e) !== NO_KEY;

/** As Access does it since 2010, with the only method that the library has whole. */
const isNewlyEncrypted = (file: Buffer) => file.readUInt32LE(0x29b) === 0x0004_0004;

function linkKind(page: Buffer): keyof typeof LONGEST_CHAINS | undefined {
  if (page[0] === TABLE_DESCRIPTION) return "description";
  return page.length >= 8 && page.readUInt32LE(4) === LONG_VALUES ? "values" : undefined;
}
