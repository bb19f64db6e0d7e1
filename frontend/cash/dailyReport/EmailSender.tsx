/*
 * Shows the sending account as stored, or a field for typing another one, followed by the app
 * password step when the account is a Gmail one. All parts read the same DailyEmail object and
 * write through its change function, so they stay in step: form.sender decides which account view
 * appears, and the derived sender decides about the checkbox and the password.
 */
import { ExternalLink, Mail } from "lucide-react";
import { GMAIL_APP_PASSWORD_URL, isConsumerAddress } from "../../../shared/reports/emailRecipients";
import { Badge, Button, Checkbox, FormSection, PasswordField, TextField } from "../../kit";
import type { DailyEmail } from "./useDailyEmail";

/** The Gmail account that the reports are sent from. */
export function EmailSender({ email }: { email: DailyEmail }) {
  // form.sender is what was typed, with null meaning that the stored account stays; an empty text
  // still counts as typing and keeps the field open. sender is the account derived from it. The
  // Workspace checkbox appears for a non-blank address that isn't a consumer one, because there
  // the address alone can't tell whether Gmail handles the mail.
  const { form, change, sender, busy } = email;
  return (
    <FormSection
      icon={Mail}
      title={
        <>
          1. Connect Gmail
          <Badge tone={sender.isConnected ? "good" : "warn"}>
            {sender.isConnected ? "Connected" : "Not connected"}
          </Badge>
        </>
      }
    >
      {form.sender === null ? <StoredSender email={email} /> : <OtherSender email={email} typed={form.sender} />}
      {sender.address !== "" && !isConsumerAddress(sender.address) && (
        <Checkbox
          label="This email uses Gmail (Google Workspace)"
          hint="Reports work with Gmail only. Otherwise use WhatsApp reports."
          checked={form.usesGmail}
          disabled={busy}
          onChange={(usesGmail) => change({ usesGmail })}
        />
      )}
      {sender.isGmail && <AppPassword email={email} />}
    </FormSection>
  );
}

/**
 * Change copies the stored address into form.sender, which swaps this view for the text field with
 * that address already filled in.
 */
function StoredSender({ email: { status, change, busy } }: { email: DailyEmail }) {
  const isRegistered = status.sender.toLowerCase() === status.registeredSender.toLowerCase();
  return (
    <div>
      <div className="flex items-baseline gap-2">
        <span className="min-w-0 font-strong break-words">{status.sender || "No shop email set"}</span>
        <Button variant="link" disabled={busy} onClick={() => change({ sender: status.sender })}>
          Change
        </Button>
      </div>
      {status.sender && (
        <p className="text-sm text-muted">
          {`Reports are sent from this email${isRegistered ? " (registered email)" : ""}`}
        </p>
      )}
    </div>
  );
}

/**
 * Takes typed separately because the caller has already ruled out null. Save is a submit button,
 * so it needs an enclosing form, and it stays disabled until the address differs from the stored
 * one. Cancel also empties the password, which would otherwise remain in the form as an unsaved
 * change for the stored account.
 */
function OtherSender({ email, typed }: { email: DailyEmail; typed: string }) {
  const { status, sender, change, busy, isSaving } = email;
  // Lower-cased to match sender.address in the comparison below. The link is left out when no
  // address is registered or when the registered one is already typed.
  const registered = status.registeredSender.toLowerCase();
  return (
    <div className="grid gap-2">
      <TextField
        label="Send reports from this Gmail"
        type="email"
        maxLength={200}
        placeholder="shop@gmail.com"
        autoFocus
        disabled={busy}
        value={typed}
        onChange={(text) => change({ sender: text })}
      />
      <div className="flex flex-wrap items-center gap-2">
        <Button type="submit" variant="main" size="sm" busy={isSaving} disabled={!sender.isChanging || busy}>
          {isSaving ? "Saving…" : "Save"}
        </Button>
        <Button size="sm" disabled={busy} onClick={() => change({ sender: null, password: "" })}>
          Cancel
        </Button>
        {registered && registered !== sender.address && (
          <Button variant="link" disabled={busy} onClick={() => change({ sender: registered })}>
            Use registered email
          </Button>
        )}
      </div>
      <p className="text-sm text-muted">Enter the new Gmail account’s app password below, then press Save.</p>
    </div>
  );
}

function AppPassword({ email: { form, change, sender, busy } }: { email: DailyEmail }) {
  // A saved password is never displayed, just the fact that there is one. Change sets
  // changesPassword, which makes asksPassword true and brings up the steps below; typing another
  // sending address does the same without that click.
  if (!sender.asksPassword) {
    return (
      <div className="flex items-baseline gap-2">
        <span>App password saved</span>
        <Button variant="link" disabled={busy} onClick={() => change({ changesPassword: true })}>
          Change
        </Button>
      </div>
    );
  }
  return (
    <ol className="grid list-[lower-alpha] gap-3 pl-5">
      <li>
        <Button
          icon={ExternalLink}
          disabled={busy}
          onClick={() => form.enabled && window.open(GMAIL_APP_PASSWORD_URL, "_blank", "noopener")}
        >
          Get app password from Google
        </Button>
        <p className="mt-1 text-sm text-muted">
          Sign in as this email, type <b>Kavro POS</b> as the name and click <b>Create</b>. If Google asks, turn on
          2-Step Verification first.
        </p>
      </li>
      <li>
        <PasswordField
          label="Paste the 16-letter password here"
          hint="Not your normal Gmail password. Then click Save."
          shown={false}
          autoComplete="new-password"
          placeholder="xxxx xxxx xxxx xxxx"
          maxLength={100}
          disabled={busy}
          value={form.password}
          onChange={(password) => change({ password })}
        />
      </li>
    </ol>
  );
}
