/*
 * Draws the account button of the sidebar and puts together the entries that `Menu` shows for it.
 * The list begins with the two that everybody gets, and the optional ones are then placed in
 * front. One flag for the missing recovery code drives the red dot, the button label and the extra
 * entry, so these appear and vanish together.
 */
import { ChevronUp, KeyRound, LogOut, ShieldAlert, UserRound } from "lucide-react";
import { useAuth } from "../../core/auth";
import { classes, Menu, type MenuEntry } from "../../kit";
import { roleLabel } from "../people/roleLabel";
import { openRecoveryPrompt, useRecoveryCodeStatus } from "../recovery/recoveryCode";
import { openChangePassword } from "./ChangePasswordDialog";
import { initialsOf } from "./initialsOf";

interface Props {
  /** Opens the settings of the own account. */
  onAccount?(): void;
  onLogout(): void;
  /** Shows the picture only. */
  collapsed?: boolean;
}

/** Who is signed in, at the foot of the sidebar, and what they can do with their account. */
export function UserMenu({ onAccount, onLogout, collapsed = false }: Props) {
  const { user, canAccessPage } = useAuth();
  // An unknown status gives undefined here, not `false`, and so raises no warning.
  const isCodeMissing = useRecoveryCodeStatus()?.hasCode === false;
  // Has to follow the hooks above, which React expects in the same order whether or not somebody
  // is signed in.
  if (!user) return null;

  // Built anew on each render, so the insertions below never pile up.
  const entries: MenuEntry[] = [
    { label: "Change password", icon: KeyRound, onSelect: openChangePassword },
    { label: "Logout", icon: LogOut, danger: true, apart: true, onSelect: onLogout },
  ];
  // Needs both a handler and the right to that page; if either is missing, the entry is left out,
  // not greyed.
  if (onAccount && canAccessPage("Settings: My Account")) {
    entries.unshift({ label: "My Account", icon: UserRound, onSelect: onAccount });
  }
  if (isCodeMissing) {
    // Comes after "My Account" because each `unshift` takes the first place. With both conditions
    // met the order is recovery code, My Account, Change password, Logout.
    entries.unshift({ label: "Create recovery code", icon: ShieldAlert, danger: true, onSelect: openRecoveryPrompt });
  }
  return (
    <div className="mt-2 border-t border-line pt-2">
      <Menu
        label="Account"
        header={<WhoIsSignedIn name={user.name} role={user.role} />}
        entries={entries}
        side="top"
        align="start"
        dimmed
      >
        <button
          type="button"
          aria-label={isCodeMissing ? "Account menu (recovery code missing)" : "Account menu"}
          title={collapsed ? user.name : undefined}
          className={classes(
            "flex w-full items-center gap-2.25 rounded-lg p-2 text-left hover:bg-soft",
            collapsed && "justify-center",
          )}
        >
          <span className="relative grid size-7.5 flex-none place-items-center rounded-full bg-(image:--theme-gradient) text-xs font-bold text-white">
            {user.initials || initialsOf(user.name)}
            {isCodeMissing && (
              <span className="tone tone-red absolute -top-0.5 -right-0.5 size-2.5 rounded-full border-2 border-card bg-(--tone)" />
            )}
          </span>
          {!collapsed && (
            <>
              <WhoIsSignedIn name={user.name} role={user.role} />
              <ChevronUp size={16} className="ml-auto flex-none text-muted" aria-hidden />
            </>
          )}
        </button>
      </Menu>
    </div>
  );
}

/**
 * Stands on the button unless the sidebar is collapsed, and in the menu header in either case.
 */
function WhoIsSignedIn({ name, role }: { name: string; role: string }) {
  return (
    <span className="block min-w-0">
      <span className="block truncate font-strong">{name}</span>
      <span className="block truncate text-sm text-muted">{roleLabel(role)}</span>
    </span>
  );
}
