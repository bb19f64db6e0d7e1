/*
 * Shows a pixel offset between two buttons that lower or raise it by one step. The offset belongs
 * to the caller: at 4 with a step of 2, the buttons report 2 or 6.
 */
import { type LucideIcon, MoveLeft, MoveRight } from "lucide-react";
import { IconButton, SettingRow } from "../../../kit";

interface Props {
  offset: number;
  /** In pixels, for one press. */
  step: number;
  /**
   * Gets the new offset itself, not the difference. It can be negative, as no limit is applied
   * here.
   */
  onChange(offset: number): void;
  /**
   * First the button that subtracts, then the one that adds.
   */
  buttons?: readonly [Nudge, Nudge];
}

interface Nudge {
  icon: LucideIcon;
  label: string;
}

const LEFT: Nudge = { icon: MoveLeft, label: "Move left" };
const RIGHT: Nudge = { icon: MoveRight, label: "Move right" };

/** Moves an element sideways. */
export function NudgeRow({ offset, step, onChange, buttons: [less, more] = [LEFT, RIGHT] }: Props) {
  return (
    <SettingRow label="Nudge">
      <span className="flex items-center gap-1">
        <IconButton {...less} onClick={() => onChange(offset - step)} />
        <output className="min-w-10 text-center">{`${offset}px`}</output>
        <IconButton {...more} onClick={() => onChange(offset + step)} />
      </span>
    </SettingRow>
  );
}
