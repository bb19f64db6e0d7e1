import { type KeyboardEvent, useRef } from "react";
import { SearchSelect } from "../../kit";
import { onlyArticle } from "./onlyArticle";
import { type EntryLine, isModelOpen } from "./purchaseEntry";
import { modelLabel, type PurchaseGoods, productLabel } from "./purchaseGoods";
import type { EntryEdits } from "./usePurchaseEntry";

interface Props {
  line: EntryLine;
  /** The next item goes into it. */
  isLast: boolean;
  goods: PurchaseGoods;
  edits: EntryEdits;
  /** Where Enter and Tab lead. */
  after: "qty" | "serials";
}

/** What a line brings: chosen, or typed as a name or a code. */
export function ItemField({ line, isLast, goods, edits, after }: Props) {
  const { key } = line;
  /** Since the cursor went on from here. */
  const isTyped = useRef(false);
  /** The line and its text before a key was pressed here: a code that is scanned into it leaves both. */
  const start = useRef<{ line: EntryLine; text: string }>(undefined);
  const pressKey = (event: KeyboardEvent) => {
    const { target } = event;
    const isTab = event.key === "Tab" && !event.shiftKey;
    if (!(target instanceof HTMLInputElement)) return;
    start.current ??= { line, text: target.value };
    if (!(isTab || event.key === "Enter")) return;
    const text = target.value;
    // From a name that has chosen nothing yet, the next Tab leads to what is said below it.
    if (isTab && !(text.trim() && (isTyped.current || line.productId !== null))) return;
    // A whole code or name means its item, whatever the list has found besides.
    const isWhole = goods.find(text) !== undefined;
    if (!isTab && !isWhole) return;
    event.preventDefault();
    event.stopPropagation();
    isTyped.current = false;
    const before = start.current.line;
    const only = isWhole ? undefined : onlyArticle(text, goods);
    // Where several fit, the text stays, and the save asks which.
    if (only) edits.chooseItem(key, only.value, goods, before);
    else if (isWhole && isModelOpen(before)) edits.chooseItem(key, text, goods, before);
    else edits.goTo({ key, field: after });
  };
  const change = (text: string, isChosen: boolean) => {
    const { current: before } = start;
    if (isChosen) return edits.chooseItem(key, text, goods, before?.line ?? line);
    const isBack = before?.text === text && before.line.name.trim();
    edits.changeItem(key, text, goods, isBack ? before.line : undefined);
    // The code goes into the line now. The next one that is scanned here must leave that, too.
    if (isBack) start.current = undefined;
  };
  return (
    <div
      onKeyDownCapture={pressKey}
      onBlurCapture={() => {
        start.current = undefined;
      }}
    >
      <SearchSelect
        name="item"
        portal
        allowCustom
        ariaLabel="Item name"
        placeholder="Pick a product, by name or barcode"
        none="Nothing found"
        // F1 leads to the field whose mark ends like this.
        data-shortcut-action={isLast ? "purchases.item.search" : undefined}
        options={goods.choices}
        value={itemText(line, goods)}
        onInput={() => {
          isTyped.current = true;
        }}
        onChange={change}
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
