/*
 * Checks hashing and verifying of passwords against hashes built independently with Node's crypto.
 * Fresh hashes come from the code itself, while older and malformed ones are put together by a
 * helper.
 */
import { createHash, pbkdf2Sync } from "node:crypto";
import { describe, expect, it } from "vitest";
import { hashPassword, isLegacyPasswordHash, passwordNeedsUpgrade, verifyPassword } from "./passwords";

const salt = Buffer.alloc(16, 7);
const base64 = (bytes: Buffer) => bytes.toString("base64");
/**
 * The key is derived with 1,000 rounds whatever count is written, so a text with another count
 * serves only checks that read the count or must fail.
 */
const stored = (iterations: string, saltBytes = salt, key = pbkdf2Sync("till-22", salt, 1_000, 32, "sha256")) =>
  `pbkdf2$${iterations}$${base64(saltBytes)}$${base64(key)}`;

describe("passwords", () => {
  it("verify only against their own hash, as typed", async () => {
    const hash = await hashPassword("till-22 ");
    // In base64, 16 salt bytes take 24 characters and 32 key bytes take 44.
    expect(hash).toMatch(/^pbkdf2\$600000\$.{24}\$.{44}$/);
    // A fresh salt makes two hashes of one password differ.
    expect(await hashPassword("till-22 ")).not.toBe(hash);
    expect(await verifyPassword("till-22 ", hash)).toBe(true);
    expect(await verifyPassword("till-22", hash)).toBe(false);
  });

  it("verify against hashes of older versions, which are then due for a fresh one", async () => {
    const legacy = createHash("sha256").update("till-22:kavro-pos-users").digest("hex");
    expect(await verifyPassword("till-22", legacy)).toBe(true);
    expect(await verifyPassword("till-22", stored("1000"))).toBe(true);
    expect([legacy, stored("599999")].map(passwordNeedsUpgrade)).toEqual([true, true]);
    expect([stored("600000"), stored("2000000")].map(passwordNeedsUpgrade)).toEqual([false, false]);
    expect(isLegacyPasswordHash(legacy.toUpperCase())).toBe(false);
  });

  // "01000" and the text with a trailing "$" carry the right key for 1,000 rounds, so only the
  // strict format check refuses them. The asterisks make the base64 decoding throw, which must
  // also end as false.
  it.each([
    undefined,
    "",
    "reset-required",
    "A".repeat(64),
    stored("0"),
    stored("01000"),
    stored("-1000"),
    stored("2000001"),
    `${stored("1000")}$`,
    stored("1000").split("$").slice(0, 3).join("$"),
    stored("1000", Buffer.alloc(15, 7)),
    stored("1000", salt, Buffer.alloc(31)),
    "pbkdf2$1000$***$***",
  ])("never verify against %j", async (text) => {
    expect(await verifyPassword("till-22", text)).toBe(false);
    expect(await verifyPassword("", text)).toBe(false);
  });
});
