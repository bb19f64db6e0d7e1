/*
 * Adds an account or changes an existing one, in a form that opens above the table of users. With
 * a user given, the fields start from that record and saving updates it; without one they start
 * empty and saving creates it. Problems come from userErrors for the form as a whole and from
 * usernameProblem while the username is typed. The save function serves both the submit button and
 * the guard for unsaved changes, so it has to report whether it succeeded.
 */
import { UserPen, UserPlus } from "lucide-react";
import { useState } from "react";
import { MIN_PASSWORD_LENGTH, roleOf } from "../../../shared/people/accounts";
import type { UserAccount } from "../../../shared/records/account";
import { showToast } from "../../core/showToast";
import {
  Button,
  FormCardTitle,
  PasswordField,
  SelectField,
  TextField,
  useAction,
  useDirtyGuard,
  useForm,
} from "../../kit";
import { createUser, type UserInput, updateUser, userErrors, usernameProblem } from "../useUsers";

/** Nobody becomes an administrator here: that is the owner's account alone. */
const ROLES = ["Manager", "Cashier", "Custom"];
const STATUSES: UserAccount["status"][] = ["Active", "Inactive"];

/**
 * Also supplies the role for an edited account whose own role is not in ROLES.
 */
const EMPTY_FORM: UserInput = { name: "", email: "", username: "", password: "", role: "Cashier", status: "Active" };

interface Props {
  /** Whom the form changes; without it, it adds somebody. */
  user?: UserAccount;
  onClose(): void;
}

export function UserForm({ user, onClose }: Props) {
  // Null stands for a new account, here and in the checks that receive it.
  const id = user?.id ?? null;
  const form = useForm(user ? inputOf(user) : EMPTY_FORM, (typed) => userErrors(typed, id));
  const { busy, run } = useAction("The user could not be saved.", showToast.error);
  // Holds back the username hint and the live error until somebody types, so a freshly opened form
  // shows neither.
  const [isUsernameTyped, setUsernameTyped] = useState(false);
  // Worked out on each render, apart from the form's own errors, because it also disables the
  // submit button. Null means no problem.
  const wrongUsername = usernameProblem(form.values.username, id);
  const username = form.field("username");

  // Resolves to true once the account is stored. A refusal leaves isSaved false, so a caller that
  // wants to move on knows to stay.
  const save = async () => {
    let isSaved = false;
    await run(async () => {
      const saved = await (id === null ? createUser(form.values) : updateUser(id, form.values));
      // A refusal names its field, and the message is shown there. Returning here skips the toast
      // and onClose, so the typed values remain.
      if (!saved.ok) return form.showProblems({ [saved.field]: saved.error });
      isSaved = true;
      showToast.success(id === null ? "User added — they can sign in now" : "User updated");
      onClose();
    });
    return isSaved;
  };
  useDirtyGuard(form.isDirty, save);

  return (
    <form noValidate onSubmit={form.submit(save)} className="grid gap-3 border-b border-line p-3.5">
      <FormCardTitle icon={user ? UserPen : UserPlus}>{user ? "Edit User" : "New User"}</FormCardTitle>
      <div className="grid grid-cols-2 gap-3 xl:grid-cols-3">
        <TextField label="Full Name" required placeholder="Full name" autoFocus {...form.field("name")} />
        <TextField label="Email" type="email" placeholder="name@example.com" {...form.field("email")} />
        <TextField
          label="Username"
          required
          placeholder="e.g. john_doe"
          spellCheck={false}
          hint={isUsernameTyped && <span className="text-good">✓ Username available</span>}
          value={username.value}
          error={username.error || (isUsernameTyped && wrongUsername)}
          onChange={(typed) => {
            setUsernameTyped(true);
            // Leading spaces go as they are typed: "  ann" becomes "ann". Spaces at the end stay
            // in the field.
            username.onChange(typed.trimStart());
          }}
        />
        {!user && (
          <PasswordField
            label="Temporary password"
            required
            autoComplete="new-password"
            placeholder={`Min. ${MIN_PASSWORD_LENGTH} characters`}
            hint="Share this with the user. They must choose their own password at first sign-in."
            {...form.field("password")}
          />
        )}
        <SelectField label="Role" {...form.field("role")}>
          {ROLES.map((role) => (
            <option key={role}>{role}</option>
          ))}
        </SelectField>
        <SelectField label="Status" {...form.field("status")}>
          {STATUSES.map((status) => (
            <option key={status}>{status}</option>
          ))}
        </SelectField>
      </div>
      <footer className="flex justify-end gap-2">
        <Button onClick={onClose}>Cancel</Button>
        <Button type="submit" variant="main" busy={busy} disabled={wrongUsername !== null}>
          {(busy && "Saving…") || (user ? "Save Changes" : "Add User")}
        </Button>
      </footer>
    </form>
  );
}

/**
 * The password starts empty, and the form has no field for it when editing;
 * ResetUserPasswordDialog changes it instead. A missing email becomes an empty text for the field.
 */
const inputOf = (user: UserAccount): UserInput => ({
  name: user.name,
  email: user.email ?? "",
  username: user.username,
  password: "",
  // Older records write the role in small letters.
  role: ROLES.find((role) => role.toLowerCase() === roleOf(user)) ?? EMPTY_FORM.role,
  status: user.status,
});
