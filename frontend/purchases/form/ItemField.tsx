import type { KeyboardEvent } from "react";
import { SearchSelect } from "../../kit";
import type { EntryLine } from "./purchaseEntry";
import { modelLabel, type PurchaseGoods, productLabel } from "./purchaseGoods";
import type { EntryEdits } from "./usePurchaseEntry";

interface Props {
  line: EntryLine;
  /** The next item goes into it. */
  isLast: boolean;
  goods: PurchaseGoods;
  edits: EntryEdits;
  /** Where Enter leads. */
  after: "qty" | "serials";
}

/** What a line brings: chosen, or typed as a name or a code. */
export function ItemField({ line, isLast, goods, edits, after }: Props) {
  const { key } = line;
  const pressKey = (event: KeyboardEvent) => {
    const { target } = event;
    if (event.key !== "Enter" || !(target instanceof HTMLInputElement) || !goods.find(target.value)) return;
    // A whole code or name means its item, whatever the list has found besides.
    event.preventDefault();
    event.stopPropagation();
    edits.goTo({ key, field: after });
  };
  return (
    <div onKeyDownCapture={pressKey}>
      <SearchSelect
        name="item"
        portal
        allowCustom
        ariaLabel="Item name"
        placeholder="Pick a product, by name or barcode"
        none="Not in the catalogue"
        // F1 leads to the field whose mark ends like this.
        data-shortcut-action={isLast ? "purchases.item.search" : undefined}
        options={goods.choices}
        value={itemText(line, goods)}
        onChange={(text) => edits.changeItem(key, text, goods)}
      />
    </div>
  );
}

function itemText({ productId, name, sku, batch, serials }: EntryLine, goods: PurchaseGoods): string {
  // None of its batches is meant, and each can still be picked.
  if (batch?.isNeeded) return name;
  const item = goods.item(productId);
  if (item) return item.serial && serials !== undefined ? modelLabel(item) : productLabel(item);
  return productId === null ? name : `${name} (Barcode: ${sku})`;
}
