import { statfsSync, statSync } from "node:fs";
import { dirname } from "node:path";
import type { LegacyPreview } from "../../../shared/bridge/serverOperations";
import { onHold } from "../../../shared/events/heldOrders";
import type { HeldOrder } from "../../../shared/records/heldOrder";
import { isForAdministrator, isInBackup } from "../../../shared/records/storageKeys";
import type { ListKey } from "../../../shared/records/stored";
import { parseOrNull, recordsOf } from "../../database/engine/jsonValues";
import { MOVED_VALUES, OF_ONE_COUNTER } from "./movedLists";
import { countMoving } from "./recordOwners";
import { openShopFile, type ShopFile } from "./shopFile";
import { whatLacks } from "./whatLacks";

export type MovePreview = Omit<LegacyPreview, "fileName" | "exportedAt">;
interface InTheFile extends Omit<MovePreview, "destinationEmpty" | "inTheWay"> {
  /** Which shared shop it is, if it is one. */
  shopId: string | undefined;
}

export interface AskedPreview {
  file: string;
  lists: Record<string, ListKey>;
  archived: Record<string, ListKey>;
  /** It is this PC's own store: whatever doesn't move is still there afterwards. */
  isThisPc: boolean;
  /** Of a backup, when it was made. */
  exportedAt?: string;
  /** This PC goes on as the counter that has made it, with what only that one has. */
  isOwnCounter?: boolean;
}

/** What would come into the shop database, and what stays away. */
export function previewMove({ file, lists, archived, isThisPc, exportedAt, isOwnCounter }: AskedPreview): InTheFile {
  const source = openShopFile(file);
  try {
    const counted = (named: Record<string, ListKey>) =>
      Object.entries(named)
        .map(([entity, list]) => ({ entity, count: countMoving(source, list) }))
        .filter(({ count }) => count > 0);
    const kept = isOwnCounter ? OF_ONE_COUNTER : [];
    const known = new Set<string>([...Object.values(lists), ...Object.values(archived), ...MOVED_VALUES, ...kept]);
    return {
      imported: Object.fromEntries(counted(lists).map(({ entity, count }) => [entity, count])),
      archived: counted(archived),
      warnings: [
        ...(isThisPc ? [] : whatLacks(source, exportedAt)),
        ...(isThisPc || isOwnCounter ? [] : heldWarning(source)),
        ...spaceWarning(file),
      ],
      shopId: source.shop?.id,
      skippedKeys: source.keys.filter((key) => !known.has(key) && !isNeverMoved(key)),
    };
  } finally {
    source.close();
  }
}

/** Accounts and rights are made anew, and each PC has settings of its own: the panels say so. */
const isNeverMoved = (key: string) =>
  !isInBackup(key) ||
  isForAdministrator(key) ||
  ["pos_business_day", "pos_setup_complete", "mc_counter_day_closes"].includes(key);

function heldWarning(source: ShopFile): string[] {
  const held = onHold(recordsOf(parseOrNull(source.text("pos_held_orders"))) as unknown as HeldOrder[]).length;
  if (held === 0) return [];
  return [
    held === 1 ? "1 held order is not moved. Enter it again." : `${held} held orders are not moved. Enter them again.`,
  ];
}

/** The database and its log need more room than the single PC's file. */
const GROWTH = 2;
const GB = 1024 ** 3;

function spaceWarning(file: string): string[] {
  const { bavail, bsize } = statfsSync(dirname(file));
  const [free, needed] = [(bavail * bsize) / GB, (statSync(file).size * GROWTH) / GB];
  if (free > needed) return [];
  return [`This needs about ${needed.toFixed(1)} GB on the disk of this PC, which has ${free.toFixed(1)} GB free.`];
}
