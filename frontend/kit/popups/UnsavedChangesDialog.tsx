import { Save, TriangleAlert } from "lucide-react";
import { useRef, useState } from "react";
import { Button } from "../Button";
import { ConfirmationCard } from "./ConfirmationCard";

interface Props {
  open: boolean;
  /** Without it the work can only be discarded. The caller closes the dialog when it worked. */
  onSave?(): unknown;
  onDiscard(): void;
  onCancel(): void;
  title?: string;
  description?: string;
}

/** Asks what becomes of unsaved work; with texts of its own any question with three answers. */
export function UnsavedChangesDialog({ open, ...question }: Props) {
  return open && <Question {...question} />;
}

function Question({
  onSave,
  onDiscard,
  onCancel,
  title = "Unsaved Changes",
  description = `You have unsaved changes. ${onSave ? "Save before leaving" : "Cancel to go back and save"}, or choose Don’t Save to discard them.`,
}: Omit<Props, "open">) {
  const start = useRef<HTMLButtonElement>(null);
  const underWay = useRef(false);
  const [saving, setSaving] = useState(false);

  const save = async () => {
    if (underWay.current) return;
    underWay.current = true;
    setSaving(true);
    try {
      await onSave?.();
    } catch (error) {
      console.error("Could not save changes:", error);
    }
    underWay.current = false;
    setSaving(false);
  };

  return (
    <ConfirmationCard
      title={title}
      description={description}
      icon={TriangleAlert}
      busy={saving}
      focusRef={start}
      onCancel={onCancel}
      actions={
        <>
          <Button
            // Who presses Escape and then Enter wants neither to save nor to lose it.
            ref={start}
            aria-label="Cancel and stay on this page"
            disabled={saving}
            onClick={onCancel}
          >
            Cancel
          </Button>
          <Button aria-label="Discard changes and leave" disabled={saving} onClick={onDiscard}>
            Don't Save
          </Button>
          {onSave && (
            <Button variant="main" icon={Save} aria-label="Save changes and continue" busy={saving} onClick={save}>
              {saving ? "Saving..." : "Save"}
            </Button>
          )}
        </>
      }
    />
  );
}
