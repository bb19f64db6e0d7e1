import type { Variant } from "../records/product";
import { Refusal } from "../refusal";
import { word } from "./variantFields";

type Stocked = Pick<Variant, "stock" | "attributes">;

const serialOf = (variant: Stocked | undefined): string => String(variant?.attributes?.serial_imei ?? "").trim();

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

export function refuseMoreUnits(before: Stocked | undefined, after: Stocked): void {
  const problem = oneUnitProblem(before, after);
  if (problem) throw new Refusal(problem);
}
