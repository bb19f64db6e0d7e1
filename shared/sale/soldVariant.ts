import type { CartLine } from "../records/sale";

/** Which variant a line has sold. Two shirts of a bill often differ in their colour alone. */
export function soldVariant({ size, colors }: Pick<CartLine, "size" | "colors">): string {
  const color = colors?.[0]?.name;
  return [size, color === "No Color" ? "" : color].filter(Boolean).join(" / ");
}
