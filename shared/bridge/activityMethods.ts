import type { ActivityEntry } from "../records/activity";

/** Absent fields don't narrow the log. */
export interface ActivityFilter {
  userId?: string;
  /** "unknown" selects the entries that recorded no role. */
  role?: string;
  action?: string;
  /** Milliseconds; `to` is excluded. */
  from?: number;
  to?: number;
  unreadOnly?: boolean;
}

/** An entry as the log's screen shows it. */
export interface ShownActivity extends ActivityEntry {
  read: boolean;
  /** The entry recorded no role: it shows the one that the account has now. */
  roleInferred?: boolean;
}

export interface ActivityPage {
  /** The newest first. */
  rows: ShownActivity[];
  /** All entries that match, not only this page's. */
  total: number;
  /** Everybody the log knows. */
  users: { id: string; name: string }[];
}

/** The activity log, read page by page. Only for roles that may open it. */
export interface ActivityMethods {
  activityQuery(input: ActivityFilter & { limit: number; offset: number }): Promise<ActivityPage>;
  /** Unread entries of the whole log. */
  activitySummary(): Promise<{ unread: number }>;
  activityMarkRead(input: { ids: string[] } | (ActivityFilter & { all: true })): Promise<void>;
}
