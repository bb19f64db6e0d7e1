interface Props {
  status: string;
  /** The caller turns "Active" into "Inactive" and back. */
  onToggle(): void;
  label?: string;
}

/** Whether a record is in use. */
export function StatusSwitch({ status, onToggle, label = "Status" }: Props) {
  return (
    <button
      type="button"
      role="switch"
      aria-checked={status === "Active"}
      aria-label={label}
      onClick={onToggle}
      className="control status-switch"
    >
      <span className="flex-1 text-left">{status}</span>
      <span className="switch" aria-hidden>
        <span className="switch-knob" />
      </span>
    </button>
  );
}
