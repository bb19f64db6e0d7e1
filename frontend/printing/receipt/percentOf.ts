import type { CartLine } from "../../../shared/records/sale";

/**
 * The whole per cent that a tax was taken at; none where there is no tax. The tax itself is in whole rupees: on a small
 * bill it is no measure of its rate, which older bills don't carry.
 */
export function percentOf(tax: number, base: number, lines: readonly Pick<CartLine, "taxRate">[]): number | undefined {
  if (!(tax > 0 && base > 0)) return undefined;
  const rate = lines[0]?.taxRate;
  const isRate = rate && lines.every(({ taxRate }) => taxRate === rate);
  return Math.round(isRate ? rate : (tax / base) * 100);
}
