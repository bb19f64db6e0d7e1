import { createHash } from "node:crypto";

const LETTERS = "ABCDEFGHJKLMNPQRSTUVWXYZ23456789";

/**
 * What people compare on the counter and on the server PC: 80 bits of the fingerprint of the shop's authority, in letters
 * and digits that nobody takes for one another.
 */
export function comparisonCode(authority: Uint8Array): string {
  const bits = [...createHash("sha256").update(authority).digest()]
    .map((byte) => byte.toString(2).padStart(8, "0"))
    .join("");
  const letters = Array.from(
    { length: 16 },
    (_, place) => LETTERS[Number.parseInt(bits.slice(place * 5, place * 5 + 5), 2)],
  );
  return letters.join("").replace(/(.{4})(?=.)/g, "$1-");
}
