/** The whole per cent that a tax is of what it was taken on; none where there is no tax. */
export function percentOf(tax: number, base: number): number | undefined {
  return tax > 0 && base > 0 ? Math.round((tax / base) * 100) : undefined;
}
