import { Switch as Primitive } from "radix-ui";
import { useId } from "react";
import { ControlLabel } from "./ControlLabel";

interface Props {
  label: string;
  /** Keeps the label for screen readers, where the place says enough. */
  hideLabel?: boolean;
  /** Says more than the label, for screen readers. */
  name?: string;
  hint?: string;
  checked: boolean;
  onChange(checked: boolean): void;
  disabled?: boolean;
}

/** A setting that acts at once. Beside a text at its left the switch would seem to belong to the next one. */
export function Switch({ label, hideLabel, name, hint, checked, onChange, disabled }: Props) {
  const id = useId();
  return (
    <div className="flex items-center gap-2.5">
      <Primitive.Root
        id={id}
        aria-label={name}
        checked={checked}
        onCheckedChange={onChange}
        disabled={disabled}
        aria-describedby={hint ? `${id}hint` : undefined}
        className="switch disabled:opacity-50"
      >
        <Primitive.Thumb className="switch-knob" />
      </Primitive.Root>
      <ControlLabel id={id} label={label} hint={hint} className={hideLabel ? "sr-only" : "min-w-0 flex-1"} />
    </div>
  );
}
