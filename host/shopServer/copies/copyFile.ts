import { createCipheriv, createDecipheriv, randomBytes } from "node:crypto";
import { createReadStream, createWriteStream, existsSync } from "node:fs";
import { appendFile, open, rm, stat, writeFile } from "node:fs/promises";
import { Readable } from "node:stream";
import { pipeline } from "node:stream/promises";
import { createGunzip, createGzip } from "node:zlib";
import { INCOMPLETE_BACKUP } from "../../../shared/backup/incompleteBackup";
import { Refusal } from "../../../shared/refusal";
import { decryptBackup, EnvelopeClosed, encryptBackup } from "../../backup/envelope";
import { failureWords } from "../../backup/writing/failureWords";
import { finish, unfinished } from "../../database/media/durableFile";

/*
 * A copy of the shared shop database (`.kvrodb`). Its first line is an envelope, which protects the file's own key with the
 * password; then come the lines of the copy, packed and encrypted with that key, and the 16 bytes that prove them.
 */
const ALGORITHM = "aes-256-gcm";
const TAG_BYTES = 16;
const LONGEST_HEAD = 4_096;
const NOT_OPENED = "The password is wrong, or the file is no copy of a shared shop database.";

/** An older copy may be all that is left of a shop. */
export function checkFree(path: string): void {
  if (existsSync(path)) throw new Refusal("There is a file with this name already. Choose a new name.");
}

/** Writes a copy under a name that is still free. Nothing of that name is there before the copy is whole. */
export async function writeCopy(path: string, password: string, lines: AsyncIterable<string>): Promise<void> {
  checkFree(path);
  const temporary = unfinished(path);
  const [key, iv] = [randomBytes(32), randomBytes(12)];
  const cipher = createCipheriv(ALGORITHM, key, iv);
  try {
    const seal = JSON.stringify({ key: key.toString("base64"), iv: iv.toString("base64") });
    await writeFile(temporary, `${encryptBackup(seal, password)}\n`, { flag: "wx", mode: 0o600 });
    const body = createWriteStream(temporary, { flags: "a" });
    await pipeline(Readable.from(asPieces(lines)), createGzip({ level: 3 }), cipher, body);
    // The whole file is on the disk before it gets its name.
    await appendFile(temporary, cipher.getAuthTag(), { flush: true });
    finish(temporary, path);
  } catch (error) {
    await rm(temporary, { force: true });
    if (!(error as NodeJS.ErrnoException).syscall) throw error;
    throw new Refusal(`The copy could not be written: ${failureWords(error)}`);
  }
}

/**
 * The lines of a copy. Only after the last one is it proved that nobody has changed them: until then they may be stored
 * only where they can be taken back.
 */
export async function* readCopy(path: string, password: string): AsyncGenerator<string> {
  const { key, iv, tag, start, end } = await openCopy(path, password);
  const decipher = createDecipheriv(ALGORITHM, key, iv, { authTagLength: TAG_BYTES }).setAuthTag(tag);
  const unpacked = createGunzip();
  let rest = "";
  try {
    const reading = pipeline(createReadStream(path, { start, end }), decipher, unpacked);
    reading.catch(() => undefined);
    unpacked.setEncoding("utf8");
    for await (const piece of unpacked) {
      const lines = (rest + piece).split("\n");
      rest = lines.pop() ?? "";
      yield* lines;
    }
    await reading;
  } catch (error) {
    // The password has opened the head: it is the right one.
    if (!(error as NodeJS.ErrnoException).syscall) throw new Refusal(INCOMPLETE_BACKUP);
    throw new Refusal(`The copy could not be read: ${failureWords(error)}`);
  }
}

async function openCopy(path: string, password: string) {
  const file = await open(path);
  try {
    const { size } = await stat(path);
    const head = Buffer.alloc(LONGEST_HEAD);
    await file.read(head, 0, LONGEST_HEAD, 0);
    const length = head.indexOf("\n");
    const seal = JSON.parse(decryptBackup(head.toString("utf8", 0, Math.max(0, length)), password));
    const tag = Buffer.alloc(TAG_BYTES);
    await file.read(tag, 0, TAG_BYTES, size - TAG_BYTES);
    const [key, iv] = [seal.key, seal.iv].map((text) => Buffer.from(text, "base64")) as [Buffer, Buffer];
    return { key, iv, tag, start: length + 1, end: size - TAG_BYTES - 1 };
  } catch (error) {
    throw error instanceof EnvelopeClosed ? new Refusal(NOT_OPENED) : error;
  } finally {
    await file.close();
  }
}

/** Short lines one by one would keep the packing busy with themselves. */
async function* asPieces(lines: AsyncIterable<string>): AsyncGenerator<Buffer> {
  for await (const line of lines) yield Buffer.from(`${line}\n`);
}
