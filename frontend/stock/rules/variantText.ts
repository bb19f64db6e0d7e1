import type { CatalogueItem } from "../../catalogue";
import { getBusinessTypeId } from "../../core/settings";
import { businessCartLayout } from "../../sale";

type Described = Partial<Pick<CatalogueItem, "size" | "variantLabel" | "loose" | "unit">> & {
  /** A text on older records. */
  color?: Pick<CatalogueItem["color"], "name"> | string;
};

const joined = (words: readonly (string | false | undefined)[], between: string) => words.filter(Boolean).join(between);

/** What tells a variant from the others of its product, on one line: "M / Red", "5 · per Kg". */
export function variantText({ size, color, variantLabel, loose, unit }: Described): string {
  const colorName = typeof color === "string" ? color : color?.name;
  const words = joined([size, colorName !== "No Color" && colorName, variantLabel], " / ");
  return joined([words, loose && unit && `per ${unit}`], " · ") || "—";
}

/** The title of the column that holds it, in the words of the shop's trade. */
export function variantHeader(): string {
  return businessCartLayout(getBusinessTypeId()).variant;
}
