import { presentAccount, readSetupAdmin, SETUP_ADMIN_KEY } from "../../shared/people/accounts";
import {
  allowsFeature,
  allowsPage,
  type FeatureAction,
  type FeaturePage,
  type PageName,
  PERMISSION_LABELS,
  type PosRight,
  type RoleAccess,
  roleAccess,
} from "../../shared/people/roles";
import type { SessionUser } from "../../shared/records/account";
import { Refusal } from "../../shared/refusal";
import type { HostContext } from "../context";
import { storedAccounts } from "./accounts";

/** Whom the activity log names; written by the host alone. */
export const AUDIT_ACTOR_KEY = "pos_audit_actor";

/** Who is signed in, as the account is now: a new role counts at once, a removed or disabled account is nobody. */
export function signedInUser({ session, database }: HostContext): SessionUser | null {
  // The shop server's accounts are not stored here: its counter ends the session when one may not go on.
  if (!session.user || session.user.multiCounter) return session.user;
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

/** Whether whoever is signed in may open a page. */
export function mayOpen(context: HostContext, page: PageName): boolean {
  const user = signedInUser(context);
  return user !== null && allowsPage(accessOf(context, user), page);
}

/** Refuses a role that may open none of these pages of the sidebar or tabs of the settings. */
export function requirePage(context: HostContext, ...pages: readonly PageName[]): void {
  const access = accessOf(context, requireSignedIn(context));
  if (pages.some((page) => allowsPage(access, page))) return;
  throw new Refusal(`Your role cannot open ${pages[0]}. Ask an administrator to update your permissions.`);
}

/** Refuses a role that may not take an action on a screen, with the sentence that the screens show too. */
export function requireFeature<Page extends FeaturePage>(
  context: HostContext,
  page: Page,
  action: FeatureAction<Page>,
): void {
  const user = requireSignedIn(context);
  if (allowsFeature(accessOf(context, user), user, page, action)) return;
  throw new Refusal(`Your role cannot ${action} on ${page}. Ask an administrator to update your permissions.`);
}

/** Refuses a role that lacks one of these rights of the sale screen. */
export function requirePos(context: HostContext, ...rights: readonly PosRight[]): void {
  const { pos } = accessOf(context, requireSignedIn(context));
  const missing = PERMISSION_LABELS.find(({ name }) => rights.includes(name) && !pos[name]);
  if (!missing) return;
  throw new Refusal(`Your role lacks the right "${missing.label}". Ask an administrator to update your permissions.`);
}

function accessOf({ database }: HostContext, user: SessionUser): RoleAccess {
  return roleAccess(user.role, (key) => database.get(key));
}
