/*
 * Sets a new password for another user's account, by default a temporary one that the user must
 * replace at the next sign-in. The form checks the length, calls resetUserPassword and closes only
 * on an ok answer. The password is not sent to the user from here; the toast reminds the
 * administrator to pass it on.
 */
import { KeyRound } from "lucide-react";
import { type FormEvent, useState } from "react";
import { MIN_PASSWORD_LENGTH, SHORT_PASSWORD } from "../../shared/accounts";
import type { UserAccount } from "../../shared/records/account";
import { showToast } from "../core/showToast";
import { Checkbox } from "../frame/kit";
import { FormEnd, Modal } from "./dialogKit";
import { TemporaryPasswordField } from "./TemporaryPasswordField";
import { orElse, useAction } from "./useAction";
import { resetUserPassword } from "./useUsers";

/** The administrator gives a member of staff a new password. */
export function ResetUserPasswordDialog({ user, onClose }: { user: UserAccount; onClose(): void }) {
  const [password, setPassword] = useState("");
  // Also decides the field's label: "Temporary password" while ticked, "New password" once
  // unticked.
  const [mustChange, setMustChange] = useState(true);
  const { busy, error, setError, run } = useAction(orElse("The password could not be saved."));

  const submit = (event: FormEvent) => {
    event.preventDefault();
    // Too short a password ends here, before any request is made.
    if (password.length < MIN_PASSWORD_LENGTH) return setError(SHORT_PASSWORD);
    void run(async () => {
      const answer = await resetUserPassword(user.id, password, mustChange);
      // Failure comes in two forms: a refusal is returned with its own text and shown as it is,
      // while an exception goes through the useAction handler with the general message. Either way
      // the dialog stays open.
      if (!answer.ok) return setError(answer.error);
      showToast.success(`Password reset. Tell ${user.name} the new password.`);
      onClose();
    });
  };
  // Leaving onClose undefined while saving keeps the modal from being closed before the outcome is
  // known.
  return (
    <Modal title={`Reset password: ${user.name}`} icon={KeyRound} onClose={busy ? undefined : onClose}>
      <form onSubmit={submit} className="grid gap-3">
        <p>
          Username: <b className="font-mono break-all">{user.username}</b>
        </p>
        <TemporaryPasswordField
          label={mustChange ? "Temporary password" : "New password"}
          value={password}
          onChange={setPassword}
          autoFocus
          startsShown
        />
        <Checkbox
          label="User must choose their own password at the next sign-in"
          hint="Recommended. Only the user then knows the password."
          checked={mustChange}
          onChange={setMustChange}
        />
        <FormEnd error={error} busy={busy} submitLabel={busy ? "Saving…" : "Reset password"} onCancel={onClose} />
      </form>
    </Modal>
  );
}
