import { waitingQuantity } from "../scan/resolveScan";
import { fieldOf } from "./openPopups";

export type TypedTexts = ReadonlyMap<Element, string>;

/** What stands in every field. */
export const typedTexts = (): TypedTexts =>
  new Map([...document.querySelectorAll("input")].map((field) => [field, field.value]));

/**
 * Whether somebody is typing what wasn't there `before`: a name, a sum or a code, but no quantity that waits for one. The
 * lines of the bill go with it.
 */
export function isTypingSince(before: TypedTexts): boolean {
  const field = fieldOf(document.activeElement);
  if (!(field instanceof HTMLInputElement) || field.matches("[data-cart-row] *")) return false;
  return field.value !== before.get(field) && waitingQuantity(field.value) !== field.value;
}
