/*
 * Small parts shared by the recovery screens: a boxed notice, a way back, the field for a code and
 * the closing page of a reset. They keep no state; values come in as props and actions go out
 * through callbacks. The code field accepts two kinds of code and changes only its look between
 * them.
 */
import { type LucideIcon, ShieldCheck } from "lucide-react";
import type { ReactNode } from "react";
import { APP_NAME } from "../../core/look/appName";
import { Button, classes, TextField } from "../../kit";
import { ScreenHeader } from "../signIn/ScreenHeader";
import { MAX_RECOVERY_CODE_INPUT_LENGTH } from "./recoveryChannel";

/** A boxed text with a title. */
export function Notice({ icon: Icon, title, children }: { icon?: LucideIcon; title: string; children: ReactNode }) {
  return (
    <section className="flex gap-2.5 rounded-lg bg-soft p-3">
      {Icon && <Icon size={18} className="mt-px flex-none text-accent" aria-hidden />}
      <div className="min-w-0">
        <h2 className="font-strong">{title}</h2>
        <div className="mt-1 text-muted">{children}</div>
      </div>
    </section>
  );
}

/** Leads back; its text says where to. */
export function BackButton({ onClick, children }: { onClick(): void; children: ReactNode }) {
  return (
    <Button variant="quiet" onClick={onClick}>
      {children}
    </Button>
  );
}

/**
 * Ignores spaces around the text and its case, so " krc-ab" counts as a reset code as well.
 */
const isResetCode = (text: string) => text.trim().toUpperCase().startsWith("KRC-");

/** Takes the administrator's recovery code or a reset code, as typed. */
export function CodeField({ value, onChange }: { value: string; onChange(value: string): void }) {
  // The uppercase class changes only what is seen: "abcde" looks like ABCDE, but onChange still
  // passes on "abcde". A reset code is shown in the case it was typed in, so the class is dropped
  // as soon as the text starts with KRC-.
  return (
    <TextField
      label="Recovery code or reset code"
      hint="A reset code from our team starts with KRC-. It works only on this computer, once, for 30 minutes."
      autoFocus
      spellCheck={false}
      maxLength={MAX_RECOVERY_CODE_INPUT_LENGTH}
      placeholder="XXXXX-XXXXX-XXXXX-XXXXX or KRC-…"
      value={value}
      onChange={onChange}
      className={classes("font-mono placeholder:normal-case", !isResetCode(value) && "uppercase")}
    />
  );
}

/** The end of every reset. */
export function PasswordChanged({ username, onSignIn }: { username: string; onSignIn(): void }) {
  // Shows the username large and selectable, since whoever forgot the password may need it for the
  // sign-in that follows.
  return (
    <div className="grid gap-4">
      <ScreenHeader title="Password changed" text="Your new password is saved. Sign in with it now." />
      <Notice icon={ShieldCheck} title="Your username">
        <span className="font-mono text-xl font-strong break-all text-ink select-all">{username}</span>
      </Notice>
      <p className="text-muted">
        After signing in, {APP_NAME} gives you a new recovery code. Write it down and keep it safe.
      </p>
      <Button variant="main" onClick={onSignIn}>
        Sign in
      </Button>
    </div>
  );
}
