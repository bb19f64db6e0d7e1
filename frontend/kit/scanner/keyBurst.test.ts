/*
 * Feeds keys with invented times to a `KeyBurst` and checks which code it recognises, so no real
 * clock is involved. `typed` ends with an Enter and asks `scanBefore`, while `typedAlone` asks
 * `scanWithoutEnter` after the last key. `KNOWN` plays the shop's codes for both. The gaps are
 * chosen around the limits of 50 and 500 ms.
 */
import { expect, test } from "vitest";
import { KeyBurst } from "./keyBurst";

const BARCODE = "8961000000017";
const KNOWN = new Set([BARCODE, "1031", "D6", "566"]);

/** Each text with the pause before it and between its keys, in milliseconds; then Enter. */
function typed(...texts: [text: string, gap: number, pause?: number][]) {
  const burst = new KeyBurst();
  let at = 0;
  let gap = 0;
  for (const [text, each, pause = each] of texts) {
    // The loop adds `each` before the first key too, so only the rest of the pause is added here:
    // with 5 and 120, 115 now and 5 there.
    at += pause - each;
    for (const key of text) {
      at += each;
      burst.add({ key, at });
    }
    // Enter follows at the pace of the last text. An empty text adds no key and only delays Enter.
    gap = each;
  }
  return burst.scanBefore(at + gap, (text) => KNOWN.has(text))?.code;
}

/** A scanner's or a person's keys without an Enter. */
function typedAlone(text: string, gap: number) {
  const burst = new KeyBurst();
  for (const [place, key] of [...text].entries()) burst.add({ key, at: place * gap });
  return burst.scanWithoutEnter((code) => KNOWN.has(code))?.code;
}

// At 80 ms each key stands alone, so even a known barcode isn't taken. Behind "12" it is found by
// trying later and later starts.
test.each([
  [BARCODE, 5, BARCODE],
  ["1031", 5, "1031"],
  ["1032", 5, undefined],
  ["89999999", 5, "89999999"],
  ["۸۹۹۹۹۹۹۹", 5, "۸۹۹۹۹۹۹۹"],
  [`12${BARCODE}`, 5, BARCODE],
  [BARCODE, 80, undefined],
  ["polo shirt", 5, undefined],
])("%s without an Enter, %d ms a key", (text, gap, code) => {
  expect(typedAlone(text, gap)).toBe(code);
});

// In the stalled scan, "896" is joined across 300 ms because several quick keys came before the
// pause. A single "3" or a "00" isn't joined.
test.each([
  ["a scanner", [[BARCODE, 5]], BARCODE],
  ["a scanner with an unknown code", [["7777777", 5]], "7777777"],
  [
    "a scan right after a typed quantity",
    [
      ["3", 90],
      [BARCODE, 5, 120],
    ],
    BARCODE,
  ],
  [
    "a scan while the PC stalls",
    [
      ["896", 5],
      ["1000000017", 5, 300],
    ],
    BARCODE,
  ],
  [
    "a scan right after a typed quantity, while the PC stalls",
    [
      ["4", 90],
      [BARCODE, 80, 120],
    ],
    BARCODE,
  ],
  [
    "an unknown barcode that ends like a short label, with a pause in front of that",
    [
      ["8961000000", 5],
      ["566", 5, 80],
    ],
    "8961000000566",
  ],
  [
    "a scan of an unknown code with a pause in it",
    [
      ["7777", 5],
      ["123456", 5, 80],
    ],
    "7777123456",
  ],
  ["a short code", [["1031", 5]], "1031"],
  ["a quick hand with an amount that is also a code", [["1031", 80]], undefined],
  ["a person", [["polo shirt", 120]], undefined],
  ["three keys at once", [["103", 5]], undefined],
  ["a short label", [["566", 5]], "566"],
  [
    "a short label behind a typed quantity",
    [
      ["2", 90],
      ["D6", 5, 120],
    ],
    "D6",
  ],
  [
    "a short label behind a quantity in quick keys",
    [
      ["25", 30],
      ["D6", 5, 60],
    ],
    "D6",
  ],
  [
    "two quick keys that are also a label, and Enter",
    [
      ["D6", 30],
      ["", 90],
    ],
    undefined,
  ],
  [
    "a keyboard whose one key writes two noughts",
    [
      ["1", 120],
      ["00", 1, 150],
      ["00", 1, 150],
      ["", 150],
    ],
    undefined,
  ],
  [
    "a scan right after such noughts",
    [
      ["1", 120],
      ["00", 1, 150],
      [BARCODE, 5, 150],
    ],
    BARCODE,
  ],
] satisfies [string, [string, number, number?][], string | undefined][])("%s", (_who, texts, code) => {
  expect(typed(...texts)).toBe(code);
});
