/*
 * Lets the user switch the emailed day report on and set its sender and recipients. One hook holds
 * the settings and the running actions, and its result is handed down to the switch, the form and
 * their parts. The form shows either the two columns or the page of a single recipient, and the
 * same submit button saves both. If unsaved changes are about to be left, a dialog asks, and
 * saving from there goes on only if the save succeeded.
 */
import { Mail, Save, Send } from "lucide-react";
import { useId } from "react";
import { Button, Card, CardFooter, PausedFields, Spinner, Switch, UnsavedChangesDialog } from "../../kit";
import { EmailRecipientAccess } from "./EmailRecipientAccess";
import { EmailRecipients } from "./EmailRecipients";
import { EmailSender } from "./EmailSender";
import { EmailStatusLine } from "./EmailStatusLine";
import { type DailyEmail, useDailyEmail } from "./useDailyEmail";

/** Whether the day's report is mailed when the day is closed, from which Gmail account and to whom. */
export function DailyEmailSettings() {
  // Without a value there is neither switch nor form. The card then shows the loading line, or the
  // note on the desktop app if the bridge has no email service.
  const email = useDailyEmail();
  const hasService = window.posDesktop?.dailyEmailStatus !== undefined;
  return (
    <Card
      title="Daily Email Report"
      subtitle="Send your daily report automatically when the day is closed."
      icon={Mail}
      actions={email && <MainSwitch email={email} />}
    >
      {!hasService && <p className="text-muted">Daily email reports work in the Kavro POS desktop app.</p>}
      {hasService && !email && (
        <p className="flex items-center gap-2 text-muted">
          <Spinner />
          Loading…
        </p>
      )}
      {email && <EmailSettingsForm email={email} />}
    </Card>
  );
}

/**
 * Stands in the card's header, outside the paused fields. Inside them it would be disabled
 * together with them, and reports that are off could never be turned on.
 */
function MainSwitch({ email: { form, change, busy } }: { email: DailyEmail }) {
  return (
    <Switch
      label={form.enabled ? "ON" : "OFF"}
      name="Email the report when the day is closed"
      checked={form.enabled}
      disabled={busy}
      onChange={(enabled) => change({ enabled })}
    />
  );
}

function EmailSettingsForm({ email }: { email: DailyEmail }) {
  // `sender.isChanging` marks a save that was started for the sender account. The main button then
  // shows no progress of its own, so only one button seems to work at a time.
  const { status, form, sender, busy, isSaving, isTesting } = email;
  // The recipient whose page is open. While it is set, the test button is hidden and the main
  // button reads "Save Recipient".
  const { edited } = form;
  // The field for another account has a button of its own, as long as both can be seen and used.
  const isSavedThere = form.sender !== null && form.enabled && !edited;
  const formId = useId();
  return (
    <form
      id={formId}
      noValidate
      className="grid gap-3"
      onSubmit={(event) => {
        // Without this the browser would send the form itself and load the page anew.
        event.preventDefault();
        // Checked here as well as on the button, so a submit that comes while something is
        // running, or with nothing to save, does nothing.
        if (email.isUnsaved && !busy) void email.save();
      }}
    >
      {!form.enabled && <p className="text-muted">Turn reports ON to set up email and recipients.</p>}
      <PausedFields disabled={!form.enabled || busy} className="grid min-w-0 gap-3 disabled:opacity-75">
        {edited ? (
          <EmailRecipientAccess
            recipient={edited.person}
            isOwner={edited.isOwner}
            busy={busy}
            onChange={(person) => email.change({ edited: { ...edited, person } })}
            onBack={email.leave}
          />
        ) : (
          <div className="grid items-start gap-3 xl:grid-cols-2">
            <EmailSender email={email} />
            <EmailRecipients email={email} />
          </div>
        )}
        <EmailStatusLine status={status} />
      </PausedFields>
      <CardFooter>
        {!edited && (
          <Button
            icon={Send}
            busy={isTesting}
            disabled={!form.enabled || isSaving || status.sender === ""}
            onClick={email.test}
          >
            {isTesting ? "Sending…" : "Send test email"}
          </Button>
        )}
        <Button
          type="submit"
          variant="main"
          icon={Save}
          busy={isSaving && !sender.isChanging}
          disabled={!email.isUnsaved || isSavedThere || isTesting}
          data-shortcut-action="form.save"
        >
          {isSaving && !sender.isChanging ? "Saving…" : edited ? "Save Recipient" : "Save"}
        </Button>
      </CardFooter>
      <UnsavedChangesDialog
        open={email.asksToLeave}
        onSave={async () => (await email.save()) && email.stay()}
        onDiscard={email.discard}
        onCancel={email.stay}
      />
    </form>
  );
}
