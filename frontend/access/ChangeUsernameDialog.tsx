/*
 * Changes the username of the current account, confirmed with the current password. The form keeps
 * both values locally and passes them to changeUsername from the auth context; success shows a
 * toast and closes the dialog, while a failure leaves it open with what was typed.
 */
import { UserRound } from "lucide-react";
import { type FormEvent, useState } from "react";
import { useAuth } from "../core/auth";
import { showToast } from "../core/showToast";
import { TextField } from "../frame/kit";
import { FormEnd, Modal } from "./dialogKit";
import { orElse, useAction } from "./useAction";

export function ChangeUsernameDialog({ username, onClose }: { username: string; onClose(): void }) {
  const { changeUsername } = useAuth();
  // Starts with the present username, so a small correction needs no retyping. Later changes of
  // the prop do not overwrite what is being typed.
  const [typed, setTyped] = useState(username);
  const [password, setPassword] = useState("");
  const { busy, error, run } = useAction(orElse("The username could not be changed."));

  const submit = (event: FormEvent) => {
    event.preventDefault();
    // There are no checks of its own here: an empty password is stopped by the field's required
    // attribute, and a name made only of spaces by isIncomplete.
    void run(async () => {
      // The password goes first and the new name second. Both are strings, so the compiler would
      // not notice a swap.
      await changeUsername(password, typed);
      showToast.success("Username changed. Use it at your next sign-in.");
      onClose();
    });
  };
  return (
    <Modal title="Change username" icon={UserRound} onClose={busy ? undefined : onClose}>
      <form onSubmit={submit} className="grid gap-3">
        <TextField
          label="New username"
          hint="3-60 letters, numbers, dots or underscores. Your account, role and shop data stay the same."
          autoComplete="username"
          spellCheck={false}
          maxLength={60}
          autoFocus
          value={typed}
          onChange={(event) => setTyped(event.currentTarget.value)}
        />
        <TextField
          label="Current password"
          type="password"
          autoComplete="current-password"
          required
          value={password}
          onChange={(event) => setPassword(event.currentTarget.value)}
        />
        <FormEnd
          error={error}
          busy={busy}
          submitLabel={busy ? "Saving..." : "Save username"}
          isIncomplete={!typed.trim()}
          onCancel={onClose}
        />
      </form>
    </Modal>
  );
}
