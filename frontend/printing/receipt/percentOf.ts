import type { CartLine } from "../../../shared/records/sale";

/**
 * The per cent that a tax was taken at, as the lines carry it; none where there is no tax. Older bills don't tell: there
 * it is worked out, to whole ones, since the tax itself is in whole rupees.
 */
export function percentOf(tax: number, base: number, lines: readonly Pick<CartLine, "taxRate">[]): number | undefined {
  if (!(tax > 0 && base > 0)) return undefined;
  const rate = lines[0]?.taxRate;
  const isRate = rate && lines.every(({ taxRate }) => taxRate === rate);
  return isRate ? rate : Math.round((tax / base) * 100);
}
