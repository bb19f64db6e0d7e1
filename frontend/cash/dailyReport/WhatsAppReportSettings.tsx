/*
 * Lets the user turn the WhatsApp report on and set up who gets it. The hook useWhatsAppReports
 * holds the form, the opened person and the saving state, and the components here draw from it and
 * send changes back. The body shows either the list of receivers or the editor of one of them,
 * both inside the same form, so one submit button serves both. People are known by their place in
 * the list, and settings.recipients and numbers must stay aligned by that place.
 */
import { MessageCircle, Plus, Save } from "lucide-react";
import { MAX_WHATSAPP_RECIPIENTS, WHATSAPP_SECTIONS } from "../../../shared/reports/whatsAppReports";
import { howMany } from "../../core/text/format";
import { BusinessPhoneInput, Button, Card, CardFooter, Field, PausedFields, Switch } from "../../kit";
import { EmailRecipientAccess } from "./EmailRecipientAccess";
import { ReportPersonRow } from "./ReportPersonRow";
import { useWhatsAppReports, type WhatsAppReports } from "./useWhatsAppReports";
import { withNumber, withPerson } from "./whatsAppForm";

/** Whether WhatsApp opens with the day's report when the day is closed, and for whom. */
export function WhatsAppReportSettings() {
  const reports = useWhatsAppReports();
  // opened is null while the list is shown, otherwise the place of the person being edited. It
  // must be compared with null, not tested for truth, because the owner's place is 0.
  const { form, opened, isSaving } = reports;
  // While this is off, the fields are paused, but the Save button stands outside them, so
  // switching the report off can still be saved.
  const { enabled } = form.settings;
  return (
    <Card
      title="Daily WhatsApp Report"
      subtitle="After Day Close, WhatsApp opens with a small picture of the report for each person. Press Enter to send it."
      icon={MessageCircle}
      actions={
        <Switch
          label={enabled ? "ON" : "OFF"}
          name="Send the report on WhatsApp when the day is closed"
          checked={enabled}
          disabled={isSaving}
          onChange={(isOn) =>
            reports.change(({ settings, numbers }) => ({ settings: { ...settings, enabled: isOn }, numbers }))
          }
        />
      }
    >
      <form
        noValidate
        className="grid gap-3"
        onSubmit={(event) => {
          // Without this the browser would submit the form itself and load the page anew.
          event.preventDefault();
          // Keeps a submit without changes from saving, in line with the disabled button. The
          // promise is deliberately not awaited.
          if (reports.isUnsaved) void reports.save();
        }}
      >
        {!enabled && <p className="text-muted">Turn WhatsApp reports ON to set up numbers and reports.</p>}
        <PausedFields disabled={!enabled || isSaving} className="min-w-0 disabled:opacity-75">
          {opened === null ? <Receivers reports={reports} /> : <ReceiverAccess reports={reports} place={opened} />}
        </PausedFields>
        <CardFooter>
          <Button
            type="submit"
            variant="main"
            icon={Save}
            busy={isSaving}
            disabled={!reports.isUnsaved}
            data-shortcut-action="form.save"
          >
            {isSaving ? "Saving…" : opened === null ? "Save" : "Save Recipient"}
          </Button>
        </CardFooter>
      </form>
    </Card>
  );
}

function Receivers({ reports }: { reports: WhatsAppReports }) {
  // The phone numbers stand beside the settings, not inside each recipient, so a row looks its
  // number up with numbers[place].
  const { settings, numbers } = reports.form;
  const { recipients } = settings;
  return (
    <div className="grid gap-2">
      <h3 className="flex items-baseline gap-2 font-strong">
        Who receives reports?
        <span className="text-sm font-normal text-muted">{`${recipients.length} / ${MAX_WHATSAPP_RECIPIENTS}`}</span>
      </h3>
      <ul aria-label="WhatsApp report recipients" className="min-w-0">
        {recipients.map(({ name, enabled, sections }, place) => {
          // The first place belongs to the owner, who gets a fixed name and no remove button.
          const isOwner = place === 0;
          // Goes into the accessible names of the row's controls, so a person without a name still
          // gets a readable label.
          const who = isOwner ? "Owner" : name || "recipient";
          // Goes through the reports offered for WhatsApp, so another key set in sections isn't
          // counted.
          const count = WHATSAPP_SECTIONS.filter(({ key }) => sections[key]).length;
          return (
            <ReportPersonRow
              // biome-ignore lint/suspicious/noArrayIndexKey: a person is known by the place alone
              key={place}
              name={isOwner ? "Owner" : name || "Recipient"}
              contact={numbers[place] || "No number yet"}
              note={`${howMany(count, "report")} selected`}
              isOn={enabled}
              onSwitch={() => reports.change((form) => withPerson(form, place, { enabled: !enabled }))}
              switchName={`WhatsApp report for ${who}`}
              onAccess={() => reports.open(place)}
              accessName={`Number and reports for ${who}`}
              onRemove={isOwner ? undefined : () => reports.remove(place)}
              removeName={`Remove ${who}`}
              busy={reports.isSaving}
            />
          );
        })}
      </ul>
      <div className="flex flex-wrap items-center gap-3">
        <Button icon={Plus} disabled={recipients.length >= MAX_WHATSAPP_RECIPIENTS} onClick={reports.add}>
          Add recipient
        </Button>
        <p className="text-sm text-muted">Owner stays in the list. Up to 2 people, each with their own reports.</p>
      </div>
    </div>
  );
}

/**
 * Fits a WhatsApp receiver into the editor made for e-mail recipients. The number field takes the
 * place of the address and writes through withNumber, while name and reports go through
 * withPerson. Both use the updater form of change, so they work on the form as it is known at that
 * moment.
 */
function ReceiverAccess({ reports, place }: { reports: WhatsAppReports; place: number }) {
  const { form, change, open, isSaving } = reports;
  // Undefined when the place has no entry, in which case nothing is drawn.
  const person = form.settings.recipients[place];
  if (!person) return null;
  const { name, enabled, sections } = person;
  const isOwner = place === 0;
  // The empty email and the fixed preset and scope just complete the EmailRecipient shape. They
  // aren't carried back: onChange takes the name and sections alone, and the owner's name is
  // always written as "Owner".
  return (
    <EmailRecipientAccess
      recipient={{ name, email: "", enabled, preset: "custom", scope: "shop", sections }}
      isOwner={isOwner}
      busy={isSaving}
      onChange={(changed) =>
        change((known) =>
          withPerson(known, place, {
            name: isOwner ? "Owner" : changed.name,
            sections: { ...sections, ...changed.sections },
          }),
        )
      }
      onBack={() => open(null)}
      contact={
        <Field label="WhatsApp number">
          {(wiring) => (
            <BusinessPhoneInput
              {...wiring}
              value={form.numbers[place] ?? ""}
              onChange={(typed) => change((known) => withNumber(known, place, typed))}
            />
          )}
        </Field>
      }
      sections={WHATSAPP_SECTIONS}
      backLabel="Back to WhatsApp Setup"
      ownerHelp="The owner's WhatsApp number (from the setup wizard; change it if needed). This fixed row cannot be deleted; turn it OFF to pause."
      otherHelp="Enter a name and WhatsApp number, then choose their reports."
      note="Sent on WhatsApp as one small picture."
    />
  );
}
