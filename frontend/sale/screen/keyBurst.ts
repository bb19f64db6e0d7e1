/** No person types key after key as fast as this; a scanner takes a third of it. */
export const SCANNER_GAP_MS = 50;
const SHORTEST_CODE = 4;
/** What a busy PC can put between two keys of a scan. Only a barcode is long enough to be told from an amount then. */
const STALLED_GAP_MS = 500;
const SHORTEST_BARCODE = 8;

interface KeyPress {
  key: string;
  /** In milliseconds. */
  at: number;
  /** The field that takes the character, and what it held before. */
  field?: HTMLInputElement;
  before?: string;
}

export interface Scan {
  code: string;
  /** What the fields held before the scan went into them. */
  typedInto: ReadonlyMap<HTMLInputElement, string>;
}

/** Tells a scanner, which types a code and Enter within a moment, from a person. */
export class KeyBurst {
  #presses: KeyPress[] = [];

  /** Takes every character that is typed. */
  add(press: KeyPress): void {
    if (press.at - this.#lastAt > STALLED_GAP_MS) this.end();
    this.#presses.push(press);
  }

  get #lastAt(): number {
    return this.#presses.at(-1)?.at ?? Number.NEGATIVE_INFINITY;
  }

  /** What was scanned when Enter comes; a known code counts even where the PC has stalled on the way. */
  scanBefore(enterAt: number, isCode: (text: string) => boolean): Scan | undefined {
    const scanned = this.#since(SCANNER_GAP_MS, enterAt, SHORTEST_CODE);
    const stalled = this.#since(STALLED_GAP_MS, enterAt, SHORTEST_BARCODE);
    return [scanned, stalled].find((scan) => scan && isCode(scan.code)) ?? scanned;
  }

  /** The characters after the last pause that was longer. */
  #since(gap: number, enterAt: number, shortest: number): Scan | undefined {
    const presses = this.#presses;
    const isPause = (place: number) => (presses[place + 1]?.at ?? enterAt) - (presses[place] as KeyPress).at > gap;
    const pause = presses.findLastIndex((_, place) => isPause(place));
    const part = presses.slice(pause + 1);
    if (part.length < shortest) return undefined;
    const typedInto = new Map<HTMLInputElement, string>();
    for (const { field, before = "" } of part) if (field && !typedInto.has(field)) typedInto.set(field, before);
    return { code: part.map(({ key }) => key).join(""), typedInto };
  }

  end(): void {
    this.#presses = [];
  }
}
