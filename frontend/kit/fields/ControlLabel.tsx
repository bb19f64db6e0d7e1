import type { ReactNode } from "react";

interface Props {
  /** The control's id; the hint has the same one with "hint" behind it. */
  id: string;
  label: ReactNode;
  hint?: string;
  className?: string;
}

/** The text beside a control that is switched on and off. */
export function ControlLabel({ id, label, hint, className }: Props) {
  return (
    <div className={className}>
      <label htmlFor={id} className="font-medium">
        {label}
      </label>
      {hint && (
        <p id={`${id}hint`} className="text-sm text-muted">
          {hint}
        </p>
      )}
    </div>
  );
}
