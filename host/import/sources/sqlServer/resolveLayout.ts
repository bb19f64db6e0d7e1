import { setImmediate as pause } from "node:timers/promises";
import type { PhysicalColumn } from "./columnTypes";
import { ManualLayoutError, packedLayout, parseRecord, type RecordLayout, recordHeader } from "./record";

const MAX_CANDIDATES = 18;
const LAYOUTS_BETWEEN_PAUSES = 64;
/** char, nchar and binary, which old servers store at varying length where they may be empty. */
const VARIABLE_WHEN_NULLABLE = new Set([175, 239, 173]);
/** text, ntext and image. */
const LARGE = new Set([35, 99, 34]);

/**
 * Works out how the rows lie when the server's own list of it is missing: as declared, or else the one layout that
 * gives the samples the most sense.
 */
export async function resolveLayout(
  declared: readonly PhysicalColumn[],
  samples: readonly Buffer[],
  signal?: AbortSignal,
): Promise<RecordLayout> {
  signal?.throwIfAborted();
  const headers = samples.flatMap((sample) => recordHeader(sample, declared.length) ?? []);
  const fits = ({ fixedEnds }: Required<RecordLayout>) =>
    headers.every(({ count, fixedEnd }) => fixedEnds[count] === fixedEnd);

  const asDeclared = packedLayout(declared);
  if (fits(asDeclared)) return asDeclared;
  const isBeyond = headers.some(({ count, fixedEnd }) => fixedEnd > (asDeclared.fixedEnds[count] ?? -1));
  if (isBeyond) throw new ManualLayoutError();

  const candidates = declared.filter(
    ({ xtype, nullable }) => LARGE.has(xtype) || (nullable && VARIABLE_WHEN_NULLABLE.has(xtype)),
  );
  if (candidates.length > MAX_CANDIDATES) {
    throw new ManualLayoutError("Too many ambiguous nullable fixed columns; needsManualLayout");
  }
  let best: RecordLayout | undefined;
  let bestScore = Number.NEGATIVE_INFINITY;
  for (let mask = 1; mask < 2 ** candidates.length; mask++) {
    if (mask % LAYOUTS_BETWEEN_PAUSES === 0) {
      await pause();
      signal?.throwIfAborted();
    }
    const chosen = new Set(candidates.filter((_, index) => mask & (1 << index)));
    const layout = packedLayout(
      declared.map((column) => (chosen.has(column) ? { ...column, variable: true } : column)),
    );
    const points = fits(layout) ? scoreOrNothing(samples, layout) : undefined;
    if (points === undefined || points < bestScore) continue;
    // Two layouts that make equal sense are none.
    best = points === bestScore ? undefined : layout;
    bestScore = points;
  }
  if (!best) throw new ManualLayoutError("No unique sane fixed/variable layout; needsManualLayout");
  return best;
}

function scoreOrNothing(samples: readonly Buffer[], layout: RecordLayout): number | undefined {
  try {
    return score(samples, layout);
  } catch {
    return undefined;
  }
}

/** How much sense the samples make under a layout: dates of our time and readable text speak for it. */
export function score(samples: readonly Buffer[], layout: RecordLayout): number {
  let sum = 0;
  for (const sample of samples) {
    for (const value of Object.values(parseRecord(sample, [], layout) ?? {})) {
      if (typeof value === "string") sum += plausibility(value);
    }
  }
  return sum;
}

function plausibility(text: string): number {
  const year = /^(\d{4})-\d\d-\d\d/.exec(text)?.[1];
  if (year) return Number(year) >= 1990 && Number(year) <= 2040 ? 3 : -3;
  return /(?![\t\n\r])\p{Cc}|\ufffd/u.test(text) ? -5 : 1;
}
