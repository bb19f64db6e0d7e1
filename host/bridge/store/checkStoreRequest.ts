import type { StoreOperations, StoreRequest } from "../../../shared/bridge/storeChannel";
import {
  HISTORY_KEYS,
  isForAdministrator,
  isOfHost,
  isPreference,
  staffRights,
  tabsThatChange,
  tellsOfBackups,
} from "../../../shared/records/storageKeys";
import type { ListKey } from "../../../shared/records/stored";
import { Refusal } from "../../../shared/refusal";
import {
  AUDIT_ACTOR_KEY,
  isSetUp,
  mayChangeRights,
  requireFeature,
  requirePage,
  requireSignedIn,
  signedInUser,
} from "../../access/rights";
import type { HostContext } from "../../context";
import { checkSharedValues } from "../../counter/counterWrites";
import { logRule } from "../../database/activity/activityRules";
import { LOG_KEY } from "../../database/families/activity";
import { isCounter } from "../../database/place";
import { refuseWhileUpgrading } from "../../shopServer/upgradeState";
import { checkWork } from "./workRights";

/** Refuses what a screen may not write. To be asked before every request of the store channel. */
export function checkStoreRequest(context: HostContext, request: StoreRequest): void {
  const written = writtenTexts(request);
  if (!written) return;
  refuseWhileUpgrading(context, Object.keys(written));
  if (AUDIT_ACTOR_KEY in written) checkActor(context, written[AUDIT_ACTOR_KEY]);
  if (typeof written[LOG_KEY] === "string" && request.op !== "restore") {
    throw new Refusal("Only the shop itself writes the activity log.");
  }
  // A backup that holds some of these is restored without them.
  if (request.op !== "restore" && Object.keys(written).some(isKeptFromScreens) && isSetUp(context)) {
    throw new Refusal("Only the shop itself writes this.");
  }
  if (isCounter(context) && ["set", "setMany", "remove", "stage"].includes(request.op))
    checkSharedValues(context, written);
  if (mayChangeRights(context)) return;

  if (Object.entries(written).some(changesRights)) {
    throw new Refusal("Only the administrator can change accounts and permissions.");
  }
  if (!isOpenToAll(context, request, Object.keys(written))) requireSignedIn(context);
  // Only the administrator restores a backup, but an import that replaces records comes the same way.
  const isImport = laidAside(context, request).some((key) => !COUNTED.includes(key));
  if (isImport || replacesHistory(context, request)) requireFeature(context, "Data Import", "create");
  if (request.op === "restore") return;
  for (const [key, text] of Object.entries(written)) checkSetting(context, key, text);
  checkStaff(context, request, Object.keys(written));
  if (request.op === "patch" && !isImport) checkWork(context, request);
}

/** What the end of a large stock audit lays aside: whoever is signed in may write it row by row as well. */
const COUNTED: readonly string[] = ["pos_variants", "pos_stock_moves"] satisfies ListKey[];

/** The lists that a request lays aside, or takes over from there. */
function laidAside({ database }: HostContext, request: StoreRequest): readonly string[] {
  if (request.op === "stage") return Object.keys(request.changes);
  return request.op === "patch" && request.staged ? database.staged.keysOf(request.staged.batch) : [];
}

/** Screens save a whole form, of which somebody may have changed nothing that needs a right. */
export function checkSetting(context: HostContext, key: string, text: string | null): void {
  const isOfBackups = tellsOfBackups(key);
  const tabs = isOfBackups ? (["Backup", "Data Import"] as const) : tabsThatChange(key);
  if (!tabs || context.database.get(key) === text) return;
  requirePage(context, ...tabs);
  // Each backup adds to them, also that of somebody who may change nothing else on that tab.
  if (isOfBackups) return;
  const saved = (["Backup", "Day Close"] as const).find((page) => tabs.includes(page));
  requireFeature(context, saved ?? "Settings", "edit");
}

/**
 * Records of the shop's people ask for a right each. Who replaces a whole list has read it before: to those who don't see
 * it, it reads as empty.
 */
function checkStaff(context: HostContext, request: StoreRequest, keys: readonly string[]): void {
  for (const key of keys) {
    const rights = staffRights(key);
    if (!rights) continue;
    requirePage(context, "Employees");
    const change = request.op === "patch" && !request.staged ? request.changes[key] : undefined;
    if (!change) {
      requireFeature(context, "Data Import", "create");
      continue;
    }
    const ids = (change.upsert ?? []).map((text) => JSON.parse(text).id as string | number);
    const known = context.database.rows(key as ListKey, ids).length;
    if (known > 0) requireFeature(context, "Employees", rights.replace);
    if (known < ids.length) requireFeature(context, "Employees", rights.add);
    if (change.remove?.length) requireFeature(context, "Employees", rights.remove);
  }
}

/** The screens only note the end of an account. Whoever is signed in would leave the trail and go on as nobody. */
function checkActor(context: HostContext, actor: string | null | undefined): void {
  if (actor !== "null" || signedInUser(context)) throw new Refusal("Please sign in with your password.");
}

/** Of what the host writes, screens note the end of a sign-in alone, which has a check of its own. */
const isKeptFromScreens = (key: string): boolean => isOfHost(key) && key !== AUDIT_ACTOR_KEY;

/** The sign-in page keeps what this PC remembers. To write what is stored already changes nothing. */
function isOpenToAll({ database, session }: HostContext, request: StoreRequest, keys: string[]): boolean {
  if (request.op === "saveImage") return false;
  // Whoever was signed out, or whose account has ended, leaves her open sale on hold.
  const hasLeft = session.wasSignedOut || session.user !== null;
  if (request.op === "patch" && hasLeft && keys.every((key) => key === "pos_held_orders")) return true;
  if (request.op === "set" && database.get(request.key) === request.value) return true;
  return keys.every((key) => key === AUDIT_ACTOR_KEY || isPreference(key));
}

/** A shop that is sent back to its setup gets a new administrator. */
const changesRights = ([key, text]: [string, string | null]) =>
  isForAdministrator(key) || (key === "pos_setup_complete" && text !== "true");

/** Whether a request takes away or replaces what has happened in the shop. No screen does that in its daily work. */
function replacesHistory({ database }: HostContext, request: StoreRequest): boolean {
  /** To write what stands there replaces nothing. */
  const replaces = ([key, text]: [string, string]) => HISTORY_KEYS.includes(key) && database.get(key) !== text;
  switch (request.op) {
    case "restore":
      return true;
    case "remove":
      return logRule(request.key) !== undefined || HISTORY_KEYS.includes(request.key);
    case "set":
      return replaces([request.key, request.value]);
    case "setMany":
      return Object.entries(request.entries).some(replaces);
    case "patch":
      return (
        Object.entries(request.sets).some((entry) => !CLOSES_A_DAY.includes(entry[0]) && replaces(entry)) ||
        patchReplacesHistory(request)
      );
    default:
      return false;
  }
}

/** A day is closed by writing the open day and the list of closes, which the store guards itself. */
const CLOSES_A_DAY = ["pos_day_closes", "pos_business_day"];
/** No screen changes single records of these. */
const WRITTEN_WHOLE = [...CLOSES_A_DAY, "pos_kissan_settlements"];
/** Payments and cash entries are taken back one at a time; bills are cancelled and stay. */
const NEVER_REMOVED = ["pos_completed_orders", "pos_returns"];

function patchReplacesHistory({ changes }: StoreOperations["patch"]["request"]): boolean {
  return (
    WRITTEN_WHOLE.some((key) => key in changes) ||
    HISTORY_KEYS.some((key) => (changes[key]?.remove?.length ?? 0) > (NEVER_REMOVED.includes(key) ? 0 : 1))
  );
}

/** The keys that a request writes with their new texts, null where the text doesn't matter here. */
function writtenTexts(request: StoreRequest): Record<string, string | null> | undefined {
  switch (request.op) {
    case "set":
      return { [request.key]: request.value };
    case "setMany":
      return request.entries;
    case "stage":
      return Object.fromEntries(Object.keys(request.changes).map((key) => [key, null]));
    case "patch":
      return { ...Object.fromEntries(Object.keys(request.changes).map((key) => [key, null])), ...request.sets };
    case "remove":
      return { [request.key]: null };
    case "restore": {
      // Every restore leaves out who is signed in.
      const { [AUDIT_ACTOR_KEY]: _actor, ...entries } = request.entries;
      return entries;
    }
    case "saveImage":
      return {};
    default:
      return undefined;
  }
}
