import type { SentList } from "../../../shared/bridge/storeChannel";
import { withoutNulls } from "./withoutNulls";

const NO_ROWS: readonly never[] = Object.freeze([]);

/** A text as it came from the host: the large lists of the start-up load are bytes until somebody reads them. */
type SentText = string | SentList;

const decoded = (text: SentText): string =>
  typeof text === "string" ? text : text.map((piece) => new TextDecoder().decode(piece)).join("");

/** Each piece begins with the list's bracket or a comma, and the last one ends with the other bracket. */
function rowsOf(piece: Uint8Array): unknown[] {
  const text = new TextDecoder().decode(piece);
  return JSON.parse(`[${text.slice(1, text.endsWith("]") ? -1 : undefined)}]`);
}

/**
 * One version of a key's stored value, as text and parsed. Each form is made from the other when it is first asked
 * for, and then shared by all readers: they must not change what they get.
 */
export class StoredJson {
  #text: SentText | undefined;
  /** The records of a list that has grown, without its brackets: joined texts cost nothing until somebody reads them. */
  #records: string | undefined;
  /** Of a list that came in pieces: the records of those that were parsed so far. */
  readonly #parsedPieces: unknown[][] = [];
  #value: unknown;
  #parsed: boolean;

  private constructor(text: SentText | undefined, value: unknown) {
    this.#text = text;
    this.#value = value;
    this.#parsed = text === undefined;
  }

  static ofText(text: SentText): StoredJson {
    return new StoredJson(text, undefined);
  }

  /** The text is only written when somebody reads it: a list of 27,000 sales changes with every bill. */
  static ofRows(rows: readonly unknown[]): StoredJson {
    return new StoredJson(undefined, rows);
  }

  /**
   * The list with more records, given as text, at its beginning or its end. Nobody has parsed it: 80,000 stock movements
   * grow with every bill.
   */
  grown(records: string, front = false): StoredJson {
    const known = this.#records ?? this.text.slice(1, -1);
    const grown = new StoredJson("", undefined);
    grown.#records = known && (front ? `${records},${known}` : `${known},${records}`);
    grown.#records ||= records;
    return grown;
  }

  get parsed(): boolean {
    return this.#parsed;
  }

  get text(): string {
    if (this.#records !== undefined) {
      this.#text = `[${this.#records}]`;
      this.#records = undefined;
    }
    this.#text = decoded(this.#text ?? JSON.stringify(this.#value));
    return this.#text;
  }

  /** Fails when the text is not JSON. */
  get value(): unknown {
    while (!this.#parsed) this.parseOn();
    return withoutNulls(this.#value);
  }

  /** Parses the next piece of a large list, so that nobody has to wait for all of it at once; any other value whole. */
  parseOn(): void {
    if (typeof this.#text === "object") {
      // The bytes stay, being half as large as their text, which screens that read the records never ask for.
      const piece = this.#text[this.#parsedPieces.length];
      if (piece) {
        this.#parsedPieces.push(rowsOf(piece));
        return;
      }
      this.#value = this.#parsedPieces.flat();
    } else {
      const { text } = this;
      this.#value = text ? JSON.parse(text) : null;
    }
    this.#parsedPieces.length = 0;
    this.#parsed = true;
  }

  /** The records of a list; none when the value is something else. */
  get rows(): readonly unknown[] {
    const { value } = this;
    return Array.isArray(value) ? value : NO_ROWS;
  }

  /** Whether this is the version with that text. */
  reads(text: SentText): boolean {
    return this.text === decoded(text);
  }
}
