/** One line of the table, printed at once; a goal that is missed is marked. */
export function report(what: string, measured: string, goal = "", missed = false): void {
  console.log(`${what.padEnd(42)} ${measured.padEnd(42)} ${goal}${missed ? "  MISSED" : ""}`.trimEnd());
}

/** A figure beside the most that it may be. */
export function reportLimit(what: string, value: number, limit: number, unit: string, details = ""): void {
  const shown = `${value.toFixed(value < 10 ? 2 : 0)} ${unit}`;
  report(what, details ? `${shown} (${details})` : shown, `at most ${limit} ${unit}`, value > limit);
}

/** Milliseconds that the work takes. */
export function timed(work: () => unknown): number {
  const start = performance.now();
  work();
  return performance.now() - start;
}

/** The value below which this part of the values lies. */
export function quantile(values: readonly number[], part: number): number {
  return values.toSorted((a, b) => a - b)[Math.floor(values.length * part)] ?? Number.NaN;
}

export const median = (values: readonly number[]) => quantile(values, 0.5);

export const spread = (values: readonly number[]) =>
  `${median(values).toFixed(1)} ms, 95 % below ${quantile(values, 0.95).toFixed(1)}`;
