import { readSetupAdmin, readUserAccounts, SETUP_ADMIN_KEY, USERS_KEY } from "../../shared/accounts";
import type { StoreRequest } from "../../shared/bridge/storeChannel";
import { Refusal } from "../../shared/refusal";
import { ADMIN_ONLY_KEY } from "../../shared/storageKeys";
import type { HostContext } from "../context";
import { AUDIT_ACTOR_KEY, mayOpen, signedInUser } from "./rights";

/** What a screen reads under a key: only the administrator sees the passwords' hashes. */
export function readableText(context: HostContext, key: string, text: string | null): string | null {
  if (key !== SETUP_ADMIN_KEY && key !== USERS_KEY) return text;
  if (!text || signedInUser(context)?.role === "admin") return text;
  if (key === USERS_KEY) return JSON.stringify(readUserAccounts(text).map(withoutPassword));
  const admin = readSetupAdmin(text);
  return admin && JSON.stringify(withoutPassword(admin));
}

/**
 * Refuses what a screen may not write: accounts and rights without the administrator, a name in the audit trail, and
 * another shop over this one. To be asked before every request of the store channel.
 */
export function checkStoreRequest(context: HostContext, request: StoreRequest): void {
  const written = writtenTexts(request);
  const actor = written[AUDIT_ACTOR_KEY];
  if (actor && actor !== "null") throw new Refusal("Please sign in with your password.");

  const isRestore = request.op === "restore";
  if (!isRestore && !Object.keys(written).some((key) => ADMIN_ONLY_KEY.test(key))) return;
  if (!isSetUp(context) || signedInUser(context)?.role === "admin") return;
  if (!isRestore) throw new Refusal("Only the administrator can change accounts and permissions.");
  if (mayOpen(context, "Backup") || mayOpen(context, "Data Import")) return;
  throw new Refusal("Please sign in with an account that may restore backups.");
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
    default:
      return {};
  }
}

/** Until the setup has made the administrator there is nobody who could be asked. */
function isSetUp({ database }: HostContext): boolean {
  return database.get("pos_setup_complete") === "true" || readSetupAdmin(database.get(SETUP_ADMIN_KEY)) !== null;
}

function withoutPassword<Account extends { passwordHash?: string; password?: string }>(account: Account) {
  const { passwordHash: _hash, password: _password, ...rest } = account;
  return rest;
}
