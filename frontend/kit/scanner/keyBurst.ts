import { MAKERS_CODE } from "../../../shared/catalogue/batches";
import { normalizeSearch } from "../../../shared/searchText";
import type { TextBox } from "./typeInto";

/** No person types key after key as fast as this; a scanner takes a third of it. */
export const SCANNER_GAP_MS = 50;
export const SHORTEST_CODE = 4;
/** A label of the shop's own can be shorter. */
const SHORTEST_LABEL = 2;
/** What a busy PC can put between two keys of a scan. Only a barcode is long enough to be told from an amount then. */
export const STALLED_GAP_MS = 500;
export const SHORTEST_BARCODE = 8;

/** Whether a text can only be a barcode, be it of goods that nobody knows. An Urdu keyboard has digits of its own. */
export const isBarcode = (text: string): boolean => MAKERS_CODE.test(normalizeSearch(text));

interface KeyPress {
  key: string;
  /** In milliseconds. */
  at: number;
  /** The field that takes the character, and what it held before. */
  field?: TextBox;
  before?: string;
}

export interface Scan {
  code: string;
  /** What the fields held before the scan went into them. */
  typedInto: ReadonlyMap<TextBox, string>;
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
   * person had typed just before. So does a short one, if not even its Enter has kept anybody waiting.
   */
  scanBefore(enterAt: number, isCode: (text: string) => boolean): Scan | undefined {
    const presses = this.#presses;
    if (enterAt - this.#lastAt > STALLED_GAP_MS) return undefined;
    const start = this.#scanStart(enterAt);
    const scanned = presses.length - start >= SHORTEST_CODE ? scanOf(presses.slice(start)) : undefined;
    if (scanned && isCode(scanned.code)) return scanned;
    // The last digits of a barcode that nobody knows can be a label of something else.
    const label = scanned && isBarcode(scanned.code) ? undefined : this.#labelAtEnd(enterAt, isCode);
    return label ?? this.#barcodeAtEnd(0, isCode) ?? scanned;
  }

  /** What was scanned so far, if it is a code of the shop or can only be a barcode: not every scanner sends an Enter. */
  scanWithoutEnter(isCode: (text: string) => boolean): Scan | undefined {
    const start = this.#scanStart(this.#lastAt);
    if (this.#presses.length - start < SHORTEST_CODE) return undefined;
    const scanned = scanOf(this.#presses.slice(start));
    if (isCode(scanned.code)) return scanned;
    return this.#barcodeAtEnd(start, isCode) ?? (isBarcode(scanned.code) ? scanned : undefined);
  }

  /** Whether a scan without an Enter has ended before this key: somebody goes on by hand, or the next code follows. */
  isOverBefore(at: number, isCode: (text: string) => boolean): boolean {
    const pause = at - this.#lastAt;
    const scan = pause > SCANNER_GAP_MS ? this.scanWithoutEnter(isCode) : undefined;
    return scan !== undefined && (pause > STALLED_GAP_MS || (isBarcode(scan.code) && isCode(scan.code)));
  }

  #labelAtEnd(enterAt: number, isCode: (text: string) => boolean): Scan | undefined {
    if (enterAt - this.#lastAt > SCANNER_GAP_MS) return undefined;
    const label = this.#presses.slice(this.#pieceStart(this.#presses.length));
    const isShort = label.length >= SHORTEST_LABEL && label.length < SHORTEST_CODE;
    const scan = isShort ? scanOf(label) : undefined;
    return scan && isCode(scan.code) ? scan : undefined;
  }

  #barcodeAtEnd(start: number, isCode: (text: string) => boolean): Scan | undefined {
    for (let from = start; from <= this.#presses.length - SHORTEST_BARCODE; from += 1) {
      const scan = scanOf(this.#presses.slice(from));
      if (isCode(scan.code)) return scan;
    }
    return undefined;
  }

  /** No person presses two keys at once: what came so fast before a short pause belongs to the same scan. */
  #scanStart(enterAt: number): number {
    let start = enterAt - this.#lastAt > SCANNER_GAP_MS ? this.#presses.length : this.#pieceStart(this.#presses.length);
    for (let before = this.#pieceStart(start); this.#isScanned(before, start); before = this.#pieceStart(start)) {
      start = before;
    }
    return start;
  }

  /** Where the keys begin that came without a pause before this place. */
  #pieceStart(end: number): number {
    let start = Math.max(0, end - 1);
    while (start > 0 && !isPauseBetween(this.#presses[start - 1], this.#presses[start])) start -= 1;
    return start;
  }

  /** One key of some keyboards writes two or three noughts. */
  #isScanned(start: number, end: number): boolean {
    return end - start >= 2 && this.#presses.slice(start, end).some(({ key }) => normalizeSearch(key) !== "0");
  }

  end(): void {
    this.#presses = [];
  }
}

const isPauseBetween = (one?: KeyPress, next?: KeyPress) => (next?.at ?? 0) - (one?.at ?? 0) > SCANNER_GAP_MS;

function scanOf(presses: readonly KeyPress[]): Scan {
  const typedInto = new Map<TextBox, string>();
  for (const { field, before = "" } of presses) if (field && !typedInto.has(field)) typedInto.set(field, before);
  return { code: presses.map(({ key }) => key).join(""), typedInto };
}
