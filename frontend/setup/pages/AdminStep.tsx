/*
 * Asks for the username and password of the first admin, and also provides the question asked
 * about a weak password. What is typed lives in the wizard's answers: each change goes up through
 * `onAnswer`, with the new answer first and, where needed, messages for the fields second. The
 * strength meter and the match mark are worked out from those answers on each render, so they
 * follow the typing without state of their own. They only inform; neither one holds back `onNext`.
 */
import { Check, Lock, Shield, TriangleAlert, User, X } from "lucide-react";
import { useRef } from "react";
import { validateUsernameFormat } from "../../../shared/people/accounts";
import { Button, ConfirmationCard, PasswordField, TextField } from "../../kit";
import { NavButtons } from "../NavButtons";
import { passwordStrength, type StepProps } from "../wizardState";

/** The first account of the shop. */
export function AdminStep({ answers, errors, onAnswer, onNext, onBack }: StepProps) {
  const { adminUsername, adminPassword, confirmPassword } = answers;
  // A change of the password also passes null as the message of the confirmation, because an
  // earlier complaint about a mismatch was about the old password.
  return (
    <>
      <TextField
        data-first-field
        label="Admin Username"
        required
        hint="Letters, numbers, underscores (_) and periods (.) — min. 3 characters"
        error={errors.adminUsername}
        icon={User}
        placeholder="e.g. admin"
        spellCheck={false}
        value={adminUsername}
        onChange={(typed) => {
          // Only leading spaces are taken away while typing: " amina" becomes "amina", but "amina
          // " keeps its last space. The check gets the same text as the answer, so the message
          // fits what the field shows.
          const username = typed.trimStart();
          onAnswer({ adminUsername: username }, { adminUsername: validateUsernameFormat(username) });
        }}
      />
      <div className="grid items-start gap-3.5 sm:grid-cols-2">
        <div>
          <PasswordField
            label="Password"
            required
            error={errors.adminPassword}
            icon={Lock}
            autoComplete="new-password"
            placeholder="Create a strong password"
            value={adminPassword}
            onChange={(password) => onAnswer({ adminPassword: password }, { confirmPassword: null })}
          />
          <StrengthMeter password={adminPassword} />
        </div>
        <PasswordField
          label="Confirm Password"
          required
          error={errors.confirmPassword}
          icon={Lock}
          shown={false}
          autoComplete="new-password"
          placeholder="Re-enter password"
          value={confirmPassword}
          onChange={(confirmation) => onAnswer({ confirmPassword: confirmation })}
          end={confirmPassword && <Match isSame={confirmPassword === adminPassword} />}
        />
      </div>
      <p className="flex items-center gap-2 rounded-lg bg-soft px-3 py-2.5">
        <Shield size={16} className="flex-none text-accent" aria-hidden />
        <span>
          <strong>Security:</strong> Nobody can read this password back, so store it safely. After your first sign-in
          you get a recovery code, which sets a new one.
        </span>
      </p>
      <NavButtons onNext={onNext} onBack={onBack} />
    </>
  );
}

/**
 * Shown only once something stands in the confirmation field, as an empty one renders nothing. The
 * label says in words what the shape and the colour tell the eye.
 */
function Match({ isSame }: { isSame: boolean }) {
  const Mark = isSame ? Check : X;
  return (
    <Mark
      size={16}
      aria-label={isSame ? "Matches" : "Does not match"}
      className={`mr-1.5 ${isSame ? "text-good" : "text-bad"}`}
    />
  );
}

/**
 * The index is the result of `passwordStrength`, so the order carries the meaning: 0 is "Too
 * short" and 4 is "Strong ✓". A further level would need an entry here and a bar in the meter.
 */
const STRENGTHS = [
  { text: "Too short", colour: "#ef4444" },
  { text: "Weak", colour: "#ef4444" },
  { text: "Fair", colour: "#f59e0b" },
  { text: "Good", colour: "#3b82f6" },
  { text: "Strong ✓", colour: "#10b981" },
];

function StrengthMeter({ password }: { password: string }) {
  const strength = passwordStrength(password);
  const { text, colour } = STRENGTHS[strength] ?? {};
  // Strength 2 fills bars 1 and 2 in the colour of "Fair", while bars 3 and 4 get no colour and
  // keep the one of their class. Strength 0 fills no bar, so the dot and the text alone show "Too
  // short". With no password at all, a prompt takes their place.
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
  // The paragraph's `tabIndex` of -1 lets code put the focus on it while the Tab key passes it by;
  // a plain paragraph would not take the focus.
  return (
    <ConfirmationCard
      title="Weak Password"
      icon={TriangleAlert}
      focusRef={text}
      onCancel={onCancel}
      actions={
        <>
          <Button onClick={onCancel}>Cancel</Button>
          <Button variant="main" onClick={onContinue}>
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
