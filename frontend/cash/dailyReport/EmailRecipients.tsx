/*
 * Lists the owner and the other e-mail recipients, with a switch, an access button and, except for
 * the owner, a remove button. The people and all changes to them live in the DailyEmail object
 * handed in; the one thing kept here is who is waiting for the removal to be confirmed. A
 * confirmed removal changes the form, and the dialog tells the user to press Save afterwards.
 */
import { Plus, Users } from "lucide-react";
import { useState } from "react";
import type { EmailRecipient } from "../../../shared/bridge/reportMethods";
import { MAX_REPORT_RECIPIENTS } from "../../../shared/reports/emailRecipients";
import { recipientSections } from "../../../shared/reports/reportSections";
import { Button, ConfirmDeleteDialog, FormSection } from "../../kit";
import { isFull } from "./emailForm";
import { ReportPersonRow } from "./ReportPersonRow";
import type { DailyEmail } from "./useDailyEmail";

/** Who receives the report by e-mail: the owner first, and up to four others. */
export function EmailRecipients({ email }: { email: DailyEmail }) {
  // The owner is stored apart from recipientAccess, so the counter adds one: two others show as 3.
  // The row's key and its missing remove button depend on comparing with form.owner by reference,
  // and the other rows use the address as key, which must therefore be unique.
  const { form, busy } = email;
  // Holds the person while the dialog is open; null means closed.
  const [removed, setRemoved] = useState<EmailRecipient | null>(null);
  return (
    <FormSection
      icon={Users}
      title={
        <>
          2. Who receives reports?
          <span className="text-sm font-normal text-muted">
            {`${form.recipientAccess.length + 1} / ${MAX_REPORT_RECIPIENTS}`}
          </span>
        </>
      }
    >
      <p className="text-sm text-muted">Turn each person ON and choose their reports with Access.</p>
      <ul aria-label="Report recipients" className="min-w-0">
        {[form.owner, ...form.recipientAccess].map((person) => (
          <RecipientRow
            key={person === form.owner ? "owner" : person.email}
            email={email}
            person={person}
            onRemove={person === form.owner ? undefined : () => setRemoved(person)}
          />
        ))}
      </ul>
      <div className="flex flex-wrap items-center gap-3">
        <Button icon={Plus} disabled={busy || isFull(form)} onClick={() => email.edit()}>
          Add Recipient
        </Button>
        <p className="text-sm text-muted">Up to 5 people. Each gets their own email.</p>
      </div>
      <ConfirmDeleteDialog
        open={removed !== null}
        itemType="Email recipient"
        itemName={`${removed?.name || "Recipient"} (${removed?.email})`}
        customMessage="Remove this person from the report recipient list? Click Save afterwards to apply the change."
        onConfirm={() => {
          // The check narrows the type, as removed is null whenever the dialog is closed.
          if (removed) email.remove(removed);
          setRemoved(null);
        }}
        onCancel={() => setRemoved(null)}
      />
    </FormSection>
  );
}

interface RowProps {
  email: DailyEmail;
  person: EmailRecipient;
  onRemove?(): void;
}

function RecipientRow({ email, person, onRemove }: RowProps) {
  // No separate flag is passed: a row without onRemove is the owner's.
  const isOwner = onRemove === undefined;
  // The owner's address may still be blank, so the spoken labels use a fixed word there.
  const who = isOwner ? "Owner" : person.email;
  // Counts the sections that are true after recipientSections has resolved them.
  const count = Object.values(recipientSections(person)).filter(Boolean).length;
  return (
    <ReportPersonRow
      name={person.name || (person.email.split("@")[0] ?? "")}
      contact={person.email || "Add owner email"}
      note={count > 0 ? `${count} reports` : "No reports selected"}
      isOn={person.enabled !== false}
      onSwitch={() => email.switchPerson(person)}
      switchName={`Email enabled for ${who}`}
      onAccess={() => email.edit(person)}
      accessName={`Report access for ${who}`}
      onRemove={onRemove}
      removeName={`Remove ${person.email}`}
      busy={email.busy}
    />
  );
}
