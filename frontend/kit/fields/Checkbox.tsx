/*
 * Draws a checkbox with its label and optional hint beside it. It keeps no state of its own: the
 * owner passes `checked` and hears of a switch through `onChange`, where Radix's third state,
 * "indeterminate", arrives as false.
 */
import { Check } from "lucide-react";
import { Checkbox as Primitive } from "radix-ui";
import { type ReactNode, useId } from "react";
import { ControlLabel } from "./ControlLabel";

interface Props {
  label: ReactNode;
  hint?: string;
  checked: boolean;
  onChange(checked: boolean): void;
  disabled?: boolean;
}

export function Checkbox({ label, hint, checked, onChange, disabled }: Props) {
  // Ties the box to its label and, with "hint" behind it, to the hint that `ControlLabel` draws.
  const id = useId();
  return (
    <div className="flex items-start gap-2">
      <Primitive.Root
        id={id}
        checked={checked}
        onCheckedChange={(state) => onChange(state === true)}
        disabled={disabled}
        aria-describedby={hint ? `${id}hint` : undefined}
        className="mt-px grid size-4 flex-none place-items-center rounded-sm border border-input bg-card text-white disabled:opacity-50 data-[state=checked]:border-accent data-[state=checked]:bg-primary"
      >
        <Primitive.Indicator>
          <Check size={12} strokeWidth={3} aria-hidden />
        </Primitive.Indicator>
      </Primitive.Root>
      <ControlLabel id={id} label={label} hint={hint} className="min-w-0" />
    </div>
  );
}
