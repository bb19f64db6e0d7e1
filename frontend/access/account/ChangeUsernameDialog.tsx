/*
 * Changes the username of the signed-in user, who has to give the current password for it. The
 * form starts with the present name, `check` covers the password, and a successful save shows a
 * toast and closes the dialog.
 */
import { UserRound } from "lucide-react";
import { useAuth } from "../../core/auth";
import { showToast } from "../../core/showToast";
import { FormDialog, PasswordField, TextField, useAction, useForm } from "../../kit";

interface Fields {
  username: string;
  password: string;
}

/**
 * Gives a message for an empty password and `false` otherwise. A blank username is handled apart
 * from this: "  " is empty once trimmed and so sets `isIncomplete`.
 */
const check = ({ password }: Fields) => ({
  password: !password && "Enter your current password.",
});

export function ChangeUsernameDialog({ username, onClose }: { username: string; onClose(): void }) {
  const { changeUsername } = useAuth();
  const form = useForm<Fields>({ username, password: "" }, check);
  const action = useAction("The username could not be changed.");

  const save = () =>
    action.run(async () => {
      // The password comes first. Both arguments are strings, so the compiler would not notice if
      // they were swapped.
      await changeUsername(form.values.password, form.values.username);
      showToast.success("Username changed. Use it at your next sign-in.");
      onClose();
    });
  return (
    <FormDialog
      title="Change username"
      icon={UserRound}
      size="sm"
      form={form}
      action={action}
      submitLabel="Save username"
      isIncomplete={!form.values.username.trim()}
      onSave={save}
      onClose={onClose}
    >
      <TextField
        label="New username"
        hint="3-60 letters, numbers, dots or underscores. Your account, role and shop data stay the same."
        autoComplete="username"
        spellCheck={false}
        maxLength={60}
        {...form.field("username")}
      />
      <PasswordField label="Current password" autoComplete="current-password" {...form.field("password")} />
    </FormDialog>
  );
}
