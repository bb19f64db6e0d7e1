/*
 * Draws the fields for signing in and reports each change upwards; only the focus and the state of
 * Caps Lock live here. Submitting calls the owner, which then steers the form through progress and
 * error: anything but "typing" locks the fields, and a new error brings the focus back to the
 * password.
 */
import { CircleCheck, X } from "lucide-react";
import { type FormEvent, type KeyboardEvent, useEffect, useRef, useState } from "react";
import { Button, Checkbox, ErrorLine, IconButton, PasswordField, Spinner } from "../../kit";

/** What stands in the form. */
export interface Credentials {
  /**
   * Kept as typed, outer spaces included; they are cut off where it is checked or sent.
   */
  username: string;
  password: string;
  remember: boolean;
}

/** Keeps the room of a hint, so that nothing moves when there is one. */
const NO_HINT = "\u00a0";

interface Props {
  credentials: Credentials;
  /** Typing also clears the error. */
  onChange(changes: Partial<Credentials>): void;
  progress: "typing" | "signing-in" | "signed-in";
  error: string;
  onSubmit(): void;
  onForgot(): void;
}

export function SignInForm({ credentials, onChange, progress, error, onSubmit, onForgot }: Props) {
  const { username, password, remember } = credentials;
  const usernameField = useRef<HTMLInputElement>(null);
  const passwordField = useRef<HTMLInputElement>(null);
  const [capsLock, setCapsLock] = useState(false);
  const busy = progress !== "typing";

  // Decided once and kept. Worked out at each render, it would turn true with the first letter of
  // a username and pull the focus away into the password.
  const [startsAtPassword] = useState(username !== "");
  useEffect(() => (startsAtPassword ? passwordField : usernameField).current?.focus(), [startsAtPassword]);
  // The owner clears the error before each attempt, so the same message twice in a row still
  // counts as a change and moves the focus again.
  useEffect(() => {
    if (error) passwordField.current?.focus();
  }, [error]);

  const submit = (event: FormEvent) => {
    // Without this the browser would submit the form itself and load the page anew.
    event.preventDefault();
    onSubmit();
  };
  // The browser tells the state of Caps Lock only with an event, so it is read on key down and key
  // up, and the hint can't appear before the first key.
  const readCapsLock = (event: KeyboardEvent) => setCapsLock(event.getModifierState("CapsLock"));

  return (
    <form onSubmit={submit} className="grid gap-3">
      <PasswordField
        ref={usernameField}
        label="Username"
        secret="username"
        placeholder="Enter your username"
        value={username}
        disabled={busy}
        onChange={(typed) => onChange({ username: typed })}
        onKeyDown={(event) => {
          if (event.key === "Escape") onChange({ username: "" });
          // With a password present, Enter is left to the browser, which submits the form. Without
          // one it is held back and leads on to the password, unless the username is empty or only
          // spaces.
          if (event.key !== "Enter" || password) return;
          event.preventDefault();
          if (username.trim()) passwordField.current?.focus();
        }}
        className="h-10"
        end={
          username &&
          !busy && (
            <IconButton
              icon={X}
              label="Clear username"
              tabIndex={-1}
              onClick={() => {
                onChange({ username: "" });
                // Clearing the name also removes this button, which has the focus after a click,
                // so the focus is given back to the field.
                usernameField.current?.focus();
              }}
            />
          )
        }
      />
      <PasswordField
        ref={passwordField}
        label="Password"
        placeholder="Enter your password"
        autoComplete="current-password"
        hint={capsLock ? "Caps Lock is on" : NO_HINT}
        value={password}
        disabled={busy}
        onChange={(typed) => onChange({ password: typed })}
        onKeyDown={(event) => {
          readCapsLock(event);
          if (event.key === "Escape") onChange({ password: "" });
        }}
        onKeyUp={readCapsLock}
        className="h-10"
      />
      <div className="flex items-center justify-between">
        <Checkbox
          label="Remember username"
          checked={remember}
          onChange={(checked) => onChange({ remember: checked })}
          disabled={busy}
        />
        <Button variant="link" onClick={onForgot}>
          Forgot Password?
        </Button>
      </div>
      <div className="grid min-h-8.75 items-center">
        <ErrorLine>{error}</ErrorLine>
        {busy && !error && (
          <p role="status" className="flex items-center gap-2 text-muted">
            {progress === "signed-in" ? <CircleCheck size={16} className="text-good" aria-hidden /> : <Spinner />}
            {progress === "signed-in" ? "Login successful" : "Signing in…"}
          </p>
        )}
      </div>
      <Button
        type="submit"
        variant="main"
        className="min-h-10"
        busy={busy}
        disabled={!username.trim() || !password}
        aria-label={busy ? "Signing in, please wait" : undefined}
      >
        {busy ? "Signing in…" : "Sign In"}
      </Button>
    </form>
  );
}
