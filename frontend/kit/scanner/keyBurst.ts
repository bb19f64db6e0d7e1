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

  /**
   * What was scanned when Enter comes. Where the PC has stalled on the way, a known code counts, also behind what a
   * person had typed just before.
   */
  scanBefore(enterAt: number, isCode: (text: string) => boolean): Scan | undefined {
    const presses = this.#presses;
    if (enterAt - this.#lastAt > STALLED_GAP_MS) return undefined;
    const start = this.#scanStart(enterAt);
    const scanned = presses.length - start >= SHORTEST_CODE ? scanOf(presses.slice(start)) : undefined;
    if (scanned && isCode(scanned.code)) return scanned;

    for (let from = 0; from <= presses.length - SHORTEST_BARCODE; from += 1) {
      const stalled = scanOf(presses.slice(from));
      if (isCode(stalled.code)) return stalled;
    }
    return scanned;
  }

  /** No person presses two keys at once: what came so fast before a short pause belongs to the same scan. */
  #scanStart(enterAt: number): number {
    const presses = this.#presses;
    const isPause = (place: number) => (presses[place + 1]?.at ?? enterAt) - (presses[place]?.at ?? 0) > SCANNER_GAP_MS;
    let start = presses.length;
    while (start > 0 && !(isPause(start - 1) && (start < 2 || isPause(start - 2)))) start -= 1;
    return start;
  }

  end(): void {
    this.#presses = [];
  }
}

function scanOf(presses: readonly KeyPress[]): Scan {
  const typedInto = new Map<HTMLInputElement, string>();
  for (const { field, before = "" } of presses) if (field && !typedInto.has(field)) typedInto.set(field, before);
  return { code: presses.map(({ key }) => key).join(""), typedInto };
}
