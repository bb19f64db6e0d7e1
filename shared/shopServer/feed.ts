import type { StorageKey } from "../records/stored";

/**
 * One stored record, or one whole value, as this counter has to store it. A counter puts the rows of a page into its
 * store in their order: what stood under the same id before is replaced.
 */
export interface FeedRow {
  key: StorageKey;
  /** None for a value that is kept whole. */
  id: string | null;
  /** The text to store; null when it was removed. */
  data: string | null;
  /** A new record goes to the head of its list. */
  front?: true;
}

/**
 * What a counter needs before it can sell (catalogue, people, settings, open day), and what has happened in the shop.
 * Each part has a revision of its own to go on from.
 */
export type FeedPart = "shop" | "history";

export interface FeedPage {
  rows: FeedRow[];
  /** Ask for what came after this one next time. */
  revision: number;
  /** There is more already. */
  more: boolean;
}

/** So many changes behind, a counter is still copying the past; fewer are here in a moment. */
export const FAR_BEHIND = 2_000;
