import { useRef, useState } from "react";
import type { CatalogueItem, CodeMeaning } from "../../catalogue";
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
  /** `weighed` is what a scale has written into a scanned code. */
  onChoose(itemId: string, weighed?: number): void;
}

/**
 * Chooses an item whose stock is to be changed, also by its code, wherever the cursor stands: a code never becomes a
 * quantity, and what was typed for one item never counts for another.
 */
export function ScannedItemSelect({ label, placeholder, items, options, value, quantity, onChoose }: Props) {
  const box = useRef<HTMLDivElement>(null);
  /** What was scanned and may be any of several batches, until something else is typed. */
  const [asked, ask] = useState<CodeMeaning>();
  const isAsked = (option: Choice) => asked?.batches.some(({ id }) => String(id) === option.value) ?? true;

  const take = (item: CatalogueItem, weighed?: number) => {
    const id = String(item.id);
    if (!options.some((option) => option.value === id)) return showToast.error(`${item.name} is out of stock.`);
    if (value && value !== id && quantity) {
      const chosen = items.find((each) => String(each.id) === value)?.name;
      return showToast.error(`Save the ${quantity} of ${chosen} first, or empty the quantity. Then scan again.`);
    }
    onChoose(id, weighed);
  };
  const listBatches = (scanned: CodeMeaning) => {
    const input = box.current?.querySelector("input");
    input?.focus();
    if (input) typeInto(input, scanned.batches[0].name);
    ask(scanned);
  };
  useScannedItem(items, { onItem: take, onBatches: listBatches });

  return (
    <div ref={box} onInputCapture={() => ask(undefined)} onBlurCapture={() => ask(undefined)}>
      <Field label={label} required>
        {(wiring) => (
          <SearchSelect
            {...wiring}
            portal
            autoFocus={!value}
            placeholder={placeholder}
            options={asked ? options.filter(isAsked) : options}
            value={value}
            onChange={(itemId) => {
              ask(undefined);
              onChoose(itemId, asked?.weighed);
            }}
          />
        )}
      </Field>
    </div>
  );
}
