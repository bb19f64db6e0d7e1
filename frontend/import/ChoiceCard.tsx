/*
 * Draws one option as a toggle button. The parent keeps the choice: it passes `isChosen` in and
 * hears of a press through `onChoose`, while a tick and `aria-pressed` show the state.
 */
import { CircleCheck, type LucideIcon } from "lucide-react";
import type { ReactNode } from "react";

interface Props {
  icon?: LucideIcon;
  title: string;
  isChosen: boolean;
  disabled?: boolean;
  onChoose(): void;
  /** What it stands for, under its title. */
  children: ReactNode;
}

/** One of a few things to choose from. */
export function ChoiceCard({ icon: Icon, title, isChosen, disabled, onChoose, children }: Props) {
  // Type "button" keeps a press from submitting a form around it.
  return (
    <button type="button" aria-pressed={isChosen} disabled={disabled} onClick={onChoose} className="import-choice">
      {Icon && <Icon size={18} className="mt-px flex-none text-accent" aria-hidden />}
      <span className="min-w-0 flex-1">
        <span className="block font-strong">{title}</span>
        <span className="text-sm text-muted">{children}</span>
      </span>
      {isChosen && <CircleCheck size={16} className="flex-none text-accent" aria-hidden />}
    </button>
  );
}
