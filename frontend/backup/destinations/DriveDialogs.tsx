/*
 * Draws the dialogs that the Google Drive hook asks for: a message, the question before copies
 * end, and the form for the OAuth credentials. All state that opens or closes them lives in
 * `drive`, so this code only maps that state to dialogs and hands the answers back. Each dialog is
 * mounted only while it is wanted.
 */
import { Cloud, CloudOff } from "lucide-react";
import { useRef } from "react";
import {
  Button,
  ConfirmationCard,
  DangerQuestion,
  FormDialog,
  PasswordField,
  TextField,
  useAction,
  useForm,
} from "../../kit";
import type { GoogleDrive } from "./useGoogleDrive";

/** What Google Drive has to say or to ask, over the page. */
export function DriveDialogs({ drive }: { drive: GoogleDrive }) {
  // An empty `message` means that there is nothing to say, so closing the message dialog is the
  // same as saying "".
  const { message, say, asksCredentials, closeCredentials, saveCredentials, isEnding, askToEnd, endCopies } = drive;
  return (
    <>
      {message && <DriveDialog message={message} onClose={() => say("")} />}
      {isEnding && (
        <DangerQuestion
          title="No more copies in Google Drive?"
          description="From now on backups stay on this PC alone. The copies that Google Drive has already stay there."
          icon={CloudOff}
          action="No More Copies"
          onConfirm={endCopies}
          onCancel={() => askToEnd(false)}
        />
      )}
      {asksCredentials && <DriveCredentialsDialog onClose={closeCredentials} onSave={saveCredentials} />}
    </>
  );
}

function DriveDialog({ message, onClose }: { message: string; onClose(): void }) {
  // Handed to the card as its focus target and to the button as its ref, so the two must stay the
  // same ref.
  const understood = useRef<HTMLButtonElement>(null);
  return (
    <ConfirmationCard
      title="Google Drive"
      description={message}
      icon={Cloud}
      tone="info"
      focusRef={understood}
      onCancel={onClose}
      actions={
        <Button ref={understood} variant="main" onClick={onClose}>
          Got it
        </Button>
      }
    />
  );
}

interface CredentialsProps {
  onClose(): void;
  /**
   * The answer isn't looked at: `saveCredentials` of useGoogleDrive closes the form once the
   * desktop has answered, and tells the outcome through `message`.
   */
  onSave(clientId: string, clientSecret: string): Promise<unknown>;
}

function DriveCredentialsDialog({ onClose, onSave }: CredentialsProps) {
  // Both fields start empty each time, as the form is mounted anew whenever it opens; credentials
  // saved earlier are not shown.
  const form = useForm({ clientId: "", clientSecret: "" });
  const action = useAction("Google Drive credentials could not be saved.");
  const { clientId, clientSecret } = form.values;
  // Blanks alone count as missing, and both values are trimmed again on saving, so a space caught
  // while pasting does not get into the credentials.
  return (
    <FormDialog
      title="Set up Google Drive"
      icon={Cloud}
      form={form}
      action={action}
      submitLabel="Save & Connect"
      isIncomplete={!clientId.trim() || !clientSecret.trim()}
      onSave={() => action.run(() => onSave(clientId.trim(), clientSecret.trim()))}
      onClose={onClose}
    >
      <p className="text-muted">
        Enter the OAuth Client ID and Client Secret from Google Cloud. They are stored securely on this computer.
      </p>
      <TextField
        label="Client ID"
        placeholder="Google OAuth Client ID"
        spellCheck={false}
        autoComplete="off"
        {...form.field("clientId")}
      />
      <PasswordField
        label="Client Secret"
        secret="token"
        placeholder="Google OAuth Client Secret"
        autoComplete="off"
        {...form.field("clientSecret")}
      />
    </FormDialog>
  );
}
