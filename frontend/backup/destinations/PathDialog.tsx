/*
 * Asks for the backup folder as typed text and hands it to the caller for saving. The dialog
 * closes itself only when the caller answers that the folder was taken.
 */
import { FolderOpen } from "lucide-react";
import { FormDialog, TextField, useAction, useForm } from "../../kit";

interface Props {
  initial: string;
  /** Answers whether the folder was taken. */
  onConfirm(path: string): Promise<boolean>;
  onCancel(): void;
}

/** The backup folder, typed: the preview has no folders to choose from. */
export function PathDialog({ initial, onConfirm, onCancel }: Props) {
  const form = useForm({ path: initial });
  const action = useAction("The backup folder could not be saved.");
  const save = async () => {
    // A blank field falls back to the initial path instead of saving an empty one. On a refusal
    // the dialog stays open with the typed text, ready to be corrected.
    if (await onConfirm(form.values.path.trim() || initial)) onCancel();
  };
  return (
    <FormDialog
      title="Set Backup Folder"
      note="Folder picker works in the desktop app. Type the path below."
      icon={FolderOpen}
      size="sm"
      form={form}
      action={action}
      submitLabel="Save Path"
      onSave={() => action.run(save)}
      onClose={onCancel}
    >
      <TextField label="Backup folder" spellCheck={false} {...form.field("path")} />
    </FormDialog>
  );
}
