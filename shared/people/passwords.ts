/** PBKDF2 rounds of every new hash; older hashes with fewer still verify and are then replaced. */
const ITERATIONS = 600_000;
/** Bounds the work that a stored text can demand. */
const MOST_ITERATIONS = 2_000_000;
const SALT_BYTES = 16;
const KEY_BYTES = 32;

const CURRENT_PREFIX = "pbkdf2$";
/** Followed every password in the hashes of early versions; only verifies those. */
const LEGACY_SUFFIX = ":kavro-pos-users";

/** The stored form of a new password, with a fresh random salt. */
export async function hashPassword(password: string): Promise<string> {
  const salt = crypto.getRandomValues(new Uint8Array(SALT_BYTES));
  const key = await derive(password, salt, ITERATIONS);
  return `${CURRENT_PREFIX}${ITERATIONS}$${toBase64(salt)}$${toBase64(key)}`;
}

/** Whether a typed password belongs to a stored hash. Anything that is no hash matches no password. */
export async function verifyPassword(password: string, stored: unknown): Promise<boolean> {
  if (typeof password !== "string" || typeof stored !== "string") return false;
  try {
    if (stored.startsWith(CURRENT_PREFIX)) return await verifyCurrent(password, stored);
    return isLegacyPasswordHash(stored) && (await legacyHash(password)) === stored;
  } catch {
    return false;
  }
}

/** For a hash that has just verified: whether a fresh one should take its place. */
export function passwordNeedsUpgrade(stored: string): boolean {
  return !stored.startsWith(CURRENT_PREFIX) || Number(stored.split("$")[1]) < ITERATIONS;
}

/** Whether a hash was made by an early version. */
export function isLegacyPasswordHash(stored: unknown): boolean {
  return typeof stored === "string" && /^[0-9a-f]{64}$/.test(stored);
}

/** The 32-byte PBKDF2-HMAC-SHA-256 key of a password. */
async function derive(
  password: string,
  salt: Uint8Array<ArrayBuffer>,
  iterations: number,
): Promise<Uint8Array<ArrayBuffer>> {
  const material = await crypto.subtle.importKey("raw", new TextEncoder().encode(password), "PBKDF2", false, [
    "deriveBits",
  ]);
  const bits = await crypto.subtle.deriveBits(
    { name: "PBKDF2", hash: "SHA-256", salt, iterations },
    material,
    KEY_BYTES * 8,
  );
  return new Uint8Array(bits);
}

async function verifyCurrent(password: string, stored: string): Promise<boolean> {
  const [, iterations = "", saltText = "", keyText = "", ...rest] = stored.split("$");
  if (rest.length > 0 || !/^[1-9]\d*$/.test(iterations) || Number(iterations) > MOST_ITERATIONS) return false;
  const salt = fromBase64(saltText);
  const key = fromBase64(keyText);
  if (salt.length !== SALT_BYTES || key.length !== KEY_BYTES) return false;
  const typed = await derive(password, salt, Number(iterations));
  // Every byte is looked at, so that the time taken says nothing about where they differ.
  return typed.reduce((difference, byte, index) => difference | (byte ^ (key[index] ?? 0)), 0) === 0;
}

async function legacyHash(password: string): Promise<string> {
  const digest = await crypto.subtle.digest("SHA-256", new TextEncoder().encode(password + LEGACY_SUFFIX));
  return Array.from(new Uint8Array(digest), (byte) => byte.toString(16).padStart(2, "0")).join("");
}

function toBase64(bytes: Uint8Array): string {
  return btoa(String.fromCharCode(...bytes));
}

function fromBase64(text: string): Uint8Array<ArrayBuffer> {
  return Uint8Array.from(atob(text), (character) => character.charCodeAt(0));
}
