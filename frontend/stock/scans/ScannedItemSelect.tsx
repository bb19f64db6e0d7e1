import { useRef, useState } from "react";
import { roundQty } from "../../../shared/money/quantities";
import { type CatalogueItem, type CodeMeaning, itemTitle } from "../../catalogue";
import { showToast } from "../../core/showToast";
import { type Choice, Field, SearchSelect, typeInto } from "../../kit";
import { useScannedItem } from "./useScannedItem";

interface Props {
  label: string;
  placeholder: string;
  /** What a code can mean. */
  items: readonly CatalogueItem[];
  /** What of it can be chosen, by the item's id. */
  options: readonly Choice[];
  value: string;
  /** What is typed for the chosen item. */
  quantity: string;
  /** `quantity` is what the scanned packets of the item weigh together, where a scale has weighed them. */
  onChoose(itemId: string, quantity?: string): void;
}

/**
 * Chooses an item whose stock is to be changed, also by its code, wherever the cursor stands: a code never becomes a
 * quantity, and what was typed for one item never counts for another.
 */
export function ScannedItemSelect({ label, placeholder, items, options, value, quantity, onChoose }: Props) {
  const box = useRef<HTMLDivElement>(null);
  /** What was scanned and may be any of several batches, until something else is typed. */
  const [asked, ask] = useState<CodeMeaning>();
  /** The same until a batch is chosen: the keys of the next scan are typed into the box, too. */
  const unanswered = useRef<CodeMeaning>(undefined);
  const isAsked = (option: Choice) => asked?.batches.some(({ id }) => String(id) === option.value) ?? true;

  const take = (item: CatalogueItem, weighed?: number) => {
    const id = String(item.id);
    if (!options.some((option) => option.value === id)) return showToast.error(`${item.name} is out of stock.`);
    if (value && value !== id && quantity) {
      const chosen = items.find((each) => String(each.id) === value);
      const what = chosen && itemTitle(chosen);
      return showToast.error(`Save the ${quantity} of ${what} first, or empty the quantity. Then scan again.`);
    }
    if (weighed === undefined) return onChoose(id);
    const before = value === id ? Number(quantity) : 0;
    if (Number.isNaN(before)) return showToast.error(`${quantity} is no number. Correct it, then scan again.`);
    onChoose(id, String(roundQty(before + weighed)));
  };
  const listBatches = (found: CodeMeaning) => {
    const scanned = withWeightOf(unanswered.current, found);
    unanswered.current = scanned;
    // Whoever passes the question over would change the stock of what was chosen before.
    if (!quantity) onChoose("");
    const input = box.current?.querySelector("input");
    input?.focus();
    if (input) typeInto(input, scanned.batches[0].name);
    ask(scanned);
  };
  useScannedItem(items, { onItem: take, onBatches: listBatches });

  return (
    <div
      ref={box}
      onInputCapture={() => ask(undefined)}
      onBlurCapture={() => {
        ask(undefined);
        unanswered.current = undefined;
      }}
    >
      <Field label={label} required>
        {(wiring) => (
          <SearchSelect
            {...wiring}
            portal
            autoFocus={!value}
            placeholder={placeholder}
            options={asked ? options.filter(isAsked) : options}
            // The batch that is chosen already can be that of the next packet, too.
            value={asked ? "" : value}
            onChange={(itemId) => {
              ask(undefined);
              unanswered.current = undefined;
              const picked = asked?.batches.find(({ id }) => String(id) === itemId);
              if (picked) take(picked, asked?.weighed);
              else onChoose(itemId);
            }}
          />
        )}
      </Field>
    </div>
  );
}

/** Packets of the same goods that are scanned before anybody has chosen their batch count together. */
function withWeightOf(before: CodeMeaning | undefined, scanned: CodeMeaning): CodeMeaning {
  const isSame = before?.batches[0].id === scanned.batches[0].id;
  if (!isSame || before?.weighed === undefined || scanned.weighed === undefined) return scanned;
  return { ...scanned, weighed: roundQty(before.weighed + scanned.weighed) };
}
