/** Random lower-case base-36 characters, for ids that people may have to read out. */
export function randomCharacters(length: number): string {
  const bytes = crypto.getRandomValues(new Uint8Array(length));
  return Array.from(bytes, (byte) => (byte % 36).toString(36)).join("");
}

/** `SM-1735632000000-k3f9`: the prefix, the time in milliseconds and a few random characters. */
export function timedId(prefix: string, now: number, length = 4): string {
  return `${prefix}${now}-${randomCharacters(length)}`;
}

let lastMoment = 0;

/** `exp-1735632000000`: the prefix and the time in milliseconds. Records made in the same one get the next ones. */
export function momentId(prefix: string, now: number): string {
  lastMoment = Math.max(now, lastMoment + 1);
  return `${prefix}${lastMoment}`;
}

/** Ids are numbers in some records and texts in references to them: everywhere they are compared as text. */
export function sameId(a: unknown, b: unknown): boolean {
  return a != null && b != null && String(a) === String(b);
}
