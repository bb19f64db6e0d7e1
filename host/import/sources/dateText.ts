export const DAY = 86_400_000;
export const DAYS_SINCE_1900 = Date.UTC(1900, 0, 1);

/** Without the zone letter: other programs store the shop's own time. Undefined for what is no date. */
export function dateTimeText(milliseconds: number): string | undefined {
  const date = new Date(milliseconds);
  return Number.isNaN(date.getTime()) ? undefined : date.toISOString().slice(0, -1);
}
