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
  /** The records of a list that has grown, without its brackets: joined texts cost nothing until somebody reads them. */
  #records: string | undefined;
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
    if (!this.#parsed) {
      // The bytes stay, being half as large as their text, which screens that read the records never ask for.
      const text = this.#records === undefined ? decoded(this.#text ?? "") : this.text;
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
