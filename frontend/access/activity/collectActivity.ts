import type { ActivityFilter, ActivityMethods, ShownActivity } from "../../../shared/bridge/activityMethods";

const LIMIT = 100;

/** Every entry that matches a filter, asked for page by page. */
export async function collectActivity(
  activityQuery: ActivityMethods["activityQuery"],
  filter: ActivityFilter,
): Promise<ShownActivity[]> {
  const entries: ShownActivity[] = [];
  for (let offset = 0; ; offset += LIMIT) {
    const { rows, total } = await activityQuery({ ...filter, limit: LIMIT, offset });
    entries.push(...rows);
    if (offset + LIMIT >= total) return entries;
  }
}
