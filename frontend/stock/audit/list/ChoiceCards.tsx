interface Choice<Value> {
  value: Value;
  label: string;
  note: string;
  /** Says it all to whoever points at it. */
  title?: string;
}

interface Props<Value> {
  /** What is chosen, for screen readers. */
  label: string;
  choices: readonly Choice<Value>[];
  value: Value;
  onChange(value: NoInfer<Value>): void;
}

/** A few choices beside each other that need a word of explanation. */
export function ChoiceCards<Value extends string>({ label, choices, value, onChange }: Props<Value>) {
  return (
    <fieldset aria-label={label} className="choice-cards">
      {choices.map((choice) => (
        <button
          key={choice.value}
          type="button"
          title={choice.title}
          aria-pressed={choice.value === value}
          onClick={() => onChange(choice.value)}
          className="card choice-card"
        >
          <span className="block font-strong">{choice.label}</span>
          <span className="text-sm text-muted">{choice.note}</span>
        </button>
      ))}
    </fieldset>
  );
}
