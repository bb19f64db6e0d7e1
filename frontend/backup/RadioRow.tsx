import type { ReactNode } from "react";

interface Props {
  /** The same for all rows of which one is chosen. */
  name: string;
  isChosen: boolean;
  disabled?: boolean;
  title?: string;
  onChoose(): void;
  children: ReactNode;
}

/** One of several choices that need more than a word. */
export function RadioRow({ name, isChosen, disabled, title, onChoose, children }: Props) {
  return (
    <label
      title={title}
      className="flex items-center gap-2.5 rounded-lg border border-line px-3 py-2 has-checked:border-focus has-checked:bg-soft has-focus-visible:outline-2 has-focus-visible:outline-focus"
    >
      <input
        type="radio"
        name={name}
        checked={isChosen}
        disabled={disabled}
        onChange={onChoose}
        className="size-4 flex-none accent-focus"
      />
      <span className="min-w-0 flex-1">{children}</span>
    </label>
  );
}
