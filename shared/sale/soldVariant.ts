import type { CartLine } from "../records/sale";

/** Which variant a line has sold. Two shirts of a bill often differ in their colour alone. */
export function soldVariant({ size, colors }: Pick<CartLine, "size" | "colors">): string {
  const color = colors?.[0]?.name;
  return [size, color === "No Color" ? "" : color].filter(Boolean).join(" / ");
}

/** The name of a line's goods with their variant: "Denim Jeans (32 / Black)". */
export function soldName(line: Pick<CartLine, "name" | "size" | "colors">): string {
  const variant = soldVariant(line);
  return variant ? `${line.name} (${variant})` : line.name;
}
