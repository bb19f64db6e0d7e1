/*
 * Asks for the name of a new list entry, and for a shade where one is passed, in a dialog with a
 * small form of its own. The open state, the name and the shade belong to the parent, which hears
 * of each change. Submitting only calls onAdd and doesn't close the dialog, so the parent can
 * leave it open while it saves or when saving fails.
 */
import type { FormEvent, ReactNode } from "react";
import { Button, Dialog, DialogContent, DialogHeading, PopupButtons, TextField } from "../../kit";

interface Props {
  open: boolean;
  onOpenChange(open: boolean): void;
  /** What is added, such as "Category". */
  label: string;
  name: string;
  onNameChange(name: string): void;
  onAdd(): void;
  busy?: boolean;
  /** Colours have a shade besides. */
  shade?: string;
  onShadeChange?(shade: string): void;
}

/** Takes the name of a new choice, so that the product form needn't be left for it. */
export function ProductOptionDialog({ open, onOpenChange, ...entry }: Props) {
  return (
    <Dialog open={open} onOpenChange={onOpenChange}>
      {open && (
        <DialogContent>
          <Entry {...entry} onCancel={() => onOpenChange(false)} />
        </DialogContent>
      )}
    </Dialog>
  );
}

type EntryProps = Omit<Props, "open" | "onOpenChange"> & { onCancel(): void };

function Entry({ label, name, onNameChange, onAdd, busy, shade, onShadeChange, onCancel }: EntryProps): ReactNode {
  // Blanks alone count as no name. The name is only tested here and not trimmed, which is left to
  // whoever stores it.
  const isMissing = !name.trim();
  const submit = (event: FormEvent) => {
    event.preventDefault();
    // React passes events up the component tree, even out of a portal. Without this, adding a
    // choice would also submit a form that the dialog is used in.
    event.stopPropagation();
    // The test for busy keeps a second submit from storing the name again while the first is still
    // running.
    if (!isMissing && !busy) onAdd();
  };
  return (
    <form onSubmit={submit}>
      <DialogHeading title={`Add ${label}`} description="Available in your product list after saving." />
      <div className="grid gap-3">
        <TextField
          label={`${label} name`}
          placeholder={`Enter ${label.toLowerCase()} name`}
          maxLength={100}
          value={name}
          onChange={onNameChange}
        />
        {shade !== undefined && (
          <label className="flex items-center gap-2 font-medium">
            <input
              type="color"
              aria-label="Color shade"
              className="h-8 w-12"
              value={shade}
              onChange={(event) => onShadeChange?.(event.currentTarget.value)}
            />
            Color shade
            <span className="ml-auto text-muted">{shade}</span>
          </label>
        )}
      </div>
      <PopupButtons>
        <Button onClick={onCancel}>Cancel</Button>
        <Button variant="main" type="submit" busy={busy} disabled={isMissing}>
          {`Add ${label}`}
        </Button>
      </PopupButtons>
    </form>
  );
}
