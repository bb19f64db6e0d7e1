import { LayoutGrid, Search } from "lucide-react";
import { type RefObject, useEffect, useId, useMemo, useState } from "react";
import type { CatalogueItem } from "../../catalogue";
import { useBusinessDay } from "../../core/providers/businessDayClient";
import { usePosShortcuts } from "../../core/settings/usePosShortcuts";
import { formatDate } from "../../core/text/format";
import { FloatingPanel, IconButton, IconInput, Kbd, usePressBeside } from "../../kit";
import { useSaleDraft } from "../draft/saleDraft";
import type { ProductGroup } from "./productGroups";
import { SuggestionRow } from "./SuggestionRow";
import { askedQuantity, handlePosSearchKey, type SearchKeyOptions } from "./searchKeys";
import { selectSearch } from "./selectSearch";
import { suggestionsFor } from "./suggestions";
import { VirtualSuggestionList } from "./VirtualSuggestionList";
import "./search.css";

/** What becomes of a text that is a code. */
export type SearchedCodes = Pick<SearchKeyOptions, "takeCode" | "notFound" | "wasScanned">;

interface Props {
  box: RefObject<HTMLInputElement | null>;
  /** The current line of the cart; empty for none. */
  selectedId: string;
  products: readonly CatalogueItem[];
  codes: SearchedCodes;
  /** A size or a quantity is being asked for. */
  isPicking: boolean;
  pick(group: ProductGroup, qty?: number): void;
}

/** Where the cashier scans and types. Only this is drawn again for a letter. */
export function ProductSearch({ box, selectedId, products, codes, isPicking, pick }: Props) {
  const [text, setText] = useSaleDraft("cartSearch");
  const [, setView] = useSaleDraft("leftView");
  const [isSuggesting, showSuggestions] = useState(false);
  const [highlighted, highlight] = useState(-1);
  const listId = useId();
  const rowId = (place: number) => `${listId}-${place}`;
  const keys = usePosShortcuts();
  const businessDay = useBusinessDay();

  const searched = useSettled(text);
  const groups = useMemo(() => suggestionsFor(products, searched), [products, searched]);
  const isOpen = isSuggesting && !isPicking && text !== "" && groups.length > 0;

  usePressBeside(box, isOpen, () => showSuggestions(false));

  const clear = () => {
    setText("");
    showSuggestions(false);
    highlight(-1);
  };

  return (
    <div className="grid gap-1">
      <p className="text-xs text-page-muted">{`Business date: ${formatDate(businessDay)}`}</p>
      <div className="relative">
        <IconInput
          ref={box}
          icon={Search}
          role="combobox"
          aria-label="Search or scan a product"
          aria-autocomplete="list"
          aria-expanded={isOpen}
          aria-controls={listId}
          aria-activedescendant={isOpen && highlighted >= 0 ? rowId(highlighted) : undefined}
          placeholder="Search or scan barcode..."
          spellCheck={false}
          data-cursor-rests
          value={text}
          onChange={(event) => {
            setText(event.currentTarget.value);
            showSuggestions(true);
            highlight(-1);
          }}
          onFocus={({ currentTarget: box }) => {
            showSuggestions(true);
            // Tab selects all of it, the quantity too.
            if (box.selectionStart !== box.selectionEnd) selectSearch(box);
          }}
          // What is found must not stay over a popup that a key has opened.
          onBlur={({ relatedTarget }) => relatedTarget && showSuggestions(false)}
          onKeyDown={(event) =>
            handlePosSearchKey(event, {
              selectedId,
              products,
              ...codes,
              suggestions: (wanted) => (wanted === searched ? groups : suggestionsFor(products, wanted)),
              highlighted,
              highlight,
              showSuggestions,
              setText,
              pick,
            })
          }
          end={
            <>
              {keys.search && <Kbd>{keys.search}</Kbd>}
              <IconButton icon={LayoutGrid} label="Browse products" tabIndex={-1} onClick={() => setView("products")} />
            </>
          }
        />
        {/* The panel hangs from an element without buttons, since it gives the focus back to the first one. */}
        <div className="pointer-events-none absolute inset-0">
          {isOpen && (
            <FloatingPanel
              align="left"
              stretch
              role="listbox"
              label="Product suggestions"
              maxHeight={400}
              onClose={clear}
              className="overflow-hidden"
            >
              <div id={listId}>
                <VirtualSuggestionList items={groups} highlighted={highlighted}>
                  {(group, place) => (
                    <SuggestionRow
                      id={rowId(place)}
                      group={group}
                      isHighlighted={place === highlighted}
                      onHighlight={() => highlight(place)}
                      onPick={() => {
                        highlight(-1);
                        pick(group, askedQuantity(products, text));
                      }}
                    />
                  )}
                </VirtualSuggestionList>
              </div>
            </FloatingPanel>
          )}
        </div>
      </div>
    </div>
  );
}

/** Longer than a scanner takes between two characters, and too short for a person to notice. */
const SETTLE_MS = 12;

/** The text as soon as nothing more is typed: a scan goes by without suggestions for every digit of it. */
function useSettled(text: string): string {
  const [settled, setSettled] = useState(text);
  useEffect(() => {
    const timer = setTimeout(setSettled, SETTLE_MS, text);
    return () => clearTimeout(timer);
  }, [text]);
  return settled;
}
