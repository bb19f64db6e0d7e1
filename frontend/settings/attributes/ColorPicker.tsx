/**
 * Wraps the browser's colour input as a controlled field that reports a pick as a `#rrggbb` string
 * through `onChange`.
 */
interface Props {
  label: string;
  value: string;
  onChange(hex: string): void;
}

/** A colour from the system's own picker. */
export function ColorPicker({ label, value, onChange }: Props) {
  return (
    <input
      type="color"
      aria-label={label}
      title={label}
      className="h-8 w-10 flex-none"
      value={value}
      onChange={(event) => onChange(event.currentTarget.value)}
    />
  );
}
