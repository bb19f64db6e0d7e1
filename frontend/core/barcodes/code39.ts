import { type BarRun, fromWidths } from "./barRuns";

/** Narrow and wide bars and spaces of each character (ISO/IEC 16388). */
const CODE39: ReadonlyMap<string, string> = new Map(
  `0nnnwwnwnn 1wnnwnnnnw 2nnwwnnnnw 3wnwwnnnnn 4nnnwwnnnw 5wnnwwnnnn 6nnwwwnnnn 7nnnwnnwnw 8wnnwnnwnn 9nnwwnnwnn
   Awnnnnwnnw Bnnwnnwnnw Cwnwnnwnnn Dnnnnwwnnw Ewnnnwwnnn Fnnwnwwnnn Gnnnnnwwnw Hwnnnnwwnn Innwnnwwnn Jnnnnwwwnn
   Kwnnnnnnww Lnnwnnnnww Mwnwnnnnwn Nnnnnwnnww Ownnnwnnwn Pnnwnwnnwn Qnnnnnnwww Rwnnnnnwwn Snnwnnnwwn Tnnnnwnwwn
   Uwwnnnnnnw Vnwwnnnnnw Wwwwnnnnnn Xnwnnwnnnw Ywwnnwnnnn Znwwnwnnnn -nwnnnnwnw .wwnnnnwnn $nwnwnwnnn /nwnwnnnwn
   +nwnnnwnwn %nnnwnwnwn *nwnnwnwnn`
    .split(/\s+/)
    .map((entry): [string, string] => [entry.charAt(0), entry.slice(1)])
    .concat([[" ", "nwwnnnwnn"]]),
);

/** Starts and ends every symbol, and so can't stand in a value. */
const EDGE = "*";
const IN_PLACE_OF_OTHERS = "-";

function code39Allowed(character: string): boolean {
  return character !== EDGE && CODE39.has(character);
}

export function isCode39Value(value: string): boolean {
  return value !== "" && Array.from(value).every(code39Allowed);
}

/** `wide` is the width of a wide bar or space in modules. */
export function code39Bars(value: string, wide = 3): BarRun[] {
  const characters = Array.from(value.toUpperCase(), (each) => (code39Allowed(each) ? each : IN_PLACE_OF_OTHERS));
  const patterns = [EDGE, ...characters, EDGE].map((each) => CODE39.get(each));
  // A narrow space parts the characters.
  return fromWidths(Array.from(patterns.join("n"), (element) => (element === "w" ? wide : 1)));
}
