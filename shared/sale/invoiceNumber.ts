/** The longest starting number that somebody may enter: a barcode that is scanned into its field would number all bills. */
export const LONGEST_START = 9;

/** A running number as it is stored; 0 for a text from which nobody can count on, such as two barcodes in a row. */
export function runningNumber(text: string | null | undefined): number {
  const number = Number(text);
  return Number.isSafeInteger(number) ? Math.max(0, number) : 0;
}

/**
 * The running number of the next bill. `highest` stands on a bill already: it counts in a shop whose counter was lost with
 * an older backup, or is no number.
 */
export function nextInvoice(counter: string | null | undefined, startNumber: string, highest: number): number {
  return Math.max(runningNumber(counter), runningNumber(startNumber), highest + 1);
}

/** The highest number among bills with this prefix; 0 without any. */
export function highestInvoice(ids: Iterable<unknown>, prefix: string): number {
  let highest = 0;
  for (const id of ids) {
    const digits = String(id).startsWith(prefix) ? String(id).slice(prefix.length) : "";
    if (/^\d{1,15}$/.test(digits)) highest = Math.max(highest, Number(digits));
  }
  return highest;
}

/**
 * What was printed since a copy was made is on paper, but not in it. Nobody sells a bill a minute day and night, and a
 * busy hour is in the first thousand: so the numbers go on behind all of them, also when the same copy is used twice.
 */
export const afterGap = (last: number, minutesSinceCopy: number): number =>
  last + 1_000 + Math.max(0, Math.ceil(minutesSinceCopy));
