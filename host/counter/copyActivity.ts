import type { HostContext } from "../context";
import type { ServerLink } from "./serverLink";

/**
 * Adds the next page of what went through the shop server to the activity log of the server PC, and answers whether there
 * is more. No other PC gets it, for it names salaries.
 */
export async function copyActivity({ database }: HostContext, link: Pick<ServerLink, "ask">): Promise<boolean> {
  const { note, keepNote } = database.queries.counterWork;
  if (!note("state")?.isServer) return false;
  const { entries, more, ...place } = await link.ask("activity", note("activity") ?? { after: 0 });
  if (entries.length === 0) return false;
  database.transaction(() => {
    database.addSharedActivity(entries);
    keepNote("activity", place);
  });
  return more;
}
