import { createHash } from "node:crypto";
import type { ActivityEntry } from "../../../shared/records/activity";
import type { StoredRecord } from "../../../shared/records/common";
import { STAFF_LISTS } from "../../../shared/shopServer/restoredShop";
import {
  type Activity,
  DOCUMENT_LISTS,
  entryOf,
  isDocument,
  logRule,
  rowActivities,
  tracksSettings,
  valueActivities,
} from "../../database/activity/activityRules";
import type { Actor } from "../../database/engine/core";
import { parseWritten } from "../../database/engine/jsonValues";

/** Whom the activity log names for a change of the shared shop, and where and when it was made. */
export interface Author {
  actor: Actor;
  counter: string;
  at: Date;
  /** The command or the bill: an entry that is written once more after a restored copy is known by it. */
  cause: string;
  /** The counter has done it by itself, and logged it there. */
  isDone?: boolean;
}

/** A record or a value before and after a change; a side that is missing is undefined. */
export interface ShopChange {
  list: string;
  /** Empty for a value that is kept whole. */
  id: string;
  before?: StoredRecord | string;
  after?: StoredRecord | string;
}

/** A record as it is now, with what the change has written. */
type Find = (list: "pos_products" | "pos_variants", id: unknown) => StoredRecord | undefined;

/** A counter that has outlived the server hands these over under their own ids, which no other record ever gets. */
const HANDED_OVER: readonly string[] = ["pos_completed_orders", "pos_day_closes", ...STAFF_LISTS];

/** Whether the log tells of changes under this key. */
export const isLogged = (list: string): boolean => logRule(list) !== undefined || tracksSettings(list);

/** What the activity log says of a change, by the rules of a single PC. */
export function shopActivity(changes: readonly ShopChange[], author: Author, find: Find): ActivityEntry[] {
  const documents = new Set(
    DOCUMENT_LISTS.flatMap((key) =>
      changes.filter(({ list, before, after }) => list === key && after && isDocument(key, () => !before)),
    ).map(({ id }) => id),
  );
  return changes.flatMap(({ list, id, before, after }) => {
    const activities = logRule(list)
      ? rowActivities(list, { id, before, after }, documents)
      : valueActivities(list, readValue(before), readValue(after));
    const isNew = before === undefined && HANDED_OVER.includes(list);
    return activities.map((activity) =>
      sharedEntry(activity, isNew ? { ...author, cause: "" } : author, after ?? before, find),
    );
  });
}

const readValue = (text: unknown) => (typeof text === "string" ? parseWritten(text).data : null);

export const sharedEntry = (
  activity: Activity,
  { actor, counter, at, cause }: Author,
  source?: unknown,
  find: Find = () => undefined,
): ActivityEntry =>
  entryOf(activity, {
    id: idOf(cause, activity),
    counter,
    actor,
    at,
    source,
    productName(named, { productId, id }) {
      const product = named === "of product" ? (productId ?? id) : find("pos_variants", productId)?.productId;
      return find("pos_products", product)?.name as string | undefined;
    },
  });

const idOf = (cause: string, { entity, entityId, action }: Activity): string =>
  createHash("sha256")
    .update(JSON.stringify([cause, entity, entityId, action]))
    .digest("hex")
    .slice(0, 32);
