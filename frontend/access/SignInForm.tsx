/*
 * Draws the sign-in form and reports what the user does, while the parent owns the credentials,
 * the progress and the error. Typing travels up through onChange as a partial change and comes
 * back as new props. Locally it keeps just the focus handling, the Caps Lock hint and whether each
 * field's text is shown. Both text fields are masked by HiddenField, each with its own eye button.
 */
import { CircleCheck, Eye, EyeOff, X } from "lucide-react";
import {
  type ComponentProps,
  type FormEvent,
  type KeyboardEvent,
  type ReactNode,
  useEffect,
  useRef,
  useState,
} from "react";
import { Button, Checkbox, classes, Field, IconButton, Spinner } from "../frame/kit";
import { ErrorLine } from "./dialogKit";

/** What stands in the form. */
export interface Credentials {
  username: string;
  password: string;
  remember: boolean;
}

interface Props {
  credentials: Credentials;
  /** Typing also clears the error. */
  onChange(changes: Partial<Credentials>): void;
  /**
   * Anything but "typing" locks the fields, so they stay disabled after success too, while "Login
   * successful" is shown.
   */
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

  // Decided once, at the first render. If it followed username, typing the first letter would turn
  // it from false to true, rerun the effect and pull the cursor into the password field.
  const [startsAtPassword] = useState(username !== "");
  useEffect(() => (startsAtPassword ? passwordField : usernameField).current?.focus(), [startsAtPassword]);
  // Runs when the error text changes. Since typing clears it, the same message after another
  // failed try counts as a change again.
  useEffect(() => {
    if (error) passwordField.current?.focus();
  }, [error]);

  const submit = (event: FormEvent) => {
    // Stops the browser from submitting the form itself, which would reload the page.
    event.preventDefault();
    onSubmit();
  };
  // The browser tells the Caps Lock state only through input events, so it is read on both key
  // down and key up, and the hint cannot appear before a key is used in the password field.
  const readCapsLock = (event: KeyboardEvent) => setCapsLock(event.getModifierState("CapsLock"));

  return (
    <form onSubmit={submit} className="grid gap-3">
      <HiddenField
        ref={usernameField}
        label="Username"
        hides="username"
        placeholder="Enter your username"
        autoComplete="off"
        spellCheck={false}
        value={username}
        disabled={busy}
        onValue={(value) => onChange({ username: value })}
      >
        {username && !busy && (
          <IconButton
            icon={X}
            label="Clear username"
            tabIndex={-1}
            onClick={() => {
              onChange({ username: "" });
              // The click moved the focus to this button, which disappears once the username is
              // empty, so the cursor is put back into the field.
              usernameField.current?.focus();
            }}
          />
        )}
      </HiddenField>
      <HiddenField
        ref={passwordField}
        label="Password"
        hides="password"
        placeholder="Enter your password"
        autoComplete="current-password"
        hint={capsLock && "Caps Lock is on"}
        value={password}
        disabled={busy}
        onValue={(value) => onChange({ password: value })}
        onKeyDown={readCapsLock}
        onKeyUp={readCapsLock}
      />
      <div className="flex items-center justify-between">
        <Checkbox
          label="Remember username"
          checked={remember}
          onChange={(checked) => onChange({ remember: checked })}
          disabled={busy}
        />
        <button type="button" onClick={onForgot} className="font-semibold text-accent hover:underline">
          Forgot Password?
        </button>
      </div>
      <ErrorLine>{error}</ErrorLine>
      {busy && !error && (
        <p role="status" className="flex items-center gap-2 text-muted">
          {progress === "signed-in" ? <CircleCheck size={16} className="text-good" aria-hidden /> : <Spinner />}
          {progress === "signed-in" ? "Login successful" : "Signing in…"}
        </p>
      )}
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

interface HiddenFieldProps extends ComponentProps<"input"> {
  label: string;
  /**
   * Chooses the masking: a password uses the input type, a username stays a text input and is
   * masked by a style. It also completes the eye's label, as in "Show password".
   */
  hides: "username" | "password";
  hint?: ReactNode;
  /**
   * Receives the plain text instead of the event; both typing and Escape report through it.
   */
  onValue(value: string): void;
  /** More buttons at the end of the field. */
  children?: ReactNode;
}

/** A field that shows dots until its eye is pressed, and that Escape empties. */
function HiddenField({ label, hides, hint, onValue, onKeyDown, children, ...input }: HiddenFieldProps) {
  // Each field has its own state, so revealing the username leaves the password masked.
  const [shown, setShown] = useState(false);
  return (
    <Field label={label} hint={hint}>
      {(wiring) => (
        <div className="relative">
          <input
            {...input}
            {...wiring}
            // A username in a password field would end up among the browser's saved passwords.
            type={hides === "password" && !shown ? "password" : "text"}
            className={classes("control h-10 pr-18", hides === "username" && !shown && "[-webkit-text-security:disc]")}
            onChange={(event) => onValue(event.currentTarget.value)}
            onKeyDown={(event) => {
              // The caller's handler is taken out of the other props and called here, because this
              // onKeyDown comes after the spread and would otherwise replace it, losing the Caps
              // Lock reading.
              onKeyDown?.(event);
              // Takes the same path as typing, so the parent's value is emptied and its error is
              // cleared as well.
              if (event.key === "Escape") onValue("");
            }}
          />
          <span className="absolute inset-y-0 right-1.5 flex items-center gap-0.5">
            {children}
            <IconButton
              icon={shown ? EyeOff : Eye}
              label={`${shown ? "Hide" : "Show"} ${hides}`}
              tabIndex={-1}
              disabled={input.disabled}
              onClick={() => setShown(!shown)}
            />
          </span>
        </div>
      )}
    </Field>
  );
}
