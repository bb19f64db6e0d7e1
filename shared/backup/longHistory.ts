/**
 * What stands in a backup's data for a history that is too long for one text: the records stay in the file.
 * An object on purpose: whoever takes it for the list itself is refused, and never replaces sales by nothing.
 */
export interface LongHistory {
  /** The opened backup file. */
  inFile: string;
  rows: number;
}

/** The stand-in that a stored text is, or null for an ordinary text. */
export function longHistory(text: string | undefined): LongHistory | null {
  if (!text?.startsWith('{"inFile":')) return null;
  return JSON.parse(text);
}
