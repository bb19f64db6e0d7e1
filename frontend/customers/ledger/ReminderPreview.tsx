/*
 * Shows a reminder's text for reading and changing before WhatsApp opens. It keeps no state: the
 * text comes from the parent, each change goes back through `onChange`, and `onOpen` leaves the
 * opening to the parent.
 */
import { MessageCircle } from "lucide-react";
import { formatDateTime } from "../../core/text/format";
import { DottedTexts, ErrorLine, FormPopup, FormPopupFooter, TextAreaField } from "../../kit";
import type { LedgerCustomer } from "./useLedgerCustomer";

interface Props {
  customer: LedgerCustomer;
  text: string;
  /** Why it can't be sent any more, or null. */
  problem: string | null;
  busy: boolean;
  /**
   * Whether the user has the permission to go on. Without it the text can still be read, but the
   * button is off.
   */
  mayOpen: boolean;
  onChange(text: string): void;
  onOpen(): void;
  onClose(): void;
}

/** A reminder before it goes to WhatsApp, to be read and changed. */
export function ReminderPreview({ customer, text, problem, busy, mayOpen, onChange, onOpen, onClose }: Props) {
  const { name, phone, lastReminderSent } = customer;
  // The button is off while there is a problem, without permission, or when the text is only
  // blanks. A problem can come up while the popup is open, for example when the balance changes,
  // so it is also written below the message.
  return (
    <FormPopup
      title="Review Payment Reminder"
      note={<DottedTexts texts={[name, phone]} />}
      icon={MessageCircle}
      busy={busy}
      onClose={onClose}
      footer={
        <FormPopupFooter
          icon={MessageCircle}
          label={busy ? "Opening…" : "Open WhatsApp"}
          busy={busy}
          submitProps={{ variant: "whatsapp", disabled: problem !== null || !mayOpen || !text.trim() }}
          onSubmit={onOpen}
          onCancel={onClose}
        />
      }
    >
      {lastReminderSent && (
        <p className="rounded-lg bg-warn-soft px-3 py-2 text-warn">
          {`Last reminder sent: ${formatDateTime(lastReminderSent.at)}`}
        </p>
      )}
      <TextAreaField
        label="Message"
        rows={8}
        hint="WhatsApp will open with this message. Press Send there to deliver it. After sending, return here and confirm to save the last sent date."
        value={text}
        onChange={onChange}
      />
      <ErrorLine>{problem ?? ""}</ErrorLine>
    </FormPopup>
  );
}
