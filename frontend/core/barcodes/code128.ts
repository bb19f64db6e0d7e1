/*
 * Turns printable text into the bars of a Code 128 symbol. The text first becomes a list of
 * numbers, switching between set B, one character per value, and set C, two digits per value.
 * Checksum and stop close that list, and each number then picks its widths from the table by
 * index.
 */
import { type BarRun, fromWidths } from "./barRuns";

const START_B = 104;
const START_C = 105;
const TO_C = 99;
const TO_B = 100;
const STOP = 106;

/** The widths of bars and spaces of each value from 0 to 106 (ISO/IEC 15417). */
const CODE128 = `
  212222 222122 222221 121223 121322 131222 122213 122312 132212 221213 221312 231212 112232 122132 122231 113222
  123122 123221 223211 221132 221231 213212 223112 312131 311222 321122 321221 312212 322112 322211 212123 212321
  232121 111323 131123 131321 112313 132113 132311 211313 231113 231311 112133 112331 132131 113123 113321 133121
  313121 211331 231131 213113 213311 213131 311123 311321 331121 312113 312311 332111 314111 221411 431111 111224
  111422 121124 121421 141122 141221 112214 112412 122114 122411 142112 142211 241211 221114 413111 241112 134111
  111242 121142 121241 114212 124112 124211 411212 421112 421211 212141 214121 412121 111143 111341 131141 114113
  114311 411113 411311 113141 114131 311141 411131 211412 211214 211232 2331112`
  .trim()
  .split(/\s+/);

const PRINTABLE = /^[ -~]*$/;

export function isCode128Value(value: string): boolean {
  return value !== "" && PRINTABLE.test(value);
}

/** The symbol's values with start, checksum and stop. Runs of digits are packed in pairs where that is shorter. */
export function code128Values(value: string): number[] {
  if (!PRINTABLE.test(value)) throw new Error("Barcode must use printable ASCII characters.");
  const digitsAt = (position: number) => /^\d*/.exec(value.slice(position))?.[0].length ?? 0;
  const letterAt = (position: number) => value.charCodeAt(position) - 32;

  const leading = digitsAt(0);
  // An even run at the start needs no switch: "1234" gives 105, 12, 34, 82, 106.
  let isPaired = leading >= 4 && leading % 2 === 0;
  const values = [isPaired ? START_C : START_B];
  let position = 0;
  while (position < value.length) {
    const digits = digitsAt(position);
    // Switching to pairs costs a value and switching back another, so four digits inside a text
    // gain nothing, while six take five values instead of six.
    const isWorthPairs = digits >= 6 || (digits >= 4 && (position === 0 || position + digits === value.length));
    if (isPaired && digits >= 2) {
      values.push(Number(value.slice(position, position + 2)));
      position += 2;
    } else if (isPaired) {
      values.push(TO_B);
      isPaired = false;
    } else {
      // The odd digit of a run stands before its pairs.
      if (!isWorthPairs || digits % 2 === 1) values.push(letterAt(position++));
      // "12345" writes 17 for its 1, then 99; the next rounds add 23 and 45.
      if (isWorthPairs) {
        values.push(TO_C);
        isPaired = true;
      }
    }
  }
  // The start and the first value after it both weigh 1: "A" gives (104 + 33) % 103 = 34.
  const checksum = values.reduce((sum, each, index) => sum + each * Math.max(1, index), 0) % 103;
  return [...values, checksum, STOP];
}

export function code128Bars(value: string): BarRun[] {
  // Six widths a value keep bars and spaces alternating across the joins; the stop's seventh ends
  // on a bar.
  return fromWidths(code128Values(value).flatMap((each) => Array.from(CODE128[each] ?? "", Number)));
}
