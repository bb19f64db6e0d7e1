/** The last day on which goods may be sold, as YYYY-MM-DD; a month alone means its last day. Null without a date. */
export function expiryDay(expiry: unknown): string | null {
  const [, year, month, day] = /^(\d{4})-(\d{2})(?:-(\d{2}))?/.exec(String(expiry ?? "")) ?? [];
  if (!year || Number(month) < 1 || Number(month) > 12) return null;
  const hasDay = Number(day) > 0;
  const date = hasDay
    ? Date.UTC(Number(year), Number(month) - 1, Number(day))
    : Date.UTC(Number(year), Number(month), 0);
  return new Date(date).toISOString().slice(0, 10);
}

/** Whether goods may no longer be sold on a day (YYYY-MM-DD). Without an expiry date they never expire. */
export function isExpired(expiry: unknown, day: string): boolean {
  const last = expiryDay(expiry);
  return last !== null && last < day;
}
