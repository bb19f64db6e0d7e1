import type { CartLine } from "../../../shared/records/sale";

/**
 * The whole per cent that a tax was taken at; none where there is no tax. The tax itself is in whole rupees: on a small
 * bill it is no measure of its rate, which older bills don't carry. Goods with rates of their own have none together.
 */
export function percentOf(
  tax: number,
  base: number,
  lines: readonly Pick<CartLine, "taxRate" | "ownTaxRate">[],
): number | undefined {
  if (!(tax > 0 && base > 0)) return undefined;
  const rates = new Set(lines.map(({ ownTaxRate, taxRate }) => ownTaxRate ?? taxRate));
  if (rates.size > 1 && lines.some(({ ownTaxRate }) => ownTaxRate !== undefined)) return undefined;
  const [rate] = rates;
  const isRate = rate && rates.size === 1;
  return Math.round(isRate ? rate : (tax / base) * 100);
}
