import { ean13CheckDigit } from "../../../shared/catalogue/ean13CheckDigit";
import { type BarRun, fromModules } from "./barRuns";

/** The modules of the digits 0 to 9 (ISO/IEC 15420): in the left half with odd parity; the other sets follow from it. */
const EAN_L = "0001101 0011001 0010011 0111101 0100011 0110001 0101111 0111011 0110111 0001011".split(" ");
const EAN_R = EAN_L.map((modules) => modules.replace(/./g, (module) => (module === "1" ? "0" : "1")));
const EAN_G = EAN_R.map((modules) => Array.from(modules).reverse().join(""));

/** Which sets the left half uses tells the first digit. */
const EAN_PARITY = "LLLLLL LLGLGG LLGGLG LLGGGL LGLLGG LGGLLG LGGGLL LGLGLG LGLGGL LGGLGL".split(" ");

const EDGE = "101";
const MIDDLE = "01010";

export function isEan13Value(value: string): boolean {
  return /^\d{13}$/.test(value) && Number(value.charAt(12)) === ean13CheckDigit(value.slice(0, 12));
}

/** The digits to draw: twelve of the value and the check digit that belongs to them. */
export function ean13Digits(value: string): number[] {
  const first12 = value.replace(/\D/g, "").padStart(12, "0").slice(0, 12);
  return [...Array.from(first12, Number), ean13CheckDigit(first12)];
}

export function ean13Modules(value: string): string {
  const [first = 0, ...digits] = ean13Digits(value);
  const parity = EAN_PARITY[first] ?? "";
  const left = digits.slice(0, 6).map((digit, index) => (parity.charAt(index) === "G" ? EAN_G : EAN_L)[digit]);
  const right = digits.slice(6).map((digit) => EAN_R[digit]);
  return [EDGE, ...left, MIDDLE, ...right, EDGE].join("");
}

export function ean13Bars(value: string): BarRun[] {
  return fromModules(ean13Modules(value));
}
