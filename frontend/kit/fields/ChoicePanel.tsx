/*
 * Shows a searchable list in a floating panel. Typing sets the query, `find` turns it into the
 * choices on each render, and the keys move a highlight through them while the focus stays in the
 * search field. Query and highlight live here and start afresh with each mount; the chosen code
 * and whether the panel is open are the owner's. A choice is only reported: closing after it is up
 * to `onChoose`.
 */
import { Check, Search } from "lucide-react";
import {
  type KeyboardEvent,
  type ReactNode,
  type RefObject,
  useEffect,
  useEffectEvent,
  useId,
  useRef,
  useState,
} from "react";
import { FloatingPanel } from "../popups/FloatingPanel";
import { IconInput } from "./iconFields";

interface Props<Choice> {
  /** The element that the panel hangs from; its first button opens the panel. */
  anchor: RefObject<HTMLElement | null>;
  /** As wide as the anchor. */
  stretch?: boolean;
  label: string;
  listLabel: string;
  searchLabel: string;
  searchPlaceholder: string;
  nothingFound: string;
  /**
   * Called on every render, at first with an empty query; its order is the order shown.
   */
  find(query: string): readonly Choice[];
  /**
   * The code of the choice that carries the tick, apart from the highlight.
   */
  current: string;
  onChoose(choice: Choice): void;
  onClose(): void;
  /** The Tab key has closed the panel. */
  onLeave(backwards: boolean): void;
  children(choice: Choice): ReactNode;
}

/**
 * Stands outside the component so that it stays the same function: React calls a new ref callback
 * again after each render, which would take the focus back every time.
 */
const takeFocus = (field: HTMLInputElement | null) => field?.focus({ preventScroll: true });

/** A list to choose from, with a search field that has the keyboard while the list is open. */
export function ChoicePanel<Choice extends { code: string }>({
  anchor,
  stretch,
  label,
  listLabel,
  searchLabel,
  searchPlaceholder,
  nothingFound,
  find,
  current,
  onChoose,
  onClose,
  onLeave,
  children,
}: Props<Choice>) {
  // Row ids are this with the choice's code behind it, so codes must be unique within a result.
  const listId = useId();
  const highlightedRow = useRef<HTMLDivElement>(null);
  const [query, setQuery] = useState("");
  const [highlighted, setHighlighted] = useState(0);
  const choices = find(query);
  // It is -1 when nothing is found. End then puts the highlight at -1, where there is no choice,
  // so Enter does nothing; the next change of the query sets it to 0 again.
  const last = choices.length - 1;

  const closeOnPressBeside = useEffectEvent((event: MouseEvent) => {
    // A press on the opening button is left to that button: closing here as well could let its
    // click open the panel anew.
    if (!anchor.current?.contains(event.target as Node)) onClose();
  });
  useEffect(() => {
    document.addEventListener("mousedown", closeOnPressBeside);
    return () => document.removeEventListener("mousedown", closeOnPressBeside);
  }, []);

  // biome-ignore lint/correctness/useExhaustiveDependencies: the row in view follows the highlight
  useEffect(() => {
    // Newer browsers answer a promise, which is no clean-up.
    highlightedRow.current?.scrollIntoView({ block: "nearest" });
  }, [highlighted]);

  // The highlight stops at both ends: among five choices, ArrowDown on index 4 stays at 4.
  const keys: Record<string, (event: KeyboardEvent) => void> = {
    ArrowDown: () => setHighlighted(Math.min(highlighted + 1, last)),
    ArrowUp: () => setHighlighted(Math.max(highlighted - 1, 0)),
    Home: () => setHighlighted(0),
    End: () => setHighlighted(last),
    Enter: () => choices[highlighted] && onChoose(choices[highlighted]),
    // `takeKey` has stopped the browser's own move by now, so where the focus goes is up to
    // `onLeave`.
    Tab: (event) => {
      onClose();
      onLeave(event.shiftKey);
    },
  };
  const takeKey = (event: KeyboardEvent) => {
    const act = keys[event.key];
    // Other keys, such as letters and Escape, go on to the field and to whoever listens further
    // up.
    if (!act) return;
    // Enter is held back even when nothing is found, so it can't submit a form around the panel.
    event.preventDefault();
    event.stopPropagation();
    act(event);
  };

  return (
    <FloatingPanel
      align="left"
      stretch={stretch}
      role="dialog"
      label={label}
      maxHeight={320}
      onClose={onClose}
      className="flex min-w-72 flex-col"
    >
      <div className="flex-none border-b border-line p-1.5">
        <IconInput
          ref={takeFocus}
          icon={Search}
          role="combobox"
          aria-label={searchLabel}
          aria-expanded
          aria-controls={listId}
          aria-activedescendant={choices[highlighted] && `${listId}${choices[highlighted].code}`}
          placeholder={searchPlaceholder}
          value={query}
          onChange={(event) => {
            // Both change together: a highlight left at 7 would point at nothing once only two
            // choices remain.
            setQuery(event.currentTarget.value);
            setHighlighted(0);
          }}
          onKeyDown={takeKey}
          className="control-sm"
        />
      </div>
      <div id={listId} role="listbox" aria-label={listLabel} className="min-h-0 flex-1 overflow-y-auto p-1.5">
        {choices.map((choice, index) => (
          // biome-ignore lint/a11y/useKeyWithClickEvents: the search field has the keys
          <div
            key={choice.code}
            id={`${listId}${choice.code}`}
            ref={index === highlighted ? highlightedRow : undefined}
            role="option"
            tabIndex={-1}
            aria-selected={choice.code === current}
            data-highlighted={index === highlighted || undefined}
            onClick={() => onChoose(choice)}
            className="choice-row"
          >
            {children(choice)}
            {choice.code === current && <Check size={14} className="flex-none" aria-hidden />}
          </div>
        ))}
        {choices.length === 0 && <p className="px-2.5 py-4 text-center text-muted">{nothingFound}</p>}
      </div>
    </FloatingPanel>
  );
}
