/*
 * Shows name, username and role of the signed-in person, with buttons to change the password and,
 * for some, the username. The password button merely sends the event that `ChangePasswordDialog`
 * waits for, whereas the username dialog is rendered here while `isRenaming` is true. An admin
 * also gets the recovery card.
 */
import { useState } from "react";
import { useAuth } from "../../core/auth";
import { Button, Card } from "../../kit";
import { roleLabel } from "../people/roleLabel";
import { AdminRecoveryCard } from "../recovery/AdminRecoveryCard";
import { useAllUsers, usernameOf } from "../useUsers";
import { openChangePassword } from "./ChangePasswordDialog";
import { ChangeUsernameDialog } from "./ChangeUsernameDialog";

/** The settings of one's own account. */
export function MyAccountSettings() {
  // When `isShared` is true, "Change username" is offered to an admin alone; "Change password"
  // does not depend on it.
  const { user, isShared } = useAuth();
  // Also the text with which the username dialog starts.
  const username = usernameOf(user, useAllUsers());
  const [isRenaming, setRenaming] = useState(false);
  if (!user) return null;
  return (
    <div className="grid gap-3">
      <Card title="My Account">
        <dl className="grid grid-cols-[7rem_1fr] gap-y-2">
          <dt className="text-muted">Name</dt>
          <dd className="font-semibold wrap-anywhere">{user.name || "—"}</dd>
          <dt className="text-muted">Username</dt>
          <dd className="font-mono font-semibold wrap-anywhere">{username || "—"}</dd>
          <dt className="text-muted">Role</dt>
          <dd className="font-semibold">{roleLabel(user.role) || "—"}</dd>
        </dl>
        <div className="mt-3.5 flex flex-wrap items-center gap-2">
          <Button onClick={openChangePassword}>Change password</Button>
          {(!isShared || user.role === "admin") && <Button onClick={() => setRenaming(true)}>Change username</Button>}
          <span className="text-sm text-muted">Your current password is needed.</span>
        </div>
      </Card>
      {user.role === "admin" && <AdminRecoveryCard />}
      {isRenaming && <ChangeUsernameDialog username={username} onClose={() => setRenaming(false)} />}
    </div>
  );
}
