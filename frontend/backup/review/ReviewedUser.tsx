/*
 * Shows one user of the restored shop, with a button that switches between the old password and a
 * new one. It has no state: `password` decides which side is drawn, and each press or keystroke
 * hands a whole new value to `onChange`. Length and match are not checked here but by the parent
 * when the review is finished.
 */
import type { RestoreReviewStatus } from "../../../shared/bridge/backupMethods";
import { Button, PasswordField } from "../../kit";

/** Both as typed. */
export interface NewPassword {
  password: string;
  confirmation: string;
}

interface Props {
  user: NonNullable<RestoreReviewStatus["users"]>[number];
  /** Missing while the old password stays. */
  password: NewPassword | undefined;
  /**
   * Null drops whatever was typed and goes back to the old password. An object carries both
   * fields: with "abc" as the confirmation, typing "x" as the password gives "x" and "abc".
   */
  onChange(password: NewPassword | null): void;
}

/** Somebody of a restored shop, who keeps the old password or gets a new one. */
export function ReviewedUser({ user: { name, role, username }, password, onChange }: Props) {
  // The role is compared in lower case, so "Admin" and "admin" get the same button text. The role
  // changes that text alone; both buttons begin with two empty fields.
  return (
    <li className="card grid gap-3 px-4 py-2.5">
      <div className="flex items-center gap-3">
        <div className="min-w-0 flex-1 wrap-anywhere">
          <p className="font-strong">{`${name} · ${role}`}</p>
          <p className="text-sm text-muted">Username: {username}</p>
        </div>
        {password ? (
          <Button onClick={() => onChange(null)}>Keep old password</Button>
        ) : (
          <Button onClick={() => onChange({ password: "", confirmation: "" })}>
            {role.toLowerCase() === "admin" ? "Set a new password" : "Reset password"}
          </Button>
        )}
      </div>
      {password && (
        <div className="grid gap-3 pb-1 sm:grid-cols-2">
          <PasswordField
            label="New password"
            hint="At least 6 characters."
            autoFocus
            maxLength={200}
            autoComplete="new-password"
            value={password.password}
            onChange={(text) => onChange({ ...password, password: text })}
          />
          <PasswordField
            label="Confirm password"
            maxLength={200}
            autoComplete="new-password"
            value={password.confirmation}
            onChange={(text) => onChange({ ...password, confirmation: text })}
          />
        </div>
      )}
    </li>
  );
}
