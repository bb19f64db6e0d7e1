/**
 * The JSON text of a value with the keys of every record in one fixed order, so that equal values give equal texts on
 * every PC. Sorted by character code: a locale's order differs between host and screens.
 */
export function stableEditJson(value: unknown): string {
  return JSON.stringify(value, (_key, part: unknown) => {
    if (typeof part !== "object" || part === null || Array.isArray(part)) return part;
    return Object.fromEntries(Object.entries(part).sort(([a], [b]) => (a < b ? -1 : 1)));
  });
}
