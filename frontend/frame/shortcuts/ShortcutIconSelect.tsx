/*
 * A choice list with icons that is worked from its button by keyboard or mouse. One number, the
 * active index, tells both whether the list is open and which entry is pointed at. Arrow keys and
 * the pointer move it, while Enter, Space and a click end in choose, which reports the value and
 * closes the list. The chosen value belongs to the parent and comes back as a prop.
 */
import { Check, type LucideIcon } from "lucide-react";
import { type KeyboardEvent, useEffect, useId, useRef, useState } from "react";
import { classes, type FieldWiring, FloatingPanel, PickerButton } from "../../kit";

interface Option {
  value: string;
  label: string;
  icon: LucideIcon;
  disabled?: boolean;
}

interface Props extends FieldWiring {
  value: string;
  options: readonly Option[];
  placeholder: string;
  disabled?: boolean;
  autoFocus?: boolean;
  onChange(value: string): void;
}

/** A choice list whose entries have icons. The button keeps the focus while the list is open. */
export function ShortcutIconSelect({ value, options, placeholder, disabled, autoFocus, onChange, ...wiring }: Props) {
  const listId = useId();
  // Undefined means closed. Zero is an open list on its first entry, so test against undefined and
  // not for truth.
  const [active, setActive] = useState<number>();
  const chosen = options.find((option) => option.value === value);
  const isOpen = active !== undefined;

  // Opens at the chosen entry, or at the first when nothing is chosen.
  const open = () => setActive(Math.max(0, chosen ? options.indexOf(chosen) : 0));
  const close = () => setActive(undefined);
  const choose = (option: Option | undefined) => {
    // The active entry can be disabled, since the list may open on one, and an empty list has none
    // at all. Enter does nothing then and the list stays open.
    if (!option || option.disabled) return;
    onChange(option.value);
    close();
  };

  const handleKey = (event: KeyboardEvent) => {
    // Keys other than the two arrows give undefined and go on to the next test.
    const step = { ArrowDown: 1, ArrowUp: -1 }[event.key];
    if (step) {
      event.preventDefault();
      if (isOpen) setActive(nextChoice(options, active, step));
      else open();
    } else if (isOpen && (event.key === "Enter" || event.key === " ")) {
      // Otherwise Enter would also click the button. While the list is closed both keys are left
      // to the button, whose click opens it.
      event.preventDefault();
      choose(options[active]);
    }
  };

  // A mouse press in the list would take the focus from the button, and its blur would close the
  // list before the click arrived; the list therefore prevents the default of the press. The entry
  // ids join listId and the index, just as aria-activedescendant does.
  return (
    <div>
      <PickerButton
        {...wiring}
        isOpen={isOpen}
        role="combobox"
        aria-haspopup="listbox"
        aria-controls={listId}
        aria-activedescendant={isOpen ? `${listId}${active}` : undefined}
        disabled={disabled}
        autoFocus={autoFocus}
        onClick={isOpen ? close : open}
        onKeyDown={handleKey}
        onBlur={close}
      >
        {chosen && <chosen.icon size={16} className="flex-none text-accent" aria-hidden />}
        <span className={classes("min-w-0 flex-1 truncate", !chosen && "text-muted")}>
          {chosen?.label ?? placeholder}
        </span>
      </PickerButton>
      {isOpen && (
        <FloatingPanel align="left" stretch maxHeight={280} className="p-1" onClose={close}>
          <div id={listId} role="listbox" onMouseDownCapture={(event) => event.preventDefault()}>
            {options.map((option, index) => (
              <Choice
                key={option.value}
                id={`${listId}${index}`}
                option={option}
                isChosen={option === chosen}
                isActive={index === active}
                onPoint={() => !option.disabled && setActive(index)}
                onChoose={() => choose(option)}
              />
            ))}
          </div>
        </FloatingPanel>
      )}
    </div>
  );
}

/** The next entry that can be chosen, round the end; the same one when there is no other. */
function nextChoice(options: readonly Option[], from: number, step: number): number {
  for (let moved = 1; moved <= options.length; moved++) {
    // Adding the length keeps the sum from going below zero: of 4 entries, one step up from 0 is
    // (0 - 1 + 4) % 4 = 3. The last round lands on the starting entry again.
    const index = (from + step * moved + options.length * moved) % options.length;
    if (!options[index]?.disabled) return index;
  }
  return from;
}

/**
 * Chosen and active are separate: the first is the current value and has the tick, the second is
 * where the keys or the pointer stand and has the background.
 */
interface ChoiceProps {
  id: string;
  option: Option;
  isChosen: boolean;
  isActive: boolean;
  onPoint(): void;
  onChoose(): void;
}

function Choice({ id, option, isChosen, isActive, onPoint, onChoose }: ChoiceProps) {
  const entry = useRef<HTMLButtonElement>(null);
  useEffect(() => {
    // The focus stays on the button, so the browser does not scroll to the active entry by itself.
    // "nearest" leaves the list still when the entry is already in view.
    if (isActive) entry.current?.scrollIntoView({ block: "nearest" });
  }, [isActive]);
  return (
    <button
      ref={entry}
      type="button"
      id={id}
      role="option"
      tabIndex={-1}
      aria-selected={isChosen}
      disabled={option.disabled}
      className={classes("menu-entry w-full text-left disabled:opacity-50", isActive && "bg-soft")}
      onMouseMove={onPoint}
      onClick={onChoose}
    >
      <option.icon size={16} className="flex-none" aria-hidden />
      <span className="min-w-0 flex-1 truncate">{option.label}</span>
      {isChosen && <Check size={14} className="flex-none text-accent" aria-hidden />}
    </button>
  );
}
