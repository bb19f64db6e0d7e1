import { roundQty } from "../../shared/money/quantities";

type Dimension = "volume" | "weight" | "count";

/** Every unit word that a dose or a pack size may use, with how many millilitres, grams or pieces it stands for. */
const UNITS = new Map<string, { dimension: Dimension; factor: number }>();
function define(dimension: Dimension, factor: number, words: string): void {
  for (const word of words.split(" ")) UNITS.set(word, { dimension, factor });
}
define("volume", 1, "ml millilitre milliliter cc");
define("volume", 1_000, "l ltr litre liter litres liters");
define("weight", 1, "g gm gram grams gms");
define("weight", 1_000, "kg kgs kilo");
define("weight", 40_000, "mann maund");
define("count", 1, "bag bags bori bottle bottles packet packets pack packs piece pieces pc pcs");

interface Measure {
  /** In millilitres, grams or pieces. */
  amount: number;
  dimension: Dimension;
  /** As typed: "200 ml". */
  label: string;
}

/** Reads "200 ml". A bare number takes the fallback unit; null when it can't be read. */
function parseMeasure(text: string | undefined, fallbackUnit = ""): Measure | null {
  const [, number = "", letters = ""] = /^\s*(\d+(?:\.\d+)?)\s*([a-z]*)\b/i.exec(text ?? "") ?? [];
  const unit = letters || fallbackUnit;
  const known = UNITS.get(unit.trim().toLowerCase());
  if (!known || !(Number(number) > 0)) return null;
  return { amount: Number(number) * known.factor, dimension: known.dimension, label: `${number} ${unit}`.trim() };
}

export interface DoseRequest {
  acres: number;
  /** Per acre, as the product says: "200 ml", "1 bag". */
  dose?: string;
  packSize?: string;
  /** What the product is measured in, also when it is sold in packs: a pack size of "400" means 400 ml then. */
  unit: string;
  loose: boolean;
}

export type DoseAnswer = { quantity: number; explanation: string } | { error: string };

const MOST_ACRES = 100_000;

/** How much of a product a field needs, and how that was worked out. */
export function doseQuantity({ acres, dose, packSize, unit, loose }: DoseRequest): DoseAnswer {
  if (!(acres > 0 && acres <= MOST_ACRES)) return { error: "Enter the number of acres." };
  const perAcre = parseMeasure(dose);
  if (!perAcre) return { error: "Set the dose per acre on this product, for example 200 ml or 1 bag." };

  const total = perAcre.amount * acres;
  const start = `${acres} acre × ${perAcre.label} = `;
  if (perAcre.dimension === "count") {
    const quantity = Math.ceil(roundQty(total));
    return { quantity, explanation: `${start}${quantity}` };
  }
  if (loose) {
    const measure = parseMeasure(`1 ${unit}`);
    if (measure?.dimension !== perAcre.dimension) {
      return { error: `Dose ${perAcre.label} cannot be converted to ${unit || "the sale unit"}.` };
    }
    const quantity = roundQty(total / measure.amount);
    return { quantity, explanation: `${start}${quantity} ${unit}` };
  }
  const pack = parseMeasure(packSize, unit);
  if (pack?.dimension !== perAcre.dimension) {
    const size = packSize || "not set";
    return {
      error: `Dose ${perAcre.label} and pack size ${size} use different units. Enter the quantity yourself.`,
    };
  }
  const quantity = Math.max(1, Math.ceil(roundQty(total / pack.amount)));
  const inAll = `${roundQty(total / 1_000)} ${perAcre.dimension === "volume" ? "L" : "kg"}`;
  return { quantity, explanation: `${start}${inAll} → ${quantity} × ${pack.label}` };
}
