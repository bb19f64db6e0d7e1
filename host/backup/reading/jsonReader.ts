const QUOTE = 34;
const COMMA = 44;
const COLON = 58;
const OPENING_BRACKET = 91;
const BACKSLASH = 92;
const CLOSING_BRACKET = 93;
const SMALL_U = 117;
const OPENING_BRACE = 123;
const CLOSING_BRACE = 125;

const isBlank = (byte: number | undefined) => byte === 32 || byte === 10 || byte === 13 || byte === 9;

/** A character beyond the first 65,536 is written as two of these: `\ud83d\ude00`. */
const LONGEST_ESCAPE = 12;

/**
 * Reads a JSON text of any length from its bytes, of which it never holds more than a part. What is inside a text can be
 * read by a second reader over the pieces of the first.
 */
export class JsonReader {
  readonly #source: Iterator<Buffer>;
  #bytes: Buffer = Buffer.alloc(0);
  #at = 0;
  #isLast = false;

  constructor(source: Iterable<Buffer>) {
    this.#source = source[Symbol.iterator]();
  }

  /** The names of an object's members. The value of each is to be read before the next name. */
  *members(): Generator<string> {
    this.#expect(OPENING_BRACE);
    if (this.#takes(CLOSING_BRACE)) return;
    do {
      const name = JSON.parse(this.value().toString()) as string;
      this.#expect(COLON);
      yield name;
    } while (this.#takes(COMMA));
    this.#expect(CLOSING_BRACE);
  }

  /** The elements of a list, each as its own JSON text. */
  *elements(): Generator<Buffer> {
    this.#expect(OPENING_BRACKET);
    if (this.#takes(CLOSING_BRACKET)) return;
    do yield this.value();
    while (this.#takes(COMMA));
    this.#expect(CLOSING_BRACKET);
  }

  /** The JSON text of the next value, whatever it is. */
  value(): Buffer {
    this.#skipBlanks();
    const parts: Buffer[] = [];
    let depth = 0;
    let isInText = false;
    let isEscaped = false;
    for (;;) {
      const bytes = this.#bytes;
      const start = this.#at;
      let isWhole = false;
      let at = start;
      for (; at < bytes.length && !isWhole; at += 1) {
        const byte = bytes[at];
        if (isInText) {
          if (isEscaped) isEscaped = false;
          else if (byte === BACKSLASH) isEscaped = true;
          else if (byte === QUOTE) {
            isInText = false;
            isWhole = depth === 0;
          }
        } else if (byte === QUOTE) isInText = true;
        else if (byte === OPENING_BRACE || byte === OPENING_BRACKET) depth += 1;
        else if (depth > 0) {
          if (byte === CLOSING_BRACE || byte === CLOSING_BRACKET) depth -= 1;
          isWhole = depth === 0;
        } else if (byte === COMMA || byte === CLOSING_BRACE || byte === CLOSING_BRACKET || isBlank(byte)) break;
      }
      parts.push(bytes.subarray(start, at));
      this.#at = at;
      if (isWhole || at < bytes.length) return parts.length === 1 ? (parts[0] as Buffer) : Buffer.concat(parts);
      if (!this.#readOn()) {
        if (depth > 0 || isInText) throw new Error("The text ends too early.");
        return Buffer.concat(parts);
      }
    }
  }

  /** What a text says, piece by piece, without its quotation marks and escapes. */
  *text(): Generator<Buffer> {
    this.#expect(QUOTE);
    for (;;) {
      while (this.#bytes.length - this.#at < LONGEST_ESCAPE && this.#readOn());
      const bytes = this.#bytes;
      const start = this.#at;
      // No escape is ever cut in two.
      const length = this.#sayText(this.#isLast ? bytes.length : bytes.length - LONGEST_ESCAPE + 1);
      if (this.#isLast && this.#at >= bytes.length) throw new Error("The text ends too early.");
      const isWhole = bytes[this.#at] === QUOTE;
      if (isWhole) this.#at += 1;
      yield bytes.subarray(start, start + length);
      if (isWhole) return;
    }
  }

  /**
   * Takes the escapes out of the text up to its end or to this place. What is left is never longer than how it was
   * written, and stands at the same place; answers its length.
   */
  #sayText(end: number): number {
    const bytes = this.#bytes;
    const start = this.#at;
    // An encrypted text has no escapes at all.
    let at = Math.min(end, placeOf(QUOTE, bytes, start), placeOf(BACKSLASH, bytes, start));
    let to = at;
    while (at < end) {
      const byte = bytes[at] as number;
      if (byte === QUOTE) break;
      if (byte !== BACKSLASH) {
        bytes[to++] = byte;
        at += 1;
        continue;
      }
      const escaped = bytes[at + 1];
      // Nearly all of them, in a text that is JSON itself.
      if (escaped === QUOTE || escaped === BACKSLASH) {
        bytes[to++] = escaped;
        at += 2;
        continue;
      }
      const written = bytes.toString("latin1", at, at + escapeLength(bytes, at));
      to += bytes.write(JSON.parse(`"${written}"`), to);
      at += written.length;
    }
    this.#at = at;
    return to - start;
  }

  /** Refuses anything behind the value that was read. */
  end(): void {
    this.#skipBlanks();
    if (this.#at < this.#bytes.length) throw new Error("The text goes on behind its end.");
  }

  #takes(byte: number): boolean {
    this.#skipBlanks();
    if (this.#bytes[this.#at] !== byte) return false;
    this.#at += 1;
    return true;
  }

  #expect(byte: number): void {
    if (!this.#takes(byte)) throw new Error(`The text has no ${String.fromCharCode(byte)} where one belongs.`);
  }

  #skipBlanks(): void {
    do while (isBlank(this.#bytes[this.#at])) this.#at += 1;
    while (this.#at === this.#bytes.length && this.#readOn());
  }

  /** Puts the next piece behind what is left of this one; false when there is none. */
  #readOn(): boolean {
    if (this.#isLast) return false;
    const { done, value } = this.#source.next();
    if (done) {
      this.#isLast = true;
      return false;
    }
    const rest = this.#bytes.subarray(this.#at);
    this.#bytes = rest.length === 0 ? value : Buffer.concat([rest, value]);
    this.#at = 0;
    return true;
  }
}

function placeOf(byte: number, bytes: Buffer, start: number): number {
  const place = bytes.indexOf(byte, start);
  return place < 0 ? bytes.length : place;
}

function escapeLength(bytes: Buffer, at: number): number {
  if (bytes[at + 1] !== SMALL_U) return 2;
  const isFirstOfTwo = /^\\u[dD][89abAB].{2}\\u$/.test(bytes.toString("latin1", at, at + 8));
  return isFirstOfTwo ? LONGEST_ESCAPE : 6;
}
