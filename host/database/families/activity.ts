import type { ListKey } from "../../../shared/records/stored";
import { text } from "../engine/columns";
import { family } from "./family";

/** Appended to by the host alone: no write may change or remove what is in it. */
export const LOG_KEY = "pos_activity_log" satisfies ListKey;

/** Who did what. */
export const activity = family(
  {
    activityLog: {
      name: "activity_log",
      columns: (entry) => ({
        user_id: text(entry.userId),
        action: text(entry.action || ""),
        entity: text(entry.entity),
        entity_id: text(entry.entityId),
        metadata: entry.metadata === undefined ? null : JSON.stringify(entry.metadata),
      }),
    },
  },
  { pos_activity_log: { table: "activityLog" } },
);
