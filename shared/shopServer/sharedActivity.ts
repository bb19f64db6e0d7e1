import type { ActivityEntry } from "../records/activity";

/** What the shop server tells the server PC of who did what, at all counters. */
export interface SharedActivity {
  entry: ActivityEntry;
  /** The counter that asks has done it by itself, and will have logged it. */
  isOwn?: true;
}

/** Where the server PC has come to. */
export interface ActivityPlace {
  after: number;
  /** The shop, and the copy that it was last brought back from: another one counts anew. */
  origin?: string;
}

export interface ActivityPage extends ActivityPlace {
  entries: SharedActivity[];
  /** There is more already. */
  more: boolean;
}
