import { readSetupAdmin, readUserAccounts, SETUP_ADMIN_KEY, USERS_KEY } from "../../shared/people/accounts";
import { isForAdministrator, isOfHost, keyRule } from "../../shared/records/storageKeys";
import type { HostContext } from "../context";
import type { Entries } from "../database/engine/plainTypes";
import { LOG_KEY } from "../database/families/activity";
import { isSetUp, mayChangeRights, mayOpen, signedInUser } from "./rights";

/** What a screen reads under a key: lists of some pages for who may open those, passwords' hashes for the administrator. */
export function readableText(context: HostContext, key: string, text: string | null): string | null {
  if (text !== null && !maySee(context, key)) return "[]";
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
 * rights are missing: a list without its passwords would lock everybody out once it is written back. So is what the host
 * alone writes.
 */
export function entriesInReach(context: HostContext, entries: Entries): Entries {
  return mayChangeRights(context) ? entries : without(entries, (key) => isForAdministrator(key) || isOfHost(key));
}

/** Of that, what whoever is signed in may see. */
export function visibleEntries(context: HostContext, entries: Entries): Entries {
  return without(entriesInReach(context, entries), (key) => !maySee(context, key));
}

/** A shop that isn't set up yet has nobody to ask. */
function maySee(context: HostContext, key: string): boolean {
  const page = keyRule(key).seenOn;
  return page === undefined || !isSetUp(context) || mayOpen(context, page);
}

/** What a screen may restore. An activity log, which says who did what, comes back with the administrator alone. */
export function restorableEntries(context: HostContext, entries: Entries): Entries {
  return mayChangeRights(context) ? entries : without(entries, (key) => key === LOG_KEY);
}

function without(entries: Entries, isLeftOut: (key: string) => boolean): Entries {
  return Object.fromEntries(Object.entries(entries).filter(([key]) => !isLeftOut(key)));
}

function withoutPassword<Account extends { passwordHash?: string; password?: string }>(account: Account) {
  const { passwordHash: _hash, password: _password, ...rest } = account;
  return rest;
}
