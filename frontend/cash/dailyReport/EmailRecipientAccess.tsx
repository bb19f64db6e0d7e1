/*
 * Draws the editor for one report recipient: name, contact field, a switch for each offered report
 * and a summary of what is selected. It keeps no state of its own. What is shown comes from the
 * recipient passed in, and an edit goes back through onChange as a new recipient object, so the
 * caller must store that object for the edit to appear. The defaults suit e-mail, while another
 * channel can replace the contact field, the list of reports and the texts.
 */
import { ArrowLeft } from "lucide-react";
import type { ReactNode } from "react";
import type { EmailRecipient } from "../../../shared/bridge/reportMethods";
import {
  DAILY_EMAIL_SECTIONS,
  dailyEmailSections,
  type OfferedSection,
  type ReportSections,
} from "../../../shared/reports/reportSections";
import { Button, PausedFields, Switch, TextField } from "../../kit";

interface Props {
  recipient: EmailRecipient;
  /**
   * Fixes the shown name as a read-only "Owner" and picks ownerHelp over otherHelp.
   */
  isOwner?: boolean;
  /**
   * Gets the whole recipient with the edit merged in, not just the changed field.
   */
  onChange(recipient: EmailRecipient): void;
  onBack(): void;
  busy: boolean;
  /** Takes the place of the e-mail address. */
  contact?: ReactNode;
  /** The reports to choose from. */
  sections?: readonly OfferedSection[];
  backLabel?: string;
  ownerHelp?: string;
  otherHelp?: string;
  note?: string;
}

/** Who somebody is, where the report goes, and what it tells this person. */
export function EmailRecipientAccess({
  recipient,
  isOwner = false,
  onChange,
  onBack,
  busy,
  contact,
  sections = DAILY_EMAIL_SECTIONS,
  backLabel = "Back to Email Setup",
  ownerHelp = "Add the owner’s receiving email here. This fixed row cannot be deleted; turn it OFF to pause emails.",
  otherHelp = "Enter a name and email, then choose their reports. No POS account is needed.",
  note = "These choices apply to both the email and attached PDF.",
}: Props) {
  // The switches read this filled-in set, not recipient.sections directly, which may be missing.
  const chosen = dailyEmailSections(recipient.sections);
  // Spreads the complete chosen set before the changes, so flipping one switch also writes the
  // current state of the others into the recipient.
  const choose = (changes: Partial<ReportSections>) => onChange({ ...recipient, sections: { ...chosen, ...changes } });
  // Builds a patch from the offered keys alone and sends it as one change. With three reports on
  // offer, Clear All yields three keys set to false, and a key that isn't on offer keeps its value
  // from chosen.
  const chooseAll = (isOn: boolean) => choose(Object.fromEntries(sections.map(({ key }) => [key, isOn])));
  // Taken from the offered list, so the summary follows its order and a chosen report that isn't
  // offered here doesn't raise the count.
  const selected = sections.filter(({ key }) => chosen[key]);
  return (
    <PausedFields disabled={busy} className="grid min-w-0 gap-3">
      <div>
        <Button variant="link" icon={ArrowLeft} onClick={onBack}>
          {backLabel}
        </Button>
        <h3 className="mt-2 font-strong">Recipient & Report Access</h3>
        <p className="text-sm text-muted">{isOwner ? ownerHelp : otherHelp}</p>
      </div>
      <div className="grid items-start gap-3 md:grid-cols-2">
        <TextField
          label="Name"
          maxLength={80}
          placeholder="e.g. Ali"
          readOnly={isOwner}
          value={isOwner ? "Owner" : recipient.name}
          onChange={(name) => onChange({ ...recipient, name })}
        />
        {contact ?? (
          <TextField
            label="Email address"
            type="email"
            maxLength={200}
            placeholder="ali@example.com"
            value={recipient.email}
            onChange={(email) => onChange({ ...recipient, email })}
          />
        )}
      </div>
      <section className="grid gap-2">
        <div className="flex flex-wrap items-center gap-2">
          <h4 className="min-w-0 flex-1 font-semibold">Which reports should this person receive?</h4>
          <Button size="sm" onClick={() => chooseAll(true)}>
            Select All
          </Button>
          <Button size="sm" onClick={() => chooseAll(false)}>
            Clear All
          </Button>
        </div>
        <p className="text-sm text-muted">Selected reports cover the whole shop. Choose freely for every person.</p>
        <div className="grid gap-2 sm:grid-cols-2 lg:grid-cols-3">
          {sections.map(({ key, label }) => (
            <div key={key} className="flex items-center gap-2 rounded-lg border border-line px-3 py-2">
              <div className="min-w-0 flex-1">
                <Switch label={label} checked={chosen[key]} onChange={(isOn) => choose({ [key]: isOn })} />
              </div>
              <span aria-hidden className="text-sm text-muted">
                {chosen[key] ? "ON" : "OFF"}
              </span>
            </div>
          ))}
        </div>
      </section>
      <div className="rounded-lg bg-soft px-3 py-2">
        <p className="font-semibold">{`${selected.length} of ${sections.length} reports selected`}</p>
        <p className="text-sm text-muted">
          {selected.map(({ label }) => label).join(", ") ||
            "No reports selected. You can save this person now and give report access later."}
        </p>
        <p className="text-sm text-muted">{note}</p>
      </div>
    </PausedFields>
  );
}
