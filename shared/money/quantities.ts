import type { CartLine } from "../records/sale";
import { grouped } from "./grouped";

type SoldUnit = Pick<CartLine, "unit" | "loose">;

/** Units in which goods are weighed or poured out. In a pack, they tell its size: a sack of rice has the unit Kg. */
const LOOSE_UNITS = ["Kg", "Litre", "Gram", "ML"] as const;

/** Units in which goods are cut off, as cloth is, in the spellings of shops and of their old lists. */
export const LENGTHS: readonly (readonly string[])[] = [
  ["metre", "metres", "meter", "meters", "mtr", "mtrs", "میٹر"],
  ["yard", "yards", "yd", "yds", "gaz", "گز"],
  ["foot", "feet", "ft", "rft", "فٹ"],
];

/** The step of the plus and minus buttons and arrow keys on a loose line; other lines step by 1. */
export const LOOSE_STEP = 0.5;

const isOneOf = (units: readonly string[]) => {
  const known = new Set(units.map((unit) => unit.toLowerCase()));
  return (unit: string | null | undefined): boolean => known.has((unit ?? "").trim().toLowerCase());
};

export const isLooseUnit = isOneOf(LOOSE_UNITS);
export const isLength = isOneOf(LENGTHS.flat());

/** Whether a line is sold by weight, volume or length, so that its quantity may be a fraction. */
export function isLoose(line: SoldUnit): boolean {
  return line.loose ?? isLooseUnit(line.unit);
}

/** The unit shown beside a quantity; none for a packed item, whose "Kg" tells the size of the pack. */
export function saleUnit(line: SoldUnit): string {
  return isLoose(line) || !isLooseUnit(line.unit) ? (line.unit ?? "").trim() : "";
}

/** Every stored quantity is exact to thousandths. */
export function roundQty(qty: number): number {
  return Math.floor(qty * 1000 + 0.5) / 1000;
}

/** Whether a quantity is exact to thousandths, apart from what binary fractions lose. */
export function hasQuantityPrecision(qty: number): boolean {
  return Number.isFinite(qty) && Number.isSafeInteger(Math.round(qty * 1000)) && Math.abs(qty - roundQty(qty)) <= 1e-9;
}

/** Whether a quantity can be sold: above 0, and whole unless the line is loose. */
export function isValidQuantity(qty: number, loose = false): boolean {
  return hasQuantityPrecision(qty) && roundQty(qty) > 0 && (loose || Number.isInteger(qty));
}

/** A quantity for people: "1,234.5 kg", and the bare number for pieces. */
export function formatQty(qty: number, unit?: string | null, loose = isLooseUnit(unit)): string {
  const name = (unit ?? "").trim().toLowerCase();
  const amount = grouped(roundQty(qty));
  return loose && name ? `${amount} ${name}` : amount;
}

/** Whether a product is sold loose: as its own choice says, else by its unit when it comes in no pack. */
export function isLooseProduct(
  attributes: { loose?: string; unit?: string } | null | undefined,
  packSize?: string | null,
): boolean {
  if (attributes?.loose === "Yes") return true;
  if (attributes?.loose === "No") return false;
  const unit = attributes?.unit;
  return (isLooseUnit(unit) || isLength(unit)) && !packSize?.trim();
}

/** The number of items of a bill; a loose line is one item whatever it weighs. */
export function itemCount(lines: readonly (SoldUnit & Pick<CartLine, "quantity">)[]): number {
  return lines.reduce((count, line) => count + (isLoose(line) ? 1 : line.quantity), 0);
}
