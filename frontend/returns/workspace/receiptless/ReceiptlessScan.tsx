/*
 * Draws the search field with its suggestions and turns keys and mouse presses into calls on
 * `work`. The text and the suggestions live in `work`; just the marked place is kept here. Enter
 * hands over the text together with the marked item, while a mouse press on a row adds that item
 * directly. The focus stays in the field, so the marked row is told to screen readers through
 * `aria-activedescendant`.
 */
import { type KeyboardEvent, type RefObject, useId, useState } from "react";
import { itemOptions } from "../../../catalogue";
import { showToast } from "../../../core/showToast";
import { formatMoney } from "../../../core/text/rupees";
import { classes, OWN_ESCAPE, SCAN_FIELD, SearchField } from "../../../kit";
import { codeOf } from "./receiptlessLines";
import type { ReceiptlessWork } from "./useReceiptlessReturn";

interface Props {
  work: ReceiptlessWork;
  field: RefObject<HTMLInputElement | null>;
  /**
   * Called on arrow down when there are no suggestions to walk through but at least one line to go
   * to.
   */
  focusFirstQuantity(): void;
}

/** Takes the goods that came back: scanned, or picked by their name. */
export function ReceiptlessScan({ work, field, focusFirstQuantity }: Props) {
  const { text, suggestions } = work;
  const id = useId();
  // A place in the suggestions; -1 means that none is marked.
  const [marked, setActive] = useState(-1);
  // Of several sizes or colours, somebody has to say which one came back.
  const active = suggestions.length === 1 ? 0 : marked;

  // Enter without suggestions passes the bare text, as `suggestions[-1]` is undefined. Keys that
  // aren't used here return early and travel on, among them Escape in an empty field.
  const pressKey = (event: KeyboardEvent) => {
    if (event.nativeEvent.isComposing) return;
    // Undefined for other keys, so it also tells whether an arrow was pressed.
    const step = { ArrowDown: 1, ArrowUp: -1 }[event.key];
    if (event.key === "Enter") {
      if (active < 0 && suggestions.length > 0)
        showToast.info("Several fit: mark the right one with ↓, then press Enter.");
      else if (!event.repeat) work.enter(text, suggestions[active]);
    } else if (step && suggestions.length > 0) {
      // Goes round at both ends. Of 3 rows with none marked, down gives (-1 + 1 + 3) % 3 = 0 and
      // up gives (0 - 1 + 3) % 3 = 2. Without adding the length, up from the first row would give
      // -1.
      const next = (Math.max(active, step > 0 ? -1 : 0) + step + suggestions.length) % suggestions.length;
      setActive(next);
      // The row is already drawn, so it can be scrolled to before the new mark is rendered.
      document.getElementById(`${id}${next}`)?.scrollIntoView({ block: "nearest" });
    } else if (event.key === "ArrowDown" && work.lines.length > 0) focusFirstQuantity();
    else if (event.key === "Escape" && text) work.setText("");
    else return;
    // A repeated Enter gets here too: it enters nothing, but is still swallowed.
    event.preventDefault();
    event.stopPropagation();
  };

  return (
    <div className="relative flex-1">
      <SearchField
        ref={field}
        label="Scan or search an item to return"
        placeholder="Scan barcode or type item name…"
        role="combobox"
        aria-expanded={suggestions.length > 0}
        aria-controls={id}
        aria-activedescendant={active >= 0 && suggestions.length > 0 ? `${id}${active}` : undefined}
        value={text}
        onChange={(typed) => {
          work.setText(typed);
          // Other text brings other suggestions, and the old place would mark a different item.
          setActive(-1);
        }}
        onKeyDown={pressKey}
        {...SCAN_FIELD}
        {...(text && { [OWN_ESCAPE]: true })}
      />
      {suggestions.length > 0 && (
        <div
          id={id}
          role="listbox"
          aria-label="Matching items"
          className="choice-list absolute inset-x-0 top-full mt-1"
          // The field keeps the focus.
          onMouseDown={(event) => event.preventDefault()}
        >
          {suggestions.map((item, place) => (
            <div
              key={item.id}
              id={`${id}${place}`}
              role="option"
              tabIndex={-1}
              aria-selected={place === active}
              className={classes("choice flex gap-3", place === active && "bg-soft")}
              onMouseMove={() => setActive(place)}
              onMouseDown={(event) => event.button === 0 && work.add(item)}
            >
              <span className="min-w-0 truncate">{item.name}</span>
              <span className="flex-1 whitespace-nowrap text-muted">{itemOptions(item)}</span>
              <span className="text-muted">{codeOf(item)}</span>
              <span>{formatMoney(item.price)}</span>
            </div>
          ))}
        </div>
      )}
    </div>
  );
}
