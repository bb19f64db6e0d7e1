/*
 * Lists the roles that can sign in and hands the pressed one to the caller, without keeping the
 * choice itself. A single role changes the headings and adds a note on how further accounts are
 * made. The picture and words of a role are drawn by RoleFace, which CredentialsStep uses too, so
 * a role looks the same before and after it is chosen.
 */
import { ChevronRight, Info } from "lucide-react";
import { APP_NAME } from "../../core/look/appName";
import { Badge, IconTile } from "../../kit";
import type { LoginRole } from "./loginRoles";
import { ScreenHeader } from "./ScreenHeader";

/** Who wants to sign in. */
export function RoleStep({ roles, onSelect }: { roles: readonly LoginRole[]; onSelect(role: LoginRole): void }) {
  // Goes by the number of roles alone, not by their keys. Two roles, or none, get the general
  // question.
  const isOnlyAdmin = roles.length === 1;
  return (
    <div className="grid gap-4">
      <div className="grid justify-items-start gap-2">
        <Badge tone="accent">{isOnlyAdmin ? "Admin Login" : "Select Your Role"}</Badge>
        {isOnlyAdmin ? (
          <ScreenHeader title="Welcome back, Admin" text={`Sign in to manage your ${APP_NAME} system`} />
        ) : (
          <ScreenHeader title="Who is logging in?" text="Choose your role to access the right dashboard" />
        )}
      </div>
      <ul aria-label="Available roles" className="grid gap-2">
        {roles.map((role) => (
          <li key={role.key}>
            <button
              type="button"
              aria-label={`Sign in as ${role.label} — ${role.desc}`}
              onClick={() => onSelect(role)}
              className="card flex w-full items-center gap-3 p-3 text-left transition-colors hover:border-focus hover:bg-soft"
            >
              <RoleFace role={role} />
              <ChevronRight size={16} className="flex-none text-muted" aria-hidden />
            </button>
          </li>
        ))}
      </ul>
      {isOnlyAdmin && (
        <div className="flex gap-2.5 rounded-lg bg-soft p-3">
          <Info size={16} className="mt-px flex-none text-accent" aria-hidden />
          <div>
            <p className="font-strong">Admin Only Mode</p>
            <p className="text-muted">
              Only the admin account is set up. After logging in, you can create Cashier and Manager accounts from
              Settings.
            </p>
          </div>
        </div>
      )}
    </div>
  );
}

/** A role's picture with its name and what it is for. */
export function RoleFace({ role: { icon, label, desc, tone } }: { role: LoginRole }) {
  // A fragment, so that the icon and the text become direct flex children of the row around them;
  // the text takes the free width and pushes what follows to the right edge. Spans and not
  // paragraphs, because a button may hold only phrasing content.
  return (
    <>
      <IconTile Icon={icon} tone={tone} />
      <span className="min-w-0 flex-1">
        <span className="block font-strong">{label}</span>
        <span className="block text-muted">{desc}</span>
      </span>
    </>
  );
}
