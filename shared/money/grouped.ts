const formats = new Map<string, Intl.NumberFormat>();

/**
 * A number for people, with commas between its thousands: "1,234.5". Every amount, quantity and count is written by this
 * one function, and on every PC alike: another English than ours writes 12,34,567.
 */
export function grouped(value: number | bigint, decimals = 3, leastDecimals = 0): string {
  const key = `${leastDecimals}-${decimals}`;
  const format =
    formats.get(key) ??
    new Intl.NumberFormat("en-US", { minimumFractionDigits: leastDecimals, maximumFractionDigits: decimals });
  formats.set(key, format);
  return format.format(value);
}

/** "1 bill", "3,000 bills", "0 boxes". */
export const howMany = (count: number, one: string, many = `${one}s`): string =>
  `${grouped(count)} ${count === 1 ? one : many}`;
