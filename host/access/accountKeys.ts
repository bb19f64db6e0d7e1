import type { StoreRequest } from "../../shared/bridge/storeChannel";
import { readSetupAdmin, readUserAccounts, SETUP_ADMIN_KEY, USERS_KEY } from "../../shared/people/accounts";
import { ADMIN_ONLY_KEY } from "../../shared/records/storageKeys";
import { Refusal } from "../../shared/refusal";
import type { HostContext } from "../context";
import type { Entries } from "../database/engine/types";
import { AUDIT_ACTOR_KEY, requireFeature, signedInUser } from "./rights";

/** What a screen reads under a key: only the administrator sees the passwords' hashes. */
export function readableText(context: HostContext, key: string, text: string | null): string | null {
  if (key !== SETUP_ADMIN_KEY && key !== USERS_KEY) return text;
  if (!text || signedInUser(context)?.role === "admin") return text;
  if (key === USERS_KEY) return JSON.stringify(readUserAccounts(text).map(withoutPassword));
  const admin = readSetupAdmin(text);
  return admin && JSON.stringify(withoutPassword(admin));
}

/** The same for everything that a screen reads at its start. */
export function readableEntries(context: HostContext, entries: Entries): Entries {
  const readable = ([key, text]: [string, string]) => [key, readableText(context, key, text) ?? "null"];
  return Object.fromEntries(Object.entries(entries).map(readable));
}

/**
 * What a screen may take out of the shop or hand over to it as a whole. For all but the administrator, accounts and
 * rights are missing: a list without its passwords would lock everybody out once it is written back.
 */
export function entriesInReach(context: HostContext, entries: Entries): Entries {
  if (mayChangeRights(context)) return entries;
  return Object.fromEntries(Object.entries(entries).filter(([key]) => !ADMIN_ONLY_KEY.test(key)));
}

/**
 * Refuses what a screen may not write: accounts and rights without the administrator, who the audit trail names, and
 * another shop over this one. To be asked before every request of the store channel.
 */
export function checkStoreRequest(context: HostContext, request: StoreRequest): void {
  const written = writtenTexts(request);
  if (AUDIT_ACTOR_KEY in written) checkActor(context, written[AUDIT_ACTOR_KEY]);

  const touchesRights = Object.keys(written).some((key) => ADMIN_ONLY_KEY.test(key));
  if (!touchesRights && request.op !== "restore") return;
  if (mayChangeRights(context)) return;
  if (touchesRights) throw new Refusal("Only the administrator can change accounts and permissions.");
  // Only the administrator restores a backup, but an import that replaces records comes the same way.
  requireFeature(context, "Data Import", "create");
}

/** The screens only note the end of an account. Whoever is signed in would leave the trail and go on as nobody. */
function checkActor(context: HostContext, actor: string | null | undefined): void {
  if (actor !== "null" || signedInUser(context)) throw new Refusal("Please sign in with your password.");
}

/** The keys that a request writes with their new texts, null where the text doesn't matter here. */
function writtenTexts(request: StoreRequest): Record<string, string | null> {
  switch (request.op) {
    case "set":
      return { [request.key]: request.value };
    case "setMany":
      return request.entries;
    case "patch":
      return { ...Object.fromEntries(Object.keys(request.changes).map((key) => [key, null])), ...request.sets };
    case "remove":
      return { [request.key]: null };
    case "clear":
      return { [SETUP_ADMIN_KEY]: null };
    case "restore": {
      // Every restore leaves out who is signed in.
      const { [AUDIT_ACTOR_KEY]: _actor, ...entries } = request.entries;
      return entries;
    }
    default:
      return {};
  }
}

/** Only the administrator, but until the setup has made one there is nobody who could be asked. */
function mayChangeRights(context: HostContext): boolean {
  const { database } = context;
  const isSetUp =
    database.get("pos_setup_complete") === "true" || readSetupAdmin(database.get(SETUP_ADMIN_KEY)) !== null;
  return !isSetUp || signedInUser(context)?.role === "admin";
}

function withoutPassword<Account extends { passwordHash?: string; password?: string }>(account: Account) {
  const { passwordHash: _hash, password: _password, ...rest } = account;
  return rest;
}
