const MOST_LABELS = 100;

/** The typed count with one label more or less. */
export const steppedCount = (typed: string, step: 1 | -1): string =>
  String(Math.min(MOST_LABELS, Math.max(1, (Number(typed) || 1) + step)));

export function canPrintLabels(typed: string): boolean {
  const count = Number(typed);
  return Number.isInteger(count) && count >= 1 && count <= MOST_LABELS;
}
