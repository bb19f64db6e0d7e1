/*
 * Checks that an envelope gives its text back for the right password alone, and that two kinds of
 * failure stay apart: `EnvelopeClosed` for a wrong password or changed content, "not complete" for
 * a file that lacks some of its bytes. Envelopes come from `encryptBackup` in one go or from
 * `writeEnvelope` in pieces, and both are read through `openEnvelope`, on which `decryptBackup`
 * rests. As that reads its source twice, the tests hand it a function that yields the pieces anew.
 */
import { closeSync, openSync, readFileSync } from "node:fs";
import { join } from "node:path";
import { expect, test } from "vitest";
import { temporaryFolder } from "../database/testShop";
import { decryptBackup, EnvelopeClosed, encryptBackup, openEnvelope, writeEnvelope } from "./envelope";

const TEXT = 'نمک 1 کلو, "a\\b" 😀';

test("only the password opens an envelope, and only one that nobody changed", () => {
  const envelope = encryptBackup(TEXT, "open-sesame");
  // With the seal in front, `readSeal` can stop before it reaches the long data.
  expect(Object.keys(JSON.parse(envelope))).toEqual(["version", "algorithm", "salt", "iv", "tag", "data"]);
  expect(encryptBackup(TEXT, "open-sesame")).not.toBe(envelope);
  expect(decryptBackup(envelope, "open-sesame")).toBe(TEXT);
  expect(decryptBackup(encryptBackup("", "p"), "p")).toBe("");

  const { data, ...seal } = JSON.parse(envelope);
  // As another program may write it.
  expect(decryptBackup(JSON.stringify({ data, ...seal, version: 2 }, null, 2), "open-sesame")).toBe(TEXT);

  // Still valid Base64 of the same length, so only the tag can tell that it was changed.
  const changed = { ...seal, data: (data[0] === "A" ? "B" : "A") + data.slice(1) };
  // GCM also knows tags of 4 bytes, which are far easier to hit by chance, so `readSeal` insists
  // on all 16.
  const shortTag = { ...seal, data, tag: Buffer.from(seal.tag, "base64").subarray(0, 4).toString("base64") };
  expect(() => decryptBackup(JSON.stringify(changed), "open-sesame")).toThrow(EnvelopeClosed);
  expect(() => decryptBackup(envelope, "open-Sesame")).toThrow(EnvelopeClosed);
  for (const wrong of [shortTag, seal, { data }, {}, "text"]) {
    expect(() => decryptBackup(JSON.stringify(wrong), "open-sesame"), JSON.stringify(wrong)).toThrow("not complete");
  }
});

test("an envelope written in pieces is the same, and nothing of a changed one comes out", () => {
  const path = join(temporaryFolder(), "backup.mrvb");
  const file = openSync(path, "w");
  // Pieces of every length that Base64 has to join.
  const pieces = Array.from({ length: 50 }, (_, length) => Buffer.alloc(length, "ab"));
  writeEnvelope(file, pieces, "p");
  closeSync(file);
  const envelope = readFileSync(path, "utf8");
  expect(decryptBackup(envelope, "p")).toBe(Buffer.concat(pieces).toString());

  // Seven is no multiple of four, so the Base64 groups are split between pieces and `unpacked` has
  // to join them.
  const cutInPieces = () => envelope.match(/.{1,7}/gs)?.map((part) => Buffer.from(part)) ?? [];
  expect(Buffer.concat([...openEnvelope(cutInPieces, "p")])).toEqual(Buffer.concat(pieces));
  const seen: Buffer[] = [];
  expect(() => {
    // The lengths 0 to 49 make 1225 bytes, one more than a multiple of three, so the data ends in
    // "==" and six times "A" is sure to differ.
    for (const piece of openEnvelope(() => [Buffer.from(envelope.replace(/.{6}"}$/, 'AAAAAA"}'))], "p"))
      seen.push(piece);
  }).toThrow(EnvelopeClosed);
  expect(seen).toEqual([]);
});

test("what was copied by half is never taken for a wrong password, which still is one", () => {
  const envelope = Buffer.from(encryptBackup(TEXT.repeat(9), "open-sesame"));
  const dataAt = envelope.indexOf('"data"');
  // Behind the head each try takes the time of a password.
  const lengths = [...envelope.keys()].filter(
    (length) => length < dataAt || length % 97 < 2 || length > envelope.length - 6,
  );
  const damaged = lengths.map((length): [string, Buffer] => [`cut ${length}`, envelope.subarray(0, length)]);
  // Where the disk was full, a copy has its whole length, and nothing there.
  for (const [from, to] of [
    [0, 9],
    [60, 64],
    [envelope.length - 40, envelope.length],
    [300, 304],
  ] as const) {
    damaged.push([`empty ${from}`, Buffer.from(envelope).fill(0, from, to)]);
  }
  damaged.push(["without its head", envelope.subarray(100)]);
  for (const password of ["open-sesame", "wrong", ""]) {
    const open = (bytes: Buffer) => () => [...openEnvelope(() => [Buffer.from(bytes)], password)];
    // An empty password gets only the last nine cases, the four longest cuts and the five damaged
    // copies, since many of them cost a key derivation.
    for (const [name, bytes] of password ? damaged : damaged.slice(-9)) {
      expect(open(bytes), `${name}, ${password}`).toThrow("not complete");
    }
    if (password !== "open-sesame") expect(open(envelope)).toThrow(EnvelopeClosed);
  }
});
