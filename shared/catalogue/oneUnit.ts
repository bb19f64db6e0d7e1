import type { Variant } from "../records/product";
import { Refusal } from "../refusal";
import { isSamePack, word } from "./itemFields";

/** A barcode as makers print it on the boxes of all units. An IMEI is longer. */
export const ON_BOXES = /^\d{8,14}$/;

export const IMEI = /^\d{15}$/;

/** By its first digits, the maker's code of the type, an IMEI tells the model. Undefined for other numbers. */
export const phoneType = (number: string): string | undefined => (IMEI.test(number) ? number.slice(0, 8) : undefined);

/**
 * Why numbers can't all be those of phones: beside an IMEI, the barcode of a box or a quantity would be one more. Empty when
 * all is well.
 */
export function otherThanImei(numbers: readonly string[]): string {
  const other = numbers.some((number) => IMEI.test(number)) && numbers.find((number) => !IMEI.test(number));
  return other ? `${other} is no IMEI, as the others are: correct it, or take it out.` : "";
}

type Stocked = Pick<Variant, "stock" | "attributes">;

/** The number of a single phone or the like; empty for other goods. */
export const serialOf = (variant: Pick<Variant, "attributes"> | undefined): string =>
  String(variant?.attributes?.serial_imei ?? "").trim();

/** Whether two phones or the like differ by their numbers alone. */
export function isSameModel(one: Variant, other: Variant): boolean {
  const [first, second] = [one, other].map(({ attributes }) => ({ ...attributes, serial_imei: "" }));
  return one.productId === other.productId && isSamePack(first, second);
}

/**
 * Why a variant can't get this stock: of a phone with a number of its own there is one at most. Rows that have had more
 * keep what they have. Empty when all is well.
 */
export function oneUnitProblem(before: Stocked | undefined, after: Stocked): string {
  const serial = serialOf(after);
  const most = serialOf(before) ? Math.max(1, before?.stock || 0) : 1;
  if (!serial || !(after.stock > most)) return "";
  return `${word("serial_imei", serial)} can have a stock of 0 or 1. Enter one row for each unit, or leave the serial number out.`;
}

/** A phone that is in the shop can't be brought back. A row that stands for several tells nothing of one. */
export function refuseUnitInStock(before: Stocked | undefined, after: Stocked): void {
  const stock = before?.stock ?? 0;
  if (stock > 1) return;
  const serial = serialOf(after);
  if (serial && stock === 1) {
    const unit = word("serial_imei", serial);
    throw new Refusal(`${unit} is in stock, so it can't come back. Check its number, and the returns in Orders.`);
  }
  refuseMoreUnits(before, after);
}

export function refuseMoreUnits(before: Stocked | undefined, after: Stocked): void {
  const problem = oneUnitProblem(before, after);
  if (problem) throw new Refusal(problem);
}
