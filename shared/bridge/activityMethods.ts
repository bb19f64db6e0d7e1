import type { ActivityEntry } from "../records/activity";

export interface ActivityFilter {
  search?: string;
  user?: string;
  action?: string;
  entity?: string;
  from?: string;
  to?: string;
  unread?: boolean;
  [field: string]: unknown;
}

/** The activity log, read page by page. */
export interface ActivityMethods {
  activityQuery(input: ActivityFilter & { limit?: number; offset?: number }): Promise<{
    rows: (ActivityEntry & { unread?: boolean })[];
    total: number;
    users: { id: string; name: string }[];
  }>;
  activitySummary(): Promise<{ unread: number }>;
  activityMarkRead(input: { ids: string[] } | (ActivityFilter & { all: true })): Promise<void>;
}
