/*
 * Draws the account button of the sidebar and the Radix menu that opens from it. Choosing an entry
 * does not act at once: `entry` stores the action in `chosen`, the menu closes, and
 * `onCloseAutoFocus` runs it. That handler is called just before the focus moves back to the
 * button, so the action waits in a microtask until this is done. A missing recovery code adds a
 * red dot, another button label and an entry of its own.
 */
import { ChevronUp, KeyRound, LogOut, type LucideIcon, ShieldAlert, UserRound } from "lucide-react";
import { DropdownMenu } from "radix-ui";
import { useRef, useState } from "react";
import { useAuth } from "../core/auth";
import { classes } from "../frame/kit";
import { openChangePassword } from "./ChangePasswordDialog";
import { initialsOf } from "./initialsOf";
import { openRecoveryPrompt, useRecoveryCodeStatus } from "./recoveryCode";
import { roleLabel } from "./roleLabel";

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
  // Only a definite `false` counts. While there is no status, `?.` gives undefined and no warning
  // appears.
  const isCodeMissing = useRecoveryCodeStatus()?.hasCode === false;
  // Held here and not left to Radix, because the dimming layer behind the menu is drawn from it
  // too.
  const [isOpen, setOpen] = useState(false);
  // An entry acts once the button has the focus back, so that a dialog it opens can return it there.
  const chosen = useRef<(() => void) | null>(null);
  // Stands below the hooks, since React needs the same hooks in the same order on every render,
  // signed in or not.
  if (!user) return null;

  const change = (open: boolean) => {
    // Closing without a choice, as with Escape, also reaches `onCloseAutoFocus`, which would then
    // repeat the entry chosen last time. Clearing on closing would be too early, because the
    // chosen action is still waiting to run at that point.
    if (open) chosen.current = null;
    setOpen(open);
  };
  const entry = (label: string, icon: LucideIcon, act: () => void, danger = false) => (
    <Entry
      {...{ label, icon, danger }}
      onSelect={() => {
        // Radix closes the menu after a selection, and that closing is what leads to the action
        // being run.
        chosen.current = act;
      }}
    />
  );
  return (
    <DropdownMenu.Root modal={false} open={isOpen} onOpenChange={change}>
      <div className="mt-2 border-t border-line pt-2">
        {isOpen && <div className="fixed inset-0 z-40 bg-ink/5" />}
        <DropdownMenu.Trigger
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
        </DropdownMenu.Trigger>
      </div>
      <DropdownMenu.Portal>
        <DropdownMenu.Content
          aria-label="Account"
          aria-labelledby={undefined}
          side="top"
          align="start"
          sideOffset={6}
          collisionPadding={8}
          className="menu w-56"
          onCloseAutoFocus={() => queueMicrotask(() => chosen.current?.())}
        >
          <DropdownMenu.Label className="px-2.5 py-2">
            <WhoIsSignedIn name={user.name} role={user.role} />
          </DropdownMenu.Label>
          {isCodeMissing && entry("Create recovery code", ShieldAlert, openRecoveryPrompt, true)}
          {onAccount && canAccessPage("Settings: My Account") && entry("My Account", UserRound, onAccount)}
          {entry("Change password", KeyRound, openChangePassword)}
          <DropdownMenu.Separator className="my-1 border-t border-line" />
          {entry("Logout", LogOut, onLogout, true)}
        </DropdownMenu.Content>
      </DropdownMenu.Portal>
    </DropdownMenu.Root>
  );
}

/**
 * Used on the button and again as the heading of the menu, where name and role can still be read
 * when the sidebar is collapsed to the picture.
 */
function WhoIsSignedIn({ name, role }: { name: string; role: string }) {
  return (
    <span className="block min-w-0">
      <span className="block truncate font-strong">{name}</span>
      <span className="block truncate text-sm text-muted">{roleLabel(role)}</span>
    </span>
  );
}

interface EntryProps {
  label: string;
  icon: LucideIcon;
  danger: boolean;
  onSelect(): void;
}

/**
 * `icon` is renamed because JSX takes a tag in small letters for an HTML element, not for a
 * component.
 */
function Entry({ label, icon: Icon, danger, onSelect }: EntryProps) {
  return (
    <DropdownMenu.Item onSelect={onSelect} className={classes("menu-entry", danger && "text-bad")}>
      <Icon size={16} aria-hidden />
      {label}
    </DropdownMenu.Item>
  );
}
