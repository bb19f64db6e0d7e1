/*
 * Adds a user, or edits the one that is passed in. Each edit goes through `change`, which stores
 * one value and clears the error of that field. Submitting runs `userErrors` first, and `save`
 * starts only if that finds nothing and no save is under way. A refused save puts its error beside
 * the field it names, a thrown one goes to `showFailure`, and success shows a toast and closes the
 * form.
 */
import { UserPen, UserPlus } from "lucide-react";
import { type FormEvent, useState } from "react";
import { MIN_PASSWORD_LENGTH, roleOf } from "../../shared/accounts";
import type { UserAccount } from "../../shared/records/account";
import { showFailure } from "../core/showFailure";
import { showToast } from "../core/showToast";
import { Button, FormCardTitle, SelectField, TextField } from "../frame/kit";
import { TemporaryPasswordField } from "./TemporaryPasswordField";
import { createUser, type UserErrors, type UserInput, updateUser, userErrors, usernameProblem } from "./useUsers";

/** Nobody becomes an administrator here: that is the owner's account alone. */
const ROLES = ["Manager", "Cashier", "Custom"];
const STATUSES: UserAccount["status"][] = ["Active", "Inactive"];

/**
 * Besides filling the form for a new user, this supplies the role that `inputOf` falls back on.
 */
const EMPTY_FORM: UserInput = { name: "", email: "", username: "", password: "", role: "Cashier", status: "Active" };

interface Props {
  /** Whom the form changes; without it, it adds somebody. */
  user?: UserAccount;
  onClose(): void;
}

export function UserForm({ user, onClose }: Props) {
  // The initializer runs on the first render only. Another `user` reaches the fields only when the
  // form is mounted anew, which is why `UserManagement` gives it a key.
  const [form, setForm] = useState<UserInput>(() => (user ? inputOf(user) : EMPTY_FORM));
  const [errors, setErrors] = useState<UserErrors>({});
  // Until the first edit, neither the live username problem nor the "available" hint is shown. An
  // error found on submit appears regardless.
  const [isUsernameTyped, setUsernameTyped] = useState(false);
  const [saving, setSaving] = useState(false);
  const id = user?.id ?? null;
  // Worked out on each render from the current text. Null means no problem; anything else disables
  // the submit button, even while its text is still held back from the field.
  const wrongUsername = usernameProblem(form.username, id);

  const change = <Field extends keyof UserInput>(field: Field, value: UserInput[Field]) => {
    setForm({ ...form, [field]: value });
    // The key stays, with undefined as its value. That does not block a later submit, which counts
    // the keys of a fresh `userErrors` result and not of this state.
    setErrors({ ...errors, [field]: undefined });
  };

  const save = async () => {
    setSaving(true);
    try {
      const saved = await (id === null ? createUser(form) : updateUser(id, form));
      // Replaces all earlier errors with the one refused field. The return still passes through
      // `finally`, so the button is released while the form stays open with what was typed.
      if (!saved.ok) return setErrors({ [saved.field]: saved.error });
      showToast.success(id === null ? "User added — they can sign in now" : "User updated");
      onClose();
    } catch (failure) {
      showFailure(failure, "The user could not be saved.");
    } finally {
      // Runs after success, refusal and exception alike. Without it a failed save would leave
      // `saving` true, and `submit` would never start another.
      setSaving(false);
    }
  };
  const submit = (event: FormEvent) => {
    // Otherwise the browser would submit the form itself and load a new page.
    event.preventDefault();
    const found = userErrors(form, id);
    setErrors(found);
    // Looks at `found` because `errors` still holds the value of the current render; the update
    // just requested shows up in the next one.
    if (!saving && Object.keys(found).length === 0) void save();
  };

  return (
    <form onSubmit={submit} noValidate className="grid gap-3 border-b border-line p-3.5">
      <FormCardTitle icon={user ? UserPen : UserPlus}>{user ? "Edit User" : "New User"}</FormCardTitle>
      <div className="grid grid-cols-2 gap-3 xl:grid-cols-3">
        <TextField
          label="Full Name *"
          placeholder="Full name"
          autoFocus
          value={form.name}
          error={errors.name}
          onChange={(event) => change("name", event.currentTarget.value)}
        />
        <TextField
          label="Email"
          type="email"
          placeholder="name@example.com"
          value={form.email}
          onChange={(event) => change("email", event.currentTarget.value)}
        />
        <TextField
          label="Username *"
          placeholder="e.g. john_doe"
          spellCheck={false}
          value={form.username}
          error={errors.username ?? (isUsernameTyped ? wrongUsername : null)}
          hint={isUsernameTyped && <span className="text-good">✓ Username available</span>}
          onChange={(event) => {
            setUsernameTyped(true);
            // Leading blanks disappear while typing: "  ann" is stored as "ann", whereas "ann "
            // keeps its trailing blank.
            change("username", event.currentTarget.value.trimStart());
          }}
        />
        {!user && (
          <TemporaryPasswordField
            label="Temporary password *"
            placeholder={`Min. ${MIN_PASSWORD_LENGTH} characters`}
            hint="Share this with the user. They must choose their own password at first sign-in."
            value={form.password}
            error={errors.password}
            onChange={(password) => change("password", password)}
          />
        )}
        <SelectField label="Role" value={form.role} onChange={(event) => change("role", event.currentTarget.value)}>
          {ROLES.map((role) => (
            <option key={role}>{role}</option>
          ))}
        </SelectField>
        <SelectField
          label="Status"
          value={form.status}
          onChange={(event) => change("status", event.currentTarget.value as UserAccount["status"])}
        >
          {STATUSES.map((status) => (
            <option key={status}>{status}</option>
          ))}
        </SelectField>
      </div>
      <footer className="flex justify-end gap-2">
        <Button onClick={onClose}>Cancel</Button>
        <Button type="submit" variant="main" busy={saving} disabled={wrongUsername !== null}>
          {(saving && "Saving…") || (user ? "Save Changes" : "Add User")}
        </Button>
      </footer>
    </form>
  );
}

/**
 * Turns an account into form values. The password stays empty, and its field is not rendered when
 * editing. The role is compared in small letters but taken from `ROLES`: a `roleOf` result of
 * "manager" selects "Manager", and one that matches none of the three gives "Cashier".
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
