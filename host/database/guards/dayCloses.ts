import type { ListKey } from "../../../shared/records/stored";
import { Refusal } from "../../../shared/refusal";
import { pack } from "../engine/codec";
import { isRecord, parseOrNull } from "../engine/jsonValues";

export const DAY_CLOSES_KEY = "pos_day_closes" satisfies ListKey;

/**
 * What is closed stays closed: a new list of day closes holds every stored one as it was. Compared as it would be stored,
 * for a total that a screen has added up can end in a fraction of a paisa.
 */
export function assertClosesKept(stored: string | null, written: string): void {
  const closes = parseOrNull(written);
  const ids = Array.isArray(closes) ? closes.map((close) => (isRecord(close) ? close.id : null)).filter(Boolean) : null;
  if (!Array.isArray(closes) || new Set(ids?.map(String)).size !== ids?.length) {
    throw new Refusal("Each day close must be saved once, with its own id.");
  }
  const kept = new Set(closes.map(pack));
  const before = parseOrNull(stored);
  if (Array.isArray(before) && !before.every((close) => kept.has(pack(close)))) {
    throw new Refusal("Closed days cannot be edited or deleted.");
  }
}
