/*
 * Holds the typed name in its own state and hands it to the caller on submit, by the footer's
 * button or by Enter. It doesn't close itself after that: the caller takes it away once the work
 * is done, and shows through busy that it is still running.
 */
import type { LucideIcon } from "lucide-react";
import { useId, useState } from "react";
import { TextField } from "../fields/TextField";
import { FormPopup, FormPopupFooter } from "../popups/FormPopup";

interface Props {
  title: string;
  note: string;
  icon: LucideIcon;
  /** What stands in the field at first. */
  name: string;
  placeholder: string;
  submitLabel: string;
  busy: boolean;
  onSubmit(name: string): void;
  onClose(): void;
}

/** Asks for the name of a design. Only its buttons close it: a design's work hangs on it. */
export function NameDialog({
  title,
  note,
  icon,
  placeholder,
  submitLabel,
  busy,
  onSubmit,
  onClose,
  ...initial
}: Props) {
  // Ties the submit button to the form, since the button sits in the footer, outside the form
  // element.
  const form = useId();
  // Read once, when the dialog is mounted; a later change of the prop leaves the typed text alone.
  const [name, setName] = useState(initial.name);
  return (
    <FormPopup
      title={title}
      note={note}
      icon={icon}
      size="sm"
      busy={busy}
      footer={
        <FormPopupFooter
          label={submitLabel}
          busy={busy}
          submitProps={{ type: "submit", form, disabled: !name.trim(), "data-shortcut-action": "form.save" }}
          onCancel={onClose}
        />
      }
    >
      <form
        id={form}
        noValidate
        onSubmit={(event) => {
          event.preventDefault();
          // A name of spaces only goes nowhere. Any other is handed on as typed, with the spaces
          // around it.
          if (name.trim()) onSubmit(name);
        }}
      >
        <TextField
          label="Name"
          placeholder={placeholder}
          value={name}
          onChange={setName}
          onFocus={(event) => event.currentTarget.select()}
        />
      </form>
    </FormPopup>
  );
}
