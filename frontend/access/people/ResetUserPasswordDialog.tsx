/*
 * Sets a new password for one account through a small dialog. The form holds the password and
 * whether the user must replace it; saving checks the length, hands both to resetUserPassword and
 * closes the dialog once that has succeeded.
 */
import { KeyRound } from "lucide-react";
import { MIN_PASSWORD_LENGTH, SHORT_PASSWORD } from "../../../shared/people/accounts";
import type { UserAccount } from "../../../shared/records/account";
import { Refusal } from "../../../shared/refusal";
import { showToast } from "../../core/showToast";
import { Checkbox, FormDialog, PasswordField, useAction, useForm } from "../../kit";
import { resetUserPassword } from "../useUsers";

/** The administrator gives a member of staff a new password. */
export function ResetUserPasswordDialog({ user, onClose }: { user: UserAccount; onClose(): void }) {
  // Starts with the change required, because the administrator knows the password typed here until
  // the user replaces it.
  const form = useForm({ password: "", mustChange: true });
  const action = useAction("The password could not be saved.");
  const { password, mustChange } = form.values;

  const save = () =>
    action.run(async () => {
      // Checked before the call, so a short password changes nothing stored. One of exactly
      // MIN_PASSWORD_LENGTH passes.
      if (password.length < MIN_PASSWORD_LENGTH) throw new Refusal(SHORT_PASSWORD);
      const answer = await resetUserPassword(user.id, password, mustChange);
      // A refusal comes back as a value; throwing it skips the success message and onClose, so the
      // dialog stays open.
      if (!answer.ok) throw new Refusal(answer.error);
      showToast.success(`Password reset. Tell ${user.name} the new password.`);
      onClose();
    });
  return (
    <FormDialog
      title={`Reset password: ${user.name}`}
      icon={KeyRound}
      size="sm"
      form={form}
      action={action}
      submitLabel="Reset password"
      onSave={save}
      onClose={onClose}
    >
      <p>
        Username: <b className="font-mono break-all">{user.username}</b>
      </p>
      <PasswordField
        label={mustChange ? "Temporary password" : "New password"}
        autoComplete="new-password"
        startsShown
        {...form.field("password")}
      />
      <Checkbox
        label="User must choose their own password at the next sign-in"
        hint="Recommended. Only the user then knows the password."
        checked={mustChange}
        onChange={(checked) => form.change({ mustChange: checked })}
      />
    </FormDialog>
  );
}
