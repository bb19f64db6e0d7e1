import { Switch as Primitive } from "radix-ui";
import { useId } from "react";
import { ControlLabel } from "./ControlLabel";

interface Props {
  label: string;
  /** Keeps the label for screen readers, where the place says enough. */
  hideLabel?: boolean;
  hint?: string;
  checked: boolean;
  onChange(checked: boolean): void;
  disabled?: boolean;
}

/** A setting that acts at once: its text at the left, the switch at the right. */
export function Switch({ label, hideLabel, hint, checked, onChange, disabled }: Props) {
  const id = useId();
  return (
    <div className="flex items-center gap-3">
      <ControlLabel id={id} label={label} hint={hint} className={hideLabel ? "sr-only" : "min-w-0 flex-1"} />
      <Primitive.Root
        id={id}
        checked={checked}
        onCheckedChange={onChange}
        disabled={disabled}
        aria-describedby={hint ? `${id}hint` : undefined}
        className="switch disabled:opacity-50"
      >
        <Primitive.Thumb className="switch-knob" />
      </Primitive.Root>
    </div>
  );
}
