import { type ReactNode, useId } from "react";

/** What ties a control to its label, hint and error. */
export interface FieldWiring {
  id: string;
  "aria-describedby"?: string;
  "aria-invalid"?: true;
}

export interface FieldTexts {
  label: string;
  hint?: ReactNode;
  /** Shown in place of the hint; marks the control as wrong. */
  error?: string | null;
}

/** A label over a control, with its hint or error below: `<Field label="Logo">{(wiring) => <input {...wiring} />}</Field>`. */
export function Field({ label, hint, error, children }: FieldTexts & { children: (wiring: FieldWiring) => ReactNode }) {
  const id = useId();
  const noteId = `${id}note`;
  const note = error || hint;
  return (
    <div className="min-w-0">
      <label htmlFor={id} className="field-label">
        {label}
      </label>
      {children({ id, "aria-describedby": note ? noteId : undefined, "aria-invalid": error ? true : undefined })}
      {note && (
        <p
          id={noteId}
          role={error ? "alert" : undefined}
          className={error ? "mt-1 text-sm text-bad" : "mt-1 text-sm text-muted"}
        >
          {note}
        </p>
      )}
    </div>
  );
}
