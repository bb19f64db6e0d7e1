/*
 * Asks for the first administrator's name and password, and holds the question that follows a weak
 * one. The answers and their errors belong to the wizard: each keystroke goes up through onAnswer
 * and comes back as props, while this step itself remembers only whether the password is shown.
 * Nothing here decides whether the user may go on; the marks and the strength meter are feedback,
 * and the wizard does its own check in onNext. That check opens WeakPasswordQuestion for a
 * strength of 2 or less.
 */
import { Check, Eye, EyeOff, Lock, Shield, TriangleAlert, User, X } from "lucide-react";
import { useRef, useState } from "react";
import { validateUsernameFormat } from "../../shared/accounts";
import { Button, ConfirmationCard, Field, IconButton, IconInput } from "../frame/kit";
import { NavButtons } from "./NavButtons";
import { passwordStrength, type StepProps } from "./wizardState";

/** The first account of the shop. */
export function AdminStep({ answers, errors, onAnswer, onNext, onBack }: StepProps) {
  const { adminUsername, adminPassword, confirmPassword } = answers;
  // Applies to the first password field only; the repetition stays hidden. The state goes when the
  // step is left, so the password is hidden again on return.
  const [isShown, setShown] = useState(false);
  // Two empty fields count as the same too, so the mark below waits until something is typed in
  // the second one.
  const isSame = confirmPassword === adminPassword;
  return (
    <>
      <Field
        label="Admin Username *"
        error={errors.adminUsername}
        hint="Letters, numbers, underscores (_) and periods (.) — min. 3 characters"
      >
        {(wiring) => (
          <IconInput
            {...wiring}
            data-first-field
            icon={User}
            placeholder="e.g. admin"
            spellCheck={false}
            value={adminUsername}
            onChange={(event) => {
              // Only leading spaces go. A trailing one stays for the check to judge: " admin "
              // becomes "admin ".
              const username = event.currentTarget.value.trimStart();
              // The name is checked at each keystroke. onAnswer clears the error of a changed
              // field first and then applies the second argument, so this result is the one that
              // shows. The password field uses the same argument to clear the error of its
              // repetition, which an edit makes out of date.
              onAnswer({ adminUsername: username }, { adminUsername: validateUsernameFormat(username) });
            }}
          />
        )}
      </Field>
      <div className="grid items-start gap-3.5 sm:grid-cols-2">
        <div>
          <Field label="Password *" error={errors.adminPassword}>
            {(wiring) => (
              <div className="relative">
                <IconInput
                  {...wiring}
                  icon={Lock}
                  type={isShown ? "text" : "password"}
                  autoComplete="new-password"
                  placeholder="Create a strong password"
                  value={adminPassword}
                  onChange={(event) =>
                    onAnswer({ adminPassword: event.currentTarget.value }, { confirmPassword: null })
                  }
                  className="pr-10"
                />
                <IconButton
                  icon={isShown ? EyeOff : Eye}
                  label={isShown ? "Hide password" : "Show password"}
                  tabIndex={-1}
                  onClick={() => setShown(!isShown)}
                  className="absolute top-1/2 right-1.5 -translate-y-1/2"
                />
              </div>
            )}
          </Field>
          <StrengthMeter password={adminPassword} />
        </div>
        <Field label="Confirm Password *" error={errors.confirmPassword}>
          {(wiring) => (
            <div className="relative">
              <IconInput
                {...wiring}
                icon={Lock}
                type="password"
                autoComplete="new-password"
                placeholder="Re-enter password"
                value={confirmPassword}
                onChange={(event) => onAnswer({ confirmPassword: event.currentTarget.value })}
                className="pr-10"
              />
              {confirmPassword && (
                <span className={`absolute top-1/2 right-3 -translate-y-1/2 ${isSame ? "text-good" : "text-bad"}`}>
                  {isSame ? <Check size={16} aria-label="Matches" /> : <X size={16} aria-label="Does not match" />}
                </span>
              )}
            </div>
          )}
        </Field>
      </div>
      <p className="flex items-center gap-2 rounded-lg bg-soft px-3 py-2.5">
        <Shield size={16} className="flex-none text-accent" aria-hidden />
        <span>
          <strong>Security:</strong> Password is SHA-256 encrypted and cannot be recovered. Store it safely.
        </span>
      </p>
      <NavButtons onNext={onNext} onBack={onBack} />
    </>
  );
}

/**
 * The index is the strength from passwordStrength, so the order matters. The wizard asks once more
 * about the first three, 0 to 2.
 */
const STRENGTHS = [
  { text: "Too short", colour: "#ef4444" },
  { text: "Weak", colour: "#ef4444" },
  { text: "Fair", colour: "#f59e0b" },
  { text: "Good", colour: "#3b82f6" },
  { text: "Strong ✓", colour: "#10b981" },
];

/**
 * Colours as many of the four bars as the strength says: 2 fills bars 1 and 2 in the colour of
 * "Fair". The bars are hidden from screen readers, and the text below carries the same message.
 */
function StrengthMeter({ password }: { password: string }) {
  const strength = passwordStrength(password);
  // A strength beyond the table leaves both undefined instead of throwing.
  const { text, colour } = STRENGTHS[strength] ?? {};
  return (
    <div className="mt-2">
      <div className="flex gap-1" aria-hidden>
        {[1, 2, 3, 4].map((bar) => (
          <span
            key={bar}
            className="h-1 flex-1 rounded-full bg-border"
            style={{ background: bar <= strength ? colour : undefined }}
          />
        ))}
      </div>
      <p className="mt-1 flex items-center gap-1.5 text-sm text-muted">
        {password && <span className="size-2 rounded-full" style={{ background: colour }} aria-hidden />}
        {password ? text : "Enter a password to check strength"}
      </p>
    </div>
  );
}

/** Asks once more before a password that is easily guessed. */
export function WeakPasswordQuestion({ onCancel, onContinue }: { onCancel(): void; onContinue(): void }) {
  // With the focus on no button, the Enter key that opened the question does not answer it as well.
  const text = useRef<HTMLParagraphElement>(null);
  // The paragraph takes the focus by script, which its tabIndex of -1 allows without making it a
  // Tab stop. A further Enter on it does reach the wizard's key listener, but goOn returns while
  // the question is open. Cancel leaves the user on this step with the answers kept; Continue
  // moves on to the backup step.
  return (
    <ConfirmationCard
      title="Weak Password"
      icon={TriangleAlert}
      focusRef={text}
      onCancel={onCancel}
      actions={
        <>
          <Button className="btn-popup" onClick={onCancel}>
            Cancel
          </Button>
          <Button variant="main" className="btn-popup" onClick={onContinue}>
            Continue
          </Button>
        </>
      }
    >
      <p ref={text} tabIndex={-1} className="text-pretty outline-none">
        This password is weak. Anyone who reaches this computer could open your shop data. Continue anyway?
      </p>
    </ConfirmationCard>
  );
}
