/*
 * Lets the signed-in user change their own password from a dialog that any screen can open. The
 * opener fires a window event, and the mounted ChangePasswordDialog listens for it and renders the
 * form. The form's state lives in the inner component, so closing the dialog discards the typed
 * passwords and the next opening starts empty.
 */
import { KeyRound } from "lucide-react";
import { type FormEvent, useEffect, useState } from "react";
import { MIN_PASSWORD_LENGTH, SHORT_PASSWORD } from "../../shared/accounts";
import { useAuth } from "../core/auth";
import { showToast } from "../core/showToast";
import { Checkbox } from "../frame/kit";
import { FormEnd, Modal, PasswordInput } from "./dialogKit";
import { orElse, useAction } from "./useAction";

/**
 * Shared by the sender and the listener, so the two cannot drift apart.
 */
const OPEN_EVENT = "open-change-password";

/**
 * The event is not queued: if no ChangePasswordDialog is mounted at that moment, the call has no
 * effect.
 */
export function openChangePassword(): void {
  window.dispatchEvent(new Event(OPEN_EVENT));
}

/** Waits for `openChangePassword`, from whichever screen it comes. */
export function ChangePasswordDialog() {
  const { user } = useAuth();
  const [isOpen, setOpen] = useState(false);
  useEffect(() => {
    // Kept in a constant because removeEventListener needs the very same function that was added.
    const open = () => setOpen(true);
    window.addEventListener(OPEN_EVENT, open);
    return () => window.removeEventListener(OPEN_EVENT, open);
  }, []);
  // Without a signed-in user nothing is rendered, even after the event has arrived.
  return isOpen && user && <OpenDialog onClose={() => setOpen(false)} />;
}

function OpenDialog({ onClose }: { onClose(): void }) {
  const { changePassword } = useAuth();
  const [current, setCurrent] = useState("");
  const [password, setPassword] = useState("");
  const [confirmation, setConfirmation] = useState("");
  const [show, setShow] = useState(false);
  const { busy, error, setError, run } = useAction(orElse("The password could not be changed."));

  const submit = (event: FormEvent) => {
    event.preventDefault();
    // The checks run in order and the first failure ends the submit, so one message shows at a
    // time and no request is sent.
    if (!current) return setError("Enter your current password.");
    if (password.length < MIN_PASSWORD_LENGTH) return setError(SHORT_PASSWORD);
    if (password !== confirmation) return setError("The two new passwords do not match.");
    void run(async () => {
      // A rejection here skips the two lines below, so the dialog stays open with its typed values
      // and no success message appears.
      await changePassword(current, password);
      onClose();
      showToast.success("Password changed. Use the new password at your next sign-in.");
    });
  };
  // While the change is running, the modal's request to close is ignored.
  return (
    <Modal title="Change password" icon={KeyRound} onClose={() => !busy && onClose()}>
      <form onSubmit={submit} className="grid gap-3">
        <PasswordInput
          label="Current password"
          value={current}
          onChange={setCurrent}
          autoComplete="current-password"
          autoFocus
          show={show}
        />
        <PasswordInput
          label="New password"
          value={password}
          onChange={setPassword}
          autoComplete="new-password"
          show={show}
        />
        <PasswordInput
          label="Confirm new password"
          value={confirmation}
          onChange={setConfirmation}
          autoComplete="new-password"
          show={show}
        />
        <Checkbox label="Show passwords" checked={show} onChange={setShow} />
        <p className="text-sm text-muted">At least {MIN_PASSWORD_LENGTH} characters.</p>
        <FormEnd error={error} busy={busy} submitLabel={busy ? "Saving…" : "Change password"} onCancel={onClose} />
      </form>
    </Modal>
  );
}
