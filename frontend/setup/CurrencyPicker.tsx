/*
 * Shows the chosen currency on a button and opens a searchable panel to change it. The value
 * belongs to the parent; only whether the panel is open is kept here. A choice is reported by its
 * code, closes the panel and hands the focus back to the button. The search looks at both code and
 * name.
 */
import { ChevronDown } from "lucide-react";
import { useRef, useState } from "react";
import { matchesRecordSearch } from "../core/searchMatching";
import { classes, type FieldWiring } from "../frame/kit";
import { ChoicePanel } from "./ChoicePanel";
import { CURRENCIES, currencySymbol } from "./currencies";

/**
 * What the surrounding field passes beyond value and onChange is spread on the button, which
 * stands in for an input.
 */
interface Props extends FieldWiring {
  /** A currency's code. */
  value: string;
  onChange(code: string): void;
}

export function CurrencyPicker({ value, onChange, ...wiring }: Props) {
  const [isOpen, setOpen] = useState(false);
  // Wraps the button and the panel together, and is what the panel is anchored to.
  const field = useRef<HTMLDivElement>(null);
  const trigger = useRef<HTMLButtonElement>(null);
  // Only the code is passed in, so the name is looked up at each render.
  const name = CURRENCIES.find(({ code }) => code === value)?.name;

  return (
    <div ref={field}>
      <button
        {...wiring}
        ref={trigger}
        type="button"
        aria-label={`Default currency: ${value} — ${name}`}
        aria-haspopup="dialog"
        aria-expanded={isOpen}
        onClick={() => setOpen(!isOpen)}
        className="control flex items-center gap-2 text-left"
      >
        <span className="min-w-0 flex-1 truncate">
          <strong className="font-semibold">{value}</strong> — {name}
        </span>
        <span className="text-muted">{currencySymbol(value)}</span>
        <ChevronDown size={14} className={classes("flex-none text-muted", isOpen && "rotate-180")} aria-hidden />
      </button>
      {isOpen && (
        <ChoicePanel
          anchor={field}
          stretch
          label="Choose the currency"
          listLabel="Currencies"
          searchLabel="Search currencies"
          searchPlaceholder="Search currencies..."
          nothingFound="No currencies found"
          find={(query) => CURRENCIES.filter(({ code, name }) => matchesRecordSearch(query, code, name))}
          current={value}
          onChoose={({ code }) => {
            onChange(code);
            setOpen(false);
            // The chosen entry disappears with the panel, and without this the keyboard user would
            // lose their place in the form.
            trigger.current?.focus();
          }}
          onClose={() => setOpen(false)}
          onLeave={() => trigger.current?.focus()}
        >
          {(currency) => (
            <>
              <strong className="w-9 font-semibold">{currency.code}</strong>
              <span className="min-w-0 flex-1 truncate">{currency.name}</span>
              <span className="text-muted">{currency.symbol}</span>
            </>
          )}
        </ChoicePanel>
      )}
    </div>
  );
}
