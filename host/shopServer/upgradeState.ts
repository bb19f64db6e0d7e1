import { existsSync, readFileSync } from "node:fs";
import { join } from "node:path";
import type { UpgradeStage, UpgradeView } from "../../shared/bridge/upgradeOperations";
import { isPreference } from "../../shared/records/storageKeys";
import { Refusal } from "../../shared/refusal";
import { AUDIT_ACTOR_KEY } from "../access/rights";
import type { HostContext } from "../context";
import { writeDurableFile } from "../database/media/durableFile";

type Place = Pick<HostContext, "dataFolder">;

/** How far this PC is on its way from a single PC to the shop server. It survives a restart and any restored backup. */
export interface UpgradeState extends Pick<UpgradeView, "backupPath" | "owner" | "preview" | "verification"> {
  stage: UpgradeStage;
  /** Holds a part of the safety files until all of them are written. */
  unfinished?: string;
  /** Of the last move into the shop database, by which it is known again. */
  moveId?: string;
}

const fileOf = ({ dataFolder }: Place) => join(dataFolder, "single-pc-upgrade.json");

export function upgradeState(place: Place): UpgradeState {
  const file = fileOf(place);
  return existsSync(file) ? (JSON.parse(readFileSync(file, "utf8")) as UpgradeState) : { stage: "idle" };
}

export function keepUpgradeState(place: Place, state: UpgradeState): void {
  writeDurableFile(fileOf(place), Buffer.from(JSON.stringify(state)));
}

/** Until the switch this PC is the whole shop, whatever of a shop server lies there already. */
export const isBeforeSwitch = (place: Place): boolean =>
  ["preparing", "setup", "transferring", "verified", "cancelled"].includes(upgradeState(place).stage);

/** Whether this PC keeps the shared shop. */
export const isServerPc = (place: Place): boolean =>
  existsSync(join(place.dataFolder, "shop-server", "settings")) && !isBeforeSwitch(place);

const isUnderWay = (place: Place) => !["idle", "cancelled", "complete"].includes(upgradeState(place).stage);

/** Who will sign in as the administrator once this PC is the shop server; nobody while it doesn't become one. */
export function comingOwner(place: Place): string | undefined {
  return isUnderWay(place) ? upgradeState(place).owner : undefined;
}

/**
 * Refuses what somebody would change in the shop while it moves: it would be missing on the server. People still sign in
 * and out, and this PC keeps what it remembers of its own screens.
 */
export function refuseWhileUpgrading(place: Place, keys: readonly string[]): void {
  if (keys.every((key) => key === AUDIT_ACTOR_KEY || isPreference(key)) || !isUnderWay(place)) return;
  throw new Refusal("Single PC upgrade is paused. Finish or cancel it first: Settings → System.");
}
