import { Refusal } from "../refusal";

/** An amount in rupees as a record, a form or an imported file gives it. Nothing counts as 0. */
export type MoneyValue = number | string | null | undefined;

/**
 * Rupees in whole paisa, half a paisa away from zero. It rounds the decimals that people read in a number, not the binary
 * fraction just beside them: half a kilo at 16.33 is 817 paisa.
 */
export function wholePaisa(value: number): number {
  const magnitude = Math.abs(value * 100);
  const nearest = Math.round(magnitude);
  // Only beside half a paisa do the two differ, and lists of thousands are summed with this.
  const isClear = Math.abs(magnitude - nearest) < 0.49 || magnitude > 1e14;
  const paisa = isClear ? nearest : Math.round(Number(magnitude.toPrecision(15)));
  // Taken from 0, so that there is no negative zero.
  return value < 0 ? 0 - paisa : paisa;
}

/** An amount as it is typed or stands in a file: digits, and a point before the paisa. */
const DECIMAL = /^([+-]?)(\d+)(?:\.(\d*))?$/;

export const isDecimalText = (text: string): boolean => DECIMAL.test(text);

/** An amount that comes from outside in whole paisa, rounded alike; a text by its digits, exact at any size. */
export function toPaisa(value: MoneyValue): number {
  const [, sign, rupees = "", fraction = ""] =
    DECIMAL.exec(String(value ?? 0).trim()) ?? refuse("Invalid decimal money value");
  if (typeof value === "number") return safePaisa(wholePaisa(value));
  const magnitude = Number(rupees + fraction.slice(0, 2).padEnd(2, "0")) + Number(fraction.charAt(2) >= "5");
  return safePaisa(sign === "-" ? 0 - magnitude : magnitude);
}

/** The same paisa, where they can be stored exactly. */
export function safePaisa(paisa: number): number {
  return Number.isSafeInteger(paisa) ? paisa : refuse("Money exceeds safe paisa range");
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

/** A sum of rupees taken to two decimals. */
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
