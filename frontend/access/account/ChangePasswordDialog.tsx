/*
 * Lets the signed-in user replace their password in a dialog that other screens open through a
 * window event. The mounted `ChangePasswordDialog` listens for it and renders `OpenDialog`, which
 * holds the form. Saving checks the input first and then hands the old and the new password to
 * `changePassword`.
 */
import { KeyRound } from "lucide-react";
import { useEffect, useState } from "react";
import { MIN_PASSWORD_LENGTH, SHORT_PASSWORD } from "../../../shared/people/accounts";
import { Refusal } from "../../../shared/refusal";
import { useAuth } from "../../core/auth";
import { showToast } from "../../core/showToast";
import { Checkbox, FormDialog, PasswordField, useAction, useForm } from "../../kit";

const OPEN_EVENT = "open-change-password";

export function openChangePassword(): void {
  // The event is not kept for later: if no `ChangePasswordDialog` is mounted at this moment,
  // nothing opens.
  window.dispatchEvent(new Event(OPEN_EVENT));
}

/** Waits for `openChangePassword`, from whichever screen it comes. */
export function ChangePasswordDialog() {
  const { user } = useAuth();
  const [isOpen, setOpen] = useState(false);
  useEffect(() => {
    const open = () => setOpen(true);
    window.addEventListener(OPEN_EVENT, open);
    // Needs the very function that was added; with another one the listener would outlive the
    // component.
    return () => window.removeEventListener(OPEN_EVENT, open);
  }, []);
  // Closing unmounts `OpenDialog` together with its state, so each opening starts with a new form
  // and hidden passwords.
  return isOpen && user && <OpenDialog onClose={() => setOpen(false)} />;
}

/** The first thing wrong with what was typed. */
function problemOf({ current, password, confirmation }: Record<"current" | "password" | "confirmation", string>) {
  if (!current) return "Enter your current password.";
  if (password.length < MIN_PASSWORD_LENGTH) return SHORT_PASSWORD;
  // Gives `false` when the two match, which `save` takes as no problem. The length is judged
  // earlier, so two different passwords that are both too short report the length.
  return password !== confirmation && "The two new passwords do not match.";
}

function OpenDialog({ onClose }: { onClose(): void }) {
  const { changePassword } = useAuth();
  const form = useForm({ current: "", password: "", confirmation: "" });
  const [shown, show] = useState(false);
  const action = useAction("The password could not be changed.");

  const save = () =>
    action.run(async () => {
      const problem = problemOf(form.values);
      // Thrown inside `action.run`, so a typing mistake is reported the same way as a failed
      // change, and nothing below is reached.
      if (problem) throw new Refusal(problem);
      await changePassword(form.values.current, form.values.password);
      // If `changePassword` throws, this is skipped and the dialog stays open.
      onClose();
      showToast.success("Password changed. Use the new password at your next sign-in.");
    });
  return (
    <FormDialog
      title="Change password"
      icon={KeyRound}
      size="sm"
      form={form}
      action={action}
      submitLabel="Change password"
      onSave={save}
      onClose={onClose}
    >
      <PasswordField
        label="Current password"
        autoComplete="current-password"
        shown={shown}
        {...form.field("current")}
      />
      <PasswordField label="New password" autoComplete="new-password" shown={shown} {...form.field("password")} />
      <PasswordField
        label="Confirm new password"
        autoComplete="new-password"
        shown={shown}
        {...form.field("confirmation")}
      />
      <Checkbox label="Show passwords" checked={shown} onChange={show} />
      <p className="text-sm text-muted">At least {MIN_PASSWORD_LENGTH} characters.</p>
    </FormDialog>
  );
}
