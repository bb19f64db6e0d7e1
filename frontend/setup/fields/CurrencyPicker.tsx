/*
 * Lets a person pick a currency from a button that opens a searchable panel. The parent holds the
 * chosen code in `value`; the only state kept here is whether the panel is open. A choice goes out
 * through `onChange`, closes the panel and brings the focus back to the button.
 */
import { useRef, useState } from "react";
import { matchesRecordSearch } from "../../core/text/searchMatching";
import { ChoicePanel, type FieldWiring, PickerButton } from "../../kit";
import { CURRENCIES, currencySymbol } from "./currencies";

interface Props extends FieldWiring {
  /** A currency's code. */
  value: string;
  onChange(code: string): void;
}

export function CurrencyPicker({ value, onChange, ...wiring }: Props) {
  const [isOpen, setOpen] = useState(false);
  // Two refs, because the panel is anchored to the whole field while the focus returns to the
  // button inside it.
  const field = useRef<HTMLDivElement>(null);
  const trigger = useRef<HTMLButtonElement>(null);
  const name = CURRENCIES.find(({ code }) => code === value)?.name;

  return (
    <div ref={field}>
      <PickerButton
        {...wiring}
        ref={trigger}
        isOpen={isOpen}
        aria-label={`Default currency: ${value} — ${name}`}
        aria-haspopup="dialog"
        onClick={() => setOpen(!isOpen)}
      >
        <span className="min-w-0 flex-1 truncate">
          <strong className="font-semibold">{value}</strong> — {name}
        </span>
        <span className="text-muted">{currencySymbol(value)}</span>
      </PickerButton>
      {isOpen && (
        <ChoicePanel
          anchor={field}
          stretch
          label="Choose the currency"
          listLabel="Currencies"
          searchLabel="Search currencies"
          searchPlaceholder="Search currencies..."
          nothingFound="No currencies found"
          // Each word of a name counts: "dollar" finds them all.
          find={(query) =>
            CURRENCIES.filter(({ code, name }) => matchesRecordSearch(query, code, name, ...name.split(" ")))
          }
          current={value}
          onChoose={({ code }) => {
            // The focus is moved by hand because closing removes the panel from the page, and an
            // element that is removed while it has the focus leaves the keyboard user with no
            // place on the page.
            onChange(code);
            setOpen(false);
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
