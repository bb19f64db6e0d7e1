import { ChevronDown } from "lucide-react";
import { type ComponentProps, type KeyboardEvent, useId, useMemo, useRef, useState } from "react";
import { flushSync } from "react-dom";
import { normalizeSearch } from "../../../shared/searchText";
import { inPieces } from "../../core/inPieces";
import { ChoiceList } from "./ChoiceList";
import { type Choice, fittingChoices, readAhead } from "./choices";
import { IconInput } from "./iconFields";

interface Props extends Omit<ComponentProps<typeof IconInput>, "value" | "onChange" | "icon" | "end" | "error"> {
  value: string;
  /** One with an empty value stands for "none". */
  options: readonly Choice[];
  /** What was typed so far can be the name of an option, too: "Redmi 13" on the way to "Redmi 13C". */
  onChange(value: string, isChosen: boolean): void;
  /** Where no `Field` around it gives it a name. */
  ariaLabel?: string;
  /** Any typed text becomes the value. */
  allowCustom?: boolean;
  /** What the list says while nothing fits. */
  none?: string;
  /** Offers a typed name that no option has as a new one. */
  onAdd?(name: string): void;
  /** Draws the list over the page, where the box stands in something that scrolls or cuts. */
  portal?: boolean;
}

/** What is typed while the list is open, and the entry that Enter chooses. */
interface Search {
  text: string;
  /** Below 0 for none. */
  active: number;
  /** The mouse has pointed at the entry: it is in view, and the list must not move under the mouse. */
  isPointed?: boolean;
}

/**
 * A choice out of many: it shows the chosen one, and finds the others as they are typed. `nameOptions` makes the options
 * of a list of names.
 */
export function SearchSelect({
  value,
  options,
  onChange,
  placeholder = "Select",
  ariaLabel,
  allowCustom = false,
  none = allowCustom ? "New item name" : "No match",
  portal = false,
  onAdd,
  ...input
}: Props) {
  const listId = useId();
  const box = useRef<HTMLInputElement>(null);
  const [search, setSearch] = useState<Search>();
  const isOpen = search !== undefined;
  const selected = useMemo(() => options.find((option) => option.value === value), [options, value]);
  const fitting = useMemo(() => fittingChoices(options, search?.text ?? ""), [options, search?.text]);
  const newName = search?.text.trim() ?? "";
  const isNew = onAdd && newName && !options.some(({ label }) => normalizeSearch(label) === normalizeSearch(newName));
  const adding: Choice = { value: newName, label: `Add "${newName}"` };
  const shown = isNew ? [...fitting, adding] : fitting;

  const close = () => setSearch(undefined);
  const open = () =>
    // What was typed and has chosen nothing is still looked for.
    setSearch({ text: selected || !allowCustom ? "" : value, active: selected ? options.indexOf(selected) : 0 });
  const pick = (option: Choice | undefined) => {
    if (option === adding) onAdd?.(newName);
    // A typed name can mean the option already: only now somebody has chosen it.
    else if (option && (option.value !== value || (allowCustom && search?.text))) onChange(option.value, true);
    close();
  };
  const type = (text: string) => {
    const name = normalizeSearch(text);
    const isShared = name !== "" && options.some(({ sharedName }) => normalizeSearch(sharedName) === name);
    setSearch({ text, active: isShared ? -1 : 0 });
    if (allowCustom) onChange(text, false);
  };

  const pressKey = (event: KeyboardEvent) => {
    if (event.nativeEvent.isComposing) return;
    const step = { ArrowDown: 1, ArrowUp: -1 }[event.key];
    if (step) {
      event.preventDefault();
      if (!search) open();
      else setSearch({ ...search, active: Math.max(0, Math.min(search.active + step, shown.length - 1)) });
    } else if (event.key === "Enter") {
      event.preventDefault();
      if (!search) open();
      else if (search.active >= 0) pick(shown[search.active]);
    } else if (event.key === "Tab" && search?.text.trim()) {
      // Where the text can stay, it means an entry that alone fits.
      if (!allowCustom || fitting.length === 1) flushSync(() => pick(fitting[search.active]));
      // The choice itself can have led to the next field: Tab would pass it over.
      if (document.activeElement !== box.current) event.preventDefault();
    }
  };

  const closedText = selected?.value ? selected.label : allowCustom ? value : "";
  return (
    <div className="relative">
      <IconInput
        ref={box}
        role="combobox"
        aria-label={ariaLabel}
        aria-autocomplete="list"
        aria-expanded={isOpen}
        aria-controls={isOpen ? listId : undefined}
        aria-activedescendant={isOpen && shown[search.active] ? `${listId}${search.active}` : undefined}
        spellCheck={false}
        {...input}
        placeholder={(isOpen && selected?.value && selected.label) || placeholder}
        value={search?.text ?? closedText}
        onChange={(event) => type(event.currentTarget.value)}
        onFocus={(event) => {
          event.currentTarget.select();
          void inPieces(readAhead(options));
        }}
        onClick={() => !isOpen && open()}
        onBlur={close}
        onKeyDown={pressKey}
        end={<ChevronDown size={14} className="mr-1.5 text-muted" aria-hidden />}
      />
      {search && (
        <ChoiceList
          id={listId}
          box={box}
          isFloating={portal}
          choices={shown}
          none={none}
          value={value}
          active={search.active}
          isPointed={search.isPointed}
          onPoint={(active) => active !== search.active && setSearch({ ...search, active, isPointed: true })}
          onPick={pick}
          onClose={close}
        />
      )}
    </div>
  );
}
