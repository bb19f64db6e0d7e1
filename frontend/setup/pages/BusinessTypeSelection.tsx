/*
 * Lets a person choose the business type in two moves: a click on a card picks it, and a checkbox
 * below confirms it. The pick is kept here as state, while the confirmed id lives with the parent
 * in `value`. Every new pick empties `value`, so a confirmation cannot carry over to another type.
 * The icon, colour and details of a card come from TYPE_CARDS by the type's id.
 */
import { Check, Lock } from "lucide-react";
import { type KeyboardEvent, useState } from "react";
import { BUSINESS_TYPES, type BusinessType } from "../../../shared/catalogue/businessTypes";
import { Badge, Checkbox, type FieldWiring } from "../../kit";
import { toneStyle } from "../tone";
import { TYPE_CARDS } from "./businessTypeCards";

interface Props extends FieldWiring {
  /** The confirmed type, or empty. */
  value: string;
  onChange(id: string): void;
}

/** The type is locked once the shop exists, so that it takes a choice and a confirmation. */
export function BusinessTypeSelection({ value, onChange, ...wiring }: Props) {
  // Read once, when the component mounts: coming back with a confirmed type shows its card as
  // picked. A pick that was never confirmed is not restored, since `value` is empty then.
  const [picked, setPicked] = useState(() => BUSINESS_TYPES.find(({ id }) => id === value));

  const pick = (type: BusinessType) => {
    // A second click on the picked card must stop here, or it would take the confirmation back.
    if (type === picked) return;
    setPicked(type);
    // Without this, the parent would keep the type confirmed before while another card is shown as
    // picked.
    onChange("");
  };
  return (
    <div className="grid grid-cols-1 gap-2">
      <fieldset
        {...wiring}
        aria-label="Choose your business type"
        onKeyDown={moveWithArrows}
        className="grid grid-cols-2 gap-2 md:grid-cols-4"
      >
        {BUSINESS_TYPES.map((type) => {
          const { icon: Icon, colour } = TYPE_CARDS[type.id];
          // Comparing the objects themselves works because the pick always comes from
          // BUSINESS_TYPES. Before the first pick, the first card takes the Tab stop; otherwise
          // the keyboard could not get into the group.
          const isPicked = type === picked;
          return (
            <button
              key={type.id}
              type="button"
              aria-pressed={isPicked}
              // One stop for the Tab key; the arrow keys go from card to card.
              tabIndex={type === (picked ?? BUSINESS_TYPES[0]) ? 0 : -1}
              onClick={() => pick(type)}
              style={toneStyle(colour)}
              className="toned type-card"
            >
              <span className="grid size-8 flex-none place-items-center rounded-lg bg-soft text-accent">
                <Icon size={17} aria-hidden />
              </span>
              <span className="min-w-0 flex-1 truncate">{type.label}</span>
              <span
                className={`grid size-4 flex-none place-items-center rounded-full border border-accent text-white ${isPicked ? "bg-(--tone)" : "opacity-45"}`}
              >
                {isPicked && <Check size={11} strokeWidth={3.5} aria-hidden />}
              </span>
            </button>
          );
        })}
      </fieldset>
      <div aria-live="polite">
        {picked ? (
          <Confirmation type={picked} isConfirmed={value === picked.id} onChange={onChange} />
        ) : (
          <p className="flex items-center gap-1.5 text-sm text-muted">
            <Lock size={13} aria-hidden />
            Business type is locked after setup.
          </p>
        )}
      </div>
    </div>
  );
}

interface ConfirmationProps {
  type: BusinessType;
  isConfirmed: boolean;
  onChange(id: string): void;
}

/**
 * The tick is not stored here: it follows from the parent's `value`, and clearing it sends the
 * empty string, which leaves the card picked but unconfirmed.
 */
function Confirmation({ type: { id, label }, isConfirmed, onChange }: ConfirmationProps) {
  const { icon: Icon, colour, example, details } = TYPE_CARDS[id];
  return (
    <div
      style={toneStyle(colour)}
      className="toned grid grid-cols-1 gap-2 rounded-xl border border-(--tone)/30 bg-soft px-3 py-2.5"
    >
      <div className="flex items-center gap-2">
        <Icon size={16} className="flex-none text-accent" aria-hidden />
        <strong className="text-accent">{label}</strong>
        <span className="min-w-0 flex-1 text-sm text-muted">{example}</span>
        <Badge tone="neutral">
          <Lock size={11} aria-hidden />
          Locked after setup
        </Badge>
      </div>
      <ul className="flex flex-wrap gap-1.5">
        {details.map((detail) => (
          <li
            key={detail}
            className="flex items-center gap-1 rounded-full border border-line bg-card px-2 py-0.5 text-sm"
          >
            <Check size={12} strokeWidth={3} className="text-accent" aria-hidden />
            {detail}
          </li>
        ))}
      </ul>
      <div className="flex items-center justify-between gap-3">
        <Checkbox
          label={`Yes, my business is ${label}`}
          checked={isConfirmed}
          onChange={(checked) => onChange(checked ? id : "")}
        />
        {!isConfirmed && <span className="text-sm text-muted max-md:hidden">Wrong? Pick another card above.</span>}
      </div>
    </div>
  );
}

/**
 * Up and down do the same as left and right: they follow the order of the cards, not the rows of
 * the grid.
 */
const ARROWS: Record<string, number> = { ArrowRight: 1, ArrowDown: 1, ArrowLeft: -1, ArrowUp: -1 };

function moveWithArrows(event: KeyboardEvent<HTMLElement>) {
  const step = ARROWS[event.key];
  // Any other key is left to the browser, so Tab, Enter and Space keep their usual work.
  if (!step) return;
  // Otherwise an arrow key would scroll the page as well.
  event.preventDefault();
  const cards = [...event.currentTarget.querySelectorAll("button")];
  const focused = cards.indexOf(event.target as HTMLButtonElement);
  // Adding the length keeps the remainder from going below zero. With 8 cards, a step back from
  // card 0 gives (0 - 1 + 8) % 8 = 7, and a step on from card 7 gives 0. Only the focus moves;
  // picking still takes a click or its key.
  cards[(focused + step + cards.length) % cards.length]?.focus();
}
