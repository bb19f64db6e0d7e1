const MOST_LABELS = 100;

/** The typed count with one label more or less; what is no number stays. */
export function steppedCount(typed: string, step: 1 | -1): string {
  const count = Number(typed || 1);
  return Number.isNaN(count) ? typed : String(Math.min(MOST_LABELS, Math.max(1, count + step)));
}

export function canPrintLabels(typed: string): boolean {
  const count = Number(typed);
  return Number.isInteger(count) && count >= 1 && count <= MOST_LABELS;
}
