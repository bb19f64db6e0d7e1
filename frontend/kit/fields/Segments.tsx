import type { LucideIcon } from "lucide-react";
import { classes } from "../classes";
import type { FieldWiring } from "./Field";

interface Segment<Value> {
  value: Value;
  text: string;
  /** Shown in place of the text, which becomes the tooltip. */
  icon?: LucideIcon;
  /** Says more than the text, for screen readers. */
  name?: string;
  /** The colour of what it means, while it is chosen. */
  tone?: "good" | "bad";
  /** The mark by which a key of the person's own finds it. */
  shortcutAction?: string;
}

interface Props<Value> extends Partial<FieldWiring> {
  /** What is chosen, for screen readers. */
  label: string;
  choices: readonly Segment<Value>[];
  value: Value | undefined;
  onChange(value: NoInfer<Value>): void;
}

/** A few short choices beside each other. */
export function Segments<Value extends string | boolean>({ label, choices, value, onChange, ...wiring }: Props<Value>) {
  return (
    // The keyboard comes to the whole when a choice is missing: on a button, the next Enter would make one.
    <fieldset {...wiring} tabIndex={wiring["aria-invalid"] && -1} aria-label={label} className="segments">
      {choices.map(({ icon: Icon, ...choice }) => (
        <button
          key={String(choice.value)}
          type="button"
          title={Icon && choice.text}
          aria-label={choice.name ?? (Icon && choice.text)}
          aria-pressed={choice.value === value}
          data-shortcut-action={choice.shortcutAction}
          onClick={() => onChange(choice.value)}
          className={classes("segment", choice.tone && `segment-${choice.tone}`)}
        >
          {Icon ? <Icon size={15} aria-hidden /> : choice.text}
        </button>
      ))}
    </fieldset>
  );
}
