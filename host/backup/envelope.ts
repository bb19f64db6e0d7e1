import { createCipheriv, createDecipheriv, randomBytes, scryptSync } from "node:crypto";
import { writeFileSync, writeSync } from "node:fs";
import { incomplete } from "./reading/incomplete";
import { JsonReader } from "./reading/jsonReader";

/*
 * The envelope protects a text with a password: one line of JSON that holds the encrypted text and says how it was
 * encrypted. Backup files are longer than any text that Node can hold, so they are written and read in pieces.
 */

const ALGORITHM = "aes-256-gcm";
const TAG_BYTES = 16;
/** Takes the tag's place until everything is encrypted. */
const NO_TAG = "=".repeat(24);

/** The wrong password, or a file in which something was changed: the two look the same. */
export class EnvelopeClosed extends Error {
  override name = "EnvelopeClosed";
}

export function encryptBackup(text: string, password: string): string {
  const { cipher, start } = startEnvelope(password);
  const data = Buffer.concat([cipher.update(text, "utf8"), cipher.final()]).toString("base64");
  return start.replace(NO_TAG, cipher.getAuthTag().toString("base64")) + data + END;
}

export function decryptBackup(envelope: string, password: string): string {
  return Buffer.concat([...openEnvelope(() => [Buffer.from(envelope)], password)]).toString();
}

/** Writes the envelope of a text into an empty file; answers its length. */
export function writeEnvelope(file: number, text: Iterable<Buffer>, password: string): number {
  const { cipher, start } = startEnvelope(password);
  let length = 0;
  const write = (written: string) => {
    writeFileSync(file, written);
    length += written.length;
  };
  write(start);
  let rest = Buffer.alloc(0);
  for (const piece of text) {
    const encrypted = Buffer.concat([rest, cipher.update(piece)]);
    // Only whole groups of three bytes, so that the pieces make one Base64 text.
    const whole = encrypted.length - (encrypted.length % 3);
    write(encrypted.toString("base64", 0, whole));
    rest = encrypted.subarray(whole);
  }
  write(Buffer.concat([rest, cipher.final()]).toString("base64") + END);
  writeSync(file, cipher.getAuthTag().toString("base64"), start.indexOf(NO_TAG));
  return length;
}

/**
 * What an envelope protects, in pieces. None comes before the whole of it has proved to be as it was written. One that isn't
 * whole is refused as that, whatever the password.
 */
export function* openEnvelope(read: () => Iterable<Buffer>, password: string): Generator<Buffer> {
  let open: () => Generator<Buffer>;
  try {
    const { salt, iv, tag } = readSeal(new JsonReader(read()));
    const key = keyOf(password, salt);
    open = () => decrypted(new JsonReader(read()), key, iv, tag);
    for (const _ of open());
  } catch (error) {
    throw error instanceof EnvelopeClosed ? error : incomplete(error);
  }
  yield* open();
}

const END = '"}';

function startEnvelope(password: string) {
  const salt = randomBytes(16);
  const iv = randomBytes(12);
  const [saltText, ivText] = [salt, iv].map((bytes) => bytes.toString("base64"));
  return {
    cipher: createCipheriv(ALGORITHM, keyOf(password, salt), iv),
    start: `{"version":1,"algorithm":"${ALGORITHM}","salt":"${saltText}","iv":"${ivText}","tag":"${NO_TAG}","data":"`,
  };
}

const keyOf = (password: string, salt: Buffer) => scryptSync(password, salt, 32, { N: 16_384, r: 8, p: 1 });

/** How many bytes each has. */
const SEAL = { salt: 16, iv: 12, tag: TAG_BYTES };

function readSeal(envelope: JsonReader): Record<keyof typeof SEAL, Buffer> {
  const seal: Record<string, Buffer> = {};
  for (const name of envelope.members()) {
    if (name === "data") for (const _ of envelope.text());
    else seal[name] = Buffer.from(String(JSON.parse(envelope.value().toString())), "base64");
    const { salt, iv, tag } = seal;
    if (!salt || !iv || !tag) continue;
    if (Object.entries(SEAL).some(([part, length]) => seal[part]?.length !== length)) break;
    return { salt, iv, tag };
  }
  throw new Error("The envelope has no whole seal.");
}

function* decrypted(envelope: JsonReader, key: Buffer, iv: Buffer, tag: Buffer): Generator<Buffer> {
  const decipher = createDecipheriv(ALGORITHM, key, iv, { authTagLength: TAG_BYTES }).setAuthTag(tag);
  let isThere = false;
  for (const name of envelope.members()) {
    if (name !== "data") {
      envelope.value();
      continue;
    }
    isThere = true;
    for (const bytes of unpacked(envelope.text())) yield decipher.update(bytes);
  }
  if (!isThere) throw new Error("The envelope is empty.");
  try {
    yield decipher.final();
  } catch (cause) {
    throw new EnvelopeClosed("The password is wrong, or the file was changed.", { cause });
  }
}

/** The bytes of a Base64 text. Where a copy has gaps, there are none. */
function* unpacked(text: Iterable<Buffer>): Generator<Buffer> {
  let rest = "";
  for (const piece of text) {
    if (rest.endsWith("=")) throw new Error("The text goes on behind its end.");
    const packed = rest + piece.toString("latin1");
    // Four characters stand for three bytes. The last ones are kept back: only they may be filled up.
    const whole = Math.max(0, packed.length - 1 - ((packed.length - 1) % 4));
    yield bytesOf(packed.slice(0, whole));
    rest = packed.slice(whole);
  }
  yield bytesOf(rest);
}

function bytesOf(packed: string): Buffer {
  const bytes = Buffer.from(packed, "base64");
  // Whatever isn't Base64 is passed over.
  if (bytes.length === Math.floor((packed.replace(/={1,2}$/, "").length * 3) / 4)) return bytes;
  throw new Error("The text is no Base64.");
}
