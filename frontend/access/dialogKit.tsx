/*
 * Supplies the dialog frame and the form pieces for the access screens. A modal draws the frame,
 * and the form inside it brings its own fields, error line and closing buttons. The new-password
 * form keeps what was typed to itself and hands it over only once it passes its checks. The
 * recovery helper turns failures into sentences that such a form can show.
 */
import { type LucideIcon, X } from "lucide-react";
import { Dialog } from "radix-ui";
import { type FormEvent, type ReactNode, useState } from "react";
import { MIN_PASSWORD_LENGTH, SHORT_PASSWORD } from "../../shared/accounts";
import { desktopMessage } from "../core/desktopMessage";
import {
  Button,
  IconButton,
  POPUP_OVERLAY,
  POPUP_SURFACE,
  TextField,
  useFocusReturn,
  useWorkTabActive,
} from "../frame/kit";

/** The most characters that a field for a recovery or reset code takes. */
export const MAX_RECOVERY_CODE_INPUT_LENGTH = 300;

interface ModalProps {
  title: string;
  icon: LucideIcon;
  /** Without it only the dialog's own buttons end it. */
  onClose?(): void;
  children: ReactNode;
}

/** A dialog that nothing closes by accident: neither Escape nor a press beside it. It is open while it is rendered. */
export function Modal(props: ModalProps) {
  // While the tab is not active nothing is rendered, so components inside the dialog lose their
  // own state. What must survive a change of tab belongs in the caller.
  return useWorkTabActive() && <ShownModal {...props} />;
}

function ShownModal({ title, icon: Icon, onClose, children }: ModalProps) {
  const returnFocus = useFocusReturn();
  // Radix closes a dialog on Escape or an outside press unless the event's default is prevented.
  const stay = (event: Event) => event.preventDefault();
  // `open` is fixed and no change handler is given, so the dialog ends only when the caller stops
  // rendering it. The undefined `aria-describedby` tells Radix that there is deliberately no
  // description.
  return (
    <Dialog.Root open>
      <Dialog.Portal>
        <Dialog.Overlay className={POPUP_OVERLAY}>
          <Dialog.Content
            aria-modal
            aria-describedby={undefined}
            onEscapeKeyDown={stay}
            onInteractOutside={stay}
            onCloseAutoFocus={returnFocus}
            className={`${POPUP_SURFACE} popup-dialog`}
          >
            <header className="mb-3.5 flex items-center gap-3">
              <span className="round-icon">
                <Icon aria-hidden />
              </span>
              <Dialog.Title className="popup-title min-w-0 flex-1">{title}</Dialog.Title>
              {onClose && <IconButton icon={X} label="Close" onClick={onClose} className="popup-close" />}
            </header>
            {children}
          </Dialog.Content>
        </Dialog.Overlay>
      </Dialog.Portal>
    </Dialog.Root>
  );
}

/** The heading of a view on the sign-in page. */
export function ScreenHeader({ title, text }: { title: string; text: string }) {
  return (
    <header>
      <h1 className="page-title">{title}</h1>
      <p className="mt-1 text-muted text-pretty">{text}</p>
    </header>
  );
}

export function ErrorLine({ children }: { children: string }) {
  // An empty text is returned as it is and draws nothing, so callers can always render this and
  // use "" for no error.
  return (
    children && (
      <p role="alert" className="rounded-lg bg-bad-soft px-3 py-2 text-bad">
        {children}
      </p>
    )
  );
}

interface FormEndProps {
  error: string;
  busy: boolean;
  submitLabel: string;
  /** Something is missing that the form cannot be sent without. */
  isIncomplete?: boolean;
  onCancel(): void;
}

/** The last lines of a form in a `Modal`. */
export function FormEnd({ error, busy, submitLabel, isIncomplete, onCancel }: FormEndProps) {
  // The submit button belongs to the form around it, so this must be rendered inside that form.
  // Cancel is disabled while busy, so a request under way can't be abandoned from here.
  return (
    <>
      <ErrorLine>{error}</ErrorLine>
      <footer className="mt-1.5 flex justify-end gap-2">
        <Button disabled={busy} onClick={onCancel}>
          Cancel
        </Button>
        <Button type="submit" variant="main" busy={busy} disabled={isIncomplete}>
          {submitLabel}
        </Button>
      </footer>
    </>
  );
}

interface PasswordInputProps {
  label: string;
  value: string;
  onChange(value: string): void;
  autoComplete: "current-password" | "new-password";
  autoFocus?: boolean;
  /** Shows the typed characters. */
  show?: boolean;
}

/**
 * `onChange` is taken out of the rest because it expects a string, while the text field reports an
 * event. `type` follows the spread, so `show` decides it.
 */
export function PasswordInput({ onChange, show = false, ...field }: PasswordInputProps) {
  return (
    <TextField
      {...field}
      type={show ? "text" : "password"}
      spellCheck={false}
      onChange={(event) => onChange(event.currentTarget.value)}
    />
  );
}

interface NewPasswordProps {
  busy: boolean;
  submitLabel: string;
  autoFocus?: boolean;
  /** Receives a password that is long enough and was typed twice. */
  onAccept(password: string): void;
}

export function NewPassword({ busy, submitLabel, autoFocus, onAccept }: NewPasswordProps) {
  const [password, setPassword] = useState("");
  const [confirmation, setConfirmation] = useState("");
  const [error, setError] = useState("");

  // Checks run on submit only, not while typing. Preventing the default stops the browser from
  // sending the form and reloading the page.
  const submit = (event: FormEvent) => {
    event.preventDefault();
    const problem = newPasswordProblem(password, confirmation);
    // Set even when there is no problem, since "" removes the message of an earlier attempt.
    setError(problem);
    if (!problem) onAccept(password);
  };
  return (
    <form onSubmit={submit} className="grid gap-3">
      <PasswordInput
        label="New password"
        value={password}
        onChange={setPassword}
        autoComplete="new-password"
        autoFocus={autoFocus}
      />
      <PasswordInput
        label="Confirm new password"
        value={confirmation}
        onChange={setConfirmation}
        autoComplete="new-password"
      />
      <ErrorLine>{error}</ErrorLine>
      <Button type="submit" variant="main" busy={busy}>
        {busy ? "Saving…" : submitLabel}
      </Button>
    </form>
  );
}

function newPasswordProblem(password: string, confirmation: string): string {
  // Length comes first, so two short passwords that also differ get the message about length.
  if (password.length < MIN_PASSWORD_LENGTH) return SHORT_PASSWORD;
  return password === confirmation ? "" : "The two passwords do not match.";
}

/** What to show for a failure of the recovery channel, which names wrong arguments by their fields only. */
export function recoveryErrorMessage(error: unknown): string {
  const message = desktopMessage(error, "Something went wrong. Try again.");
  // A message such as `[{"path":["code"]}]` gives `["code"]` and is replaced by a sentence below.
  // An ordinary sentence gives null and is shown unchanged.
  const fields = wrongFields(message);
  if (!fields) return message;
  // Checked before the password, so when both are wrong the code is mentioned first and the
  // password only on a later try.
  if (fields.includes("code")) {
    return "Paste the complete recovery code or KRC reset code sent by our team, then try again.";
  }
  if (fields.includes("password")) return "Choose a new password of 6 to 200 characters, then try again.";
  return "Check the recovery details and try again.";
}

function wrongFields(message: string): unknown[] | null {
  try {
    const issues: unknown = JSON.parse(message);
    // `flatMap` joins the paths of all issues into one list, and an issue without a path adds
    // nothing. An empty list is still not null, so it leads to the general recovery message.
    return Array.isArray(issues) ? issues.flatMap((issue) => issue?.path ?? []) : null;
  } catch {
    // Text that isn't JSON is the normal case here and not an error, because most failures arrive
    // as plain sentences.
    return null;
  }
}
