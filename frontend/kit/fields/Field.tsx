import { type ReactNode, useId } from "react";
import { classes } from "../classes";

/** What ties a control to its label, hint and error. */
export interface FieldWiring {
  id: string;
  "aria-describedby"?: string;
  "aria-invalid"?: true;
}

/** The texts that every field takes. */
export interface FieldTexts {
  label: string;
  /** Keeps the label for screen readers, where the place says enough: in filters and in the rows of a table. */
  hideLabel?: boolean;
  hint?: ReactNode;
  /** Shown in place of the hint; marks the control as wrong. */
  error?: ReactNode;
  /** Marks the label with a star. The form's own checks see to the rest. */
  required?: boolean;
}

/**
 * A label over a control of the screen's own, with its hint or error below:
 * `<Field label="Logo">{(wiring) => <LogoChooser {...wiring} />}</Field>`.
 */
export function Field({
  label,
  hideLabel,
  hint,
  error,
  required,
  children,
}: FieldTexts & { children: (wiring: FieldWiring) => ReactNode }) {
  const id = useId();
  const noteId = `${id}note`;
  const note = error || hint;
  return (
    <div className="min-w-0">
      <label htmlFor={id} className={hideLabel ? "sr-only" : "field-label"}>
        {label}
        {required && <span aria-hidden> *</span>}
      </label>
      {children({ id, "aria-describedby": note ? noteId : undefined, "aria-invalid": error ? true : undefined })}
      {note && (
        <p
          id={noteId}
          role={error ? "alert" : undefined}
          className={classes("mt-1 text-sm", error ? "text-bad" : "text-muted")}
        >
          {note}
        </p>
      )}
    </div>
  );
}
