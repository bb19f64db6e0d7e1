/*
 * Takes a payment reminder through three steps: writing the text, opening WhatsApp with it, and
 * asking whether it was sent. `preview` holds the text while it is read and changed, and `opened`
 * holds what WhatsApp was opened with until the question is closed. Opening moves the data from
 * the first state to the second. The last sent date is saved only after a yes, because opening
 * WhatsApp doesn't prove that anything was sent.
 */
import { MessageCircle } from "lucide-react";
import { useRef, useState } from "react";
import { noteReminderSent } from "../../../shared/events/customer";
import { useAuth } from "../../core/auth";
import { getShopProfile } from "../../core/settings";
import { showToast } from "../../core/showToast";
import { performEvent } from "../../core/store/performEvent";
import { formatDateTime } from "../../core/text/format";
import { Button, ConfirmationCard, useAction } from "../../kit";
import { customerReminderMessage, customerReminderProblem } from "../whatsapp/reminder";
import { sendTextOnWhatsApp } from "../whatsapp/send";
import { whatsappNumber } from "../whatsapp/whatsappNumber";
import { ReminderPreview } from "./ReminderPreview";
import type { LedgerCustomer } from "./useLedgerCustomer";

const sentTime = new Intl.DateTimeFormat("en-PK", {
  day: "numeric",
  month: "short",
  hour: "numeric",
  minute: "2-digit",
});

/** What was written, for the balance that it names. */
interface Preview {
  /**
   * Kept beside the text so that `open` can tell whether the account has moved since the text was
   * written.
   */
  balance: number;
  text: string;
}

/** Reminds a customer over WhatsApp of what is owed. Only the user can tell whether the reminder went out. */
export function CustomerPaymentReminder({ customer, balance }: { customer: LedgerCustomer; balance: number }) {
  const { id, name, phone, lastReminderSent } = customer;
  const mayEdit = useAuth().canFeature("Customers", "edit");
  const [preview, setPreview] = useState<Preview | null>(null);
  /** What WhatsApp was opened with, until the user says whether it was sent. */
  const [opened, setOpened] = useState<{ balance: number; phone: string } | null>(null);
  const opening = useAction("Could not open WhatsApp.", showToast.error);
  const number = whatsappNumber(phone);
  // Worked out anew on each render, so a preview that is already open also shows a problem that
  // comes up later, and its button goes off.
  const problem = customerReminderProblem(balance, phone);

  // Starts a fresh text for the current balance. It replaces the whole preview, so changes that
  // the user typed are lost.
  const write = () => setPreview({ balance, text: customerReminderMessage(getShopProfile().name, name, balance) });

  const open = () => {
    // Checks again what the buttons check, since the phone, the balance or the permission can
    // change while the preview is open.
    if (!preview || !number || problem || !mayEdit) return;
    // A reminder mustn't name an old sum. If the text was written at 5,000 and a payment brings
    // the balance to 3,000, the text is written anew for 3,000 and WhatsApp stays closed until the
    // user presses again.
    if (preview.balance !== balance) {
      write();
      showToast.info("The balance changed. Review the updated reminder before continuing.");
      return;
    }
    void opening.run(async () => {
      // When WhatsApp wasn't opened, the preview stays with its text for another try, and no
      // question about sending follows.
      if (!(await sendTextOnWhatsApp(number, preview.text.trim()))) return;
      // Keeps the balance and phone as they were when the user pressed the button. These are saved
      // with a yes, even if the account changes in the meantime.
      setOpened({ balance, phone });
      setPreview(null);
      showToast.success("Review the chat and press Send in WhatsApp.");
    });
  };

  return (
    <>
      <div className="text-center">
        {lastReminderSent && <LastSent at={lastReminderSent.at} />}
        <Button
          icon={MessageCircle}
          data-shortcut-action="customers.reminder"
          disabled={problem !== null || !mayEdit}
          title={problem ?? (mayEdit ? "Review a payment reminder" : "Customer edit permission required.")}
          onClick={write}
        >
          WhatsApp Reminder
        </Button>
      </div>
      {preview && (
        <ReminderPreview
          customer={customer}
          text={preview.text}
          problem={problem}
          busy={opening.busy}
          mayOpen={mayEdit}
          onChange={(text) => setPreview({ ...preview, text })}
          onOpen={open}
          onClose={() => setPreview(null)}
        />
      )}
      {opened && (
        <SentQuestion
          name={name}
          maySave={mayEdit}
          onSent={(at) => performEvent(noteReminderSent, { customerId: id, at, ...opened })}
          onClose={() => setOpened(null)}
        />
      )}
    </>
  );
}

/**
 * Shows a short time without the year, and the full one as the title when pointed at.
 */
function LastSent({ at }: { at: string }) {
  const time = new Date(at);
  return (
    <p className="text-xs text-page-muted" title={`Reminder sent (confirmed by you): ${formatDateTime(time)}`}>
      {`Last sent: ${sentTime.format(time)}`}
    </p>
  );
}

interface QuestionProps {
  name: string;
  maySave: boolean;
  /**
   * Has to reject when saving fails, because the card closes as soon as this resolves.
   */
  onSent(at: string): Promise<void>;
  onClose(): void;
}

function SentQuestion({ name, maySave, onSent, onClose }: QuestionProps) {
  const yes = useRef<HTMLButtonElement>(null);
  // The time is taken once, when the question appears, and not when it is answered. A yes given
  // ten minutes later, or a second try after a failed save, still records that first time.
  const [askedAt] = useState(() => new Date().toISOString());
  const saving = useAction("Could not save reminder. Please retry.", showToast.error);

  const confirm = () =>
    saving.run(async () => {
      // Closing waits for the save. If it fails, the lines below are skipped and the question
      // stays, so the user can answer again.
      await onSent(askedAt);
      onClose();
      showToast.success("Reminder marked as sent.");
    });
  return (
    <ConfirmationCard
      title="Did you send the reminder?"
      description={`Confirm after pressing Send in WhatsApp for ${name}.`}
      icon={MessageCircle}
      tone="info"
      busy={saving.busy}
      focusRef={yes}
      onCancel={onClose}
      actions={
        <>
          <Button disabled={saving.busy} onClick={onClose}>
            Not sent
          </Button>
          <Button ref={yes} variant="main" busy={saving.busy} disabled={!maySave} onClick={confirm}>
            Yes, I sent it
          </Button>
        </>
      }
    >
      <p className="text-muted">
        Your confirmation saves the last sent date. WhatsApp delivery is not automatically verified.
      </p>
    </ConfirmationCard>
  );
}
