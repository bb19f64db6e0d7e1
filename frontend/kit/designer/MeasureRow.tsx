/*
 * Puts a measure's number box into a labelled setting row and passes its bounds and callbacks on;
 * the width, placeholder and spoken name set here win over a caller's.
 */
import type { ComponentProps } from "react";
import { DesignerNumberInput } from "./DesignerNumberInput";
import { SettingRow } from "./SettingRow";

interface Props extends ComponentProps<typeof DesignerNumberInput> {
  label: string;
  /** What is measured, for screen readers. */
  name: string;
}

export function MeasureRow({ label, name, ...input }: Props) {
  return (
    <SettingRow label={label}>
      <DesignerNumberInput
        {...input}
        aria-label={name}
        placeholder={input.allowEmpty ? "Auto" : undefined}
        className="w-20"
      />
    </SettingRow>
  );
}
