/*
 * Form for choosing a password, used both for a reset by code and for an approved request. It
 * checks the length and the repetition itself and hands only the password to onAccept; the caller
 * does the saving and reports through busy.
 */
import { useState } from "react";
import { MIN_PASSWORD_LENGTH, SHORT_PASSWORD } from "../../../shared/people/accounts";
import { Button, Checkbox, PasswordField, useForm } from "../../kit";

interface Props {
  busy: boolean;
  submitLabel: string;
  autoFocus?: boolean;
  /** Receives a password that is long enough and was typed twice. */
  onAccept(password: string): void;
}

/** A new password, typed twice. */
export function NewPassword({ busy, submitLabel, autoFocus, onAccept }: Props) {
  // Each rule gives false when its field is fine and the sentence to show when it is not. Typing
  // "abcdefgh" and then "abcdefgi" puts the message under the second field.
  const form = useForm({ password: "", confirmation: "" }, ({ password, confirmation }) => ({
    password: password.length < MIN_PASSWORD_LENGTH && SHORT_PASSWORD,
    confirmation: password !== confirmation && "The two passwords do not match.",
  }));
  // One switch for both fields, so they are shown or hidden together.
  const [shown, show] = useState(false);
  return (
    <form noValidate onSubmit={form.submit(() => onAccept(form.values.password))} className="grid gap-3">
      <PasswordField
        label="New password"
        hint={`At least ${MIN_PASSWORD_LENGTH} characters.`}
        autoComplete="new-password"
        shown={shown}
        autoFocus={autoFocus}
        {...form.field("password")}
      />
      <PasswordField
        label="Confirm new password"
        autoComplete="new-password"
        shown={shown}
        {...form.field("confirmation")}
      />
      <Checkbox label="Show passwords" checked={shown} onChange={show} />
      <Button type="submit" variant="main" busy={busy}>
        {busy ? "Saving…" : submitLabel}
      </Button>
    </form>
  );
}
