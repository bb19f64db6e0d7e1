import { presentAccount, readSetupAdmin, SETUP_ADMIN_KEY } from "../../shared/people/accounts";
import { allowsFeature, allowsPage, type RoleAccess, roleAccess } from "../../shared/people/roles";
import type { SessionUser } from "../../shared/records/account";
import { Refusal } from "../../shared/refusal";
import type { HostContext } from "../context";
import { storedAccounts } from "./accounts";

/** Whom the activity log names; written by the host alone. */
export const AUDIT_ACTOR_KEY = "pos_audit_actor";

/** Who is signed in, as the account is now: a new role counts at once, a removed or disabled account is nobody. */
export function signedInUser({ session, database }: HostContext): SessionUser | null {
  if (!session.user) return null;
  const { admin, staff } = storedAccounts(database);
  const user = presentAccount(session.user.id, admin, staff);
  return typeof user === "string" ? null : user;
}

/** Whether the setup has made an administrator. Until then there is nobody who could be asked. */
export function isSetUp({ database }: HostContext): boolean {
  return database.get("pos_setup_complete") === "true" || readSetupAdmin(database.get(SETUP_ADMIN_KEY)) !== null;
}

export function mayChangeRights(context: HostContext): boolean {
  return !isSetUp(context) || signedInUser(context)?.role === "admin";
}

/** Refuses when nobody is signed in. */
export function requireSignedIn(context: HostContext): SessionUser {
  const user = signedInUser(context);
  if (!user) throw new Refusal("Please sign in first.");
  return user;
}

export function requireAdministrator(context: HostContext): SessionUser {
  const user = requireSignedIn(context);
  if (user.role !== "admin") throw new Refusal("Only the administrator can do this.");
  return user;
}

/** Refuses a role that may not open a page of the sidebar or a settings tab. */
export function requirePage(context: HostContext, page: string): void {
  const user = requireSignedIn(context);
  if (allowsPage(accessOf(context, user), page)) return;
  throw new Refusal(`Your role cannot open ${page}. Ask an administrator to update your permissions.`);
}

/** Refuses a role that may not take an action on a screen, with the sentence that the screens show too. */
export function requireFeature(context: HostContext, page: string, action: string): void {
  const user = requireSignedIn(context);
  if (allowsFeature(accessOf(context, user), user, page, action)) return;
  throw new Refusal(`Your role cannot ${action} on ${page}. Ask an administrator to update your permissions.`);
}

function accessOf({ database }: HostContext, user: SessionUser): RoleAccess {
  return roleAccess(user.role, (key) => database.get(key));
}
