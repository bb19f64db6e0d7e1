import { Refusal } from "../refusal";

/** An amount in rupees as a record, a form or an imported file gives it. Nothing counts as 0. */
export type MoneyValue = number | string | null | undefined;

/**
 * Rupees to whole paisa, half a paisa away from zero. Works on the decimal text, never on the binary fraction, so that
 * no amount drifts: 1.005 is 101 paisa.
 */
export function toPaisa(value: MoneyValue): number {
  const [, sign, rupees, fraction = ""] =
    /^([+-]?)(\d+)(?:\.(\d*))?$/.exec(String(value ?? 0).trim()) ?? refuse("Invalid decimal money value");
  const magnitude = BigInt(rupees + fraction.slice(0, 2).padEnd(2, "0")) + (fraction.charAt(2) >= "5" ? 1n : 0n);
  if (magnitude > BigInt(Number.MAX_SAFE_INTEGER)) refuse("Money exceeds safe paisa range");
  return Number(sign === "-" ? -magnitude : magnitude);
}

/** Whole paisa as rupees with two decimals: 12345 gives 123.45. */
export function fromPaisa(amount: number): string {
  if (!Number.isSafeInteger(amount)) refuse("Invalid paisa");
  const digits = String(Math.abs(amount)).padStart(3, "0");
  return `${amount < 0 ? "-" : ""}${digits.slice(0, -2)}.${digits.slice(-2)}`;
}

/** An amount written with exactly two decimals. */
export function decimalMoney(value: MoneyValue): string {
  return fromPaisa(toPaisa(value));
}

/** Price times quantity in paisa, exact at any size, half a paisa away from zero. */
export function linePaisa(price: MoneyValue, quantity: number | string): bigint {
  const [, sign, whole, fraction = ""] =
    /^([+-]?)(\d+)(?:\.(\d{1,8}))?$/.exec(String(quantity)) ?? refuse("Invalid quantity precision");
  const scale = 10n ** BigInt(fraction.length);
  const scaledQuantity = BigInt(`${whole}${fraction}`) * (sign === "-" ? -1n : 1n);
  const product = BigInt(toPaisa(price)) * scaledQuantity;
  const magnitude = ((product < 0n ? -product : product) + scale / 2n) / scale;
  return product < 0n ? -magnitude : magnitude;
}

/**
 * A sum of rupees in whole paisa, half a paisa upwards. It rounds the decimals that people read in a number, not the
 * binary fraction just beside them: half a kilo at 16.33 is 817 paisa.
 */
export function wholePaisa(value: number): number {
  const scaled = value * 100;
  const nearest = Math.round(scaled);
  // Only beside half a paisa do the two differ, and lists of thousands are summed with this.
  const isClear = Math.abs(scaled - nearest) < 0.49 && Math.abs(scaled) < 1e12;
  // Adding 0 turns a negative zero into a plain one.
  return (isClear ? nearest : Math.round(Number(scaled.toPrecision(15)))) + 0;
}

/** A sum of rupees taken to two decimals, half a paisa upwards. */
export function money(value: number): number {
  return wholePaisa(value) / 100;
}

/** Whether the store can hold an amount to the paisa. */
export const isSafeMoney = (rupees: number): boolean => Number.isSafeInteger(wholePaisa(rupees));

/** A sum taken to the nearest rupee, half a rupee upwards: bills are made out in whole rupees. */
export function wholeRupees(value: number): number {
  return Math.round(Number(value.toPrecision(15))) + 0;
}

function refuse(message: string): never {
  throw new Refusal(message);
}
