const NO_ROWS: readonly never[] = Object.freeze([]);

/** A text as it came from the host: the large lists of the start-up load are bytes until somebody reads them. */
type SentText = string | Uint8Array;

const decoded = (text: SentText): string => (typeof text === "string" ? text : new TextDecoder().decode(text));

/**
 * One version of a key's stored value, as text and parsed. Each form is made from the other when it is first asked
 * for, and then shared by all readers: they must not change what they get.
 */
export class StoredJson {
  #text: SentText | undefined;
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

  get parsed(): boolean {
    return this.#parsed;
  }

  get text(): string {
    this.#text = decoded(this.#text ?? JSON.stringify(this.#value));
    return this.#text;
  }

  /** Fails when the text is not JSON. */
  get value(): unknown {
    if (!this.#parsed) {
      // The bytes stay, being half as large as their text, which screens that read the records never ask for.
      const text = decoded(this.#text ?? "");
      this.#value = text ? JSON.parse(text) : null;
      this.#parsed = true;
    }
    return this.#value;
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
