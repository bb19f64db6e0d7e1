/*
 * Shows the scanned goods as rows and turns typing and keys into new quantities. It keeps no
 * state: a quantity goes to `work.setQuantity` and comes back with the next `work.lines`. The keys
 * lead on through the form, up from the first row to the scan field and with Enter to the reason.
 */
import { ScanBarcode, X } from "lucide-react";
import type { KeyboardEvent } from "react";
import { itemOptions } from "../../../catalogue";
import { formatMoney } from "../../../core/text/rupees";
import { DottedTexts, EmptyState, IconButton, isUnread, NumberInput } from "../../../kit";
import { ReturnTable } from "../ReturnTable";
import { moveReturnFocus, returnStop } from "../returnFocus";
import { sayWhole } from "../sayWhole";
import { codeOf, type ScannedLine, steppedLine, typedQuantity } from "./receiptlessLines";
import type { ReceiptlessWork } from "./useReceiptlessReturn";

interface Props {
  work: ReceiptlessWork;
  /**
   * Used by arrow up in the first row and after a row was removed.
   */
  focusScan(): void;
  focusReason(): void;
}

/** The goods that were scanned, with their quantities. */
export function ReceiptlessTable({ work, focusScan, focusReason }: Props) {
  const pressKey = (event: KeyboardEvent<HTMLInputElement>, line: ScannedLine, place: number) => {
    // Combinations with Alt, Ctrl or Meta are left to the browser and to other handlers.
    if (event.nativeEvent.isComposing || event.altKey || event.ctrlKey || event.metaKey) return;
    const { key } = event;
    // Left and right change the quantity instead of moving the cursor. For goods counted in
    // pieces, left makes 2 out of 3 but leaves 1 at 1, and a 0 stays 0; a row is removed by its
    // button, not by counting down.
    if (key === "ArrowLeft" || key === "ArrowRight") {
      // The step starts from the quantity of the line, not from the text in the field. While that
      // text is unread, the arrow is left alone and moves the cursor.
      if (isUnread(event.currentTarget.value)) return;
      work.setQuantity(line.item, steppedLine(line, key === "ArrowRight" ? 1 : -1));
    } else if (key === "Enter") focusReason();
    else if (key === "ArrowUp" && place === 0) focusScan();
    else return moveReturnFocus(event, "quantity");
    // Reached by the keys that were used above; what `moveReturnFocus` was given has returned
    // before.
    event.preventDefault();
  };

  return (
    <ReturnTable
      label="Items to return"
      className="return-table return-table-removable"
      titles={["Product", "Return Qty", "Price", "Item amount", ""]}
      foot={work.lines.length === 0 && <EmptyState icon={ScanBarcode} title="Scan the first item to start." />}
    >
      {work.lines.map((line, place) => {
        // `item.id` can be the key because `withItem` raises the line of an item that is already
        // there instead of adding a second one. The price is that of the line, so the amount
        // doesn't follow a later change in the catalogue.
        const { item, quantity, price } = line;
        return (
          <tr key={item.id} className="list-row">
            <td className="list-cell list-cell-wrap">
              <span className="font-strong">{item.name}</span>
              <p className="text-sm text-muted">
                <DottedTexts texts={[itemOptions(item), codeOf(item)]} />
              </p>
            </td>
            <td className="list-cell">
              <NumberInput
                aria-label={`Return quantity for ${item.name}`}
                title="Left/Right: quantity. Up/Down: next item."
                className="return-quantity"
                {...returnStop("quantity")}
                min={0}
                step="any"
                value={quantity}
                limit={(typed) => typedQuantity(item, typed)}
                onValueChange={(counted, typed) => {
                  // Goods that aren't loose are counted whole: 2.6 becomes 3 in `typedQuantity`.
                  // That is why both the counted and the typed value are passed on here.
                  sayWhole(item, counted, typed);
                  work.setQuantity(item, counted);
                }}
                onFocus={(event) => event.currentTarget.select()}
                onKeyDown={(event) => pressKey(event, line, place)}
              />
            </td>
            <td className="list-cell">{formatMoney(price)}</td>
            <td className="list-cell font-strong">{formatMoney(price * quantity)}</td>
            <td className="list-cell">
              <IconButton
                icon={X}
                label={`Remove ${item.name}`}
                onClick={() => {
                  work.remove(item);
                  // With the button gone, the keys of the return would have nobody who hears them.
                  focusScan();
                }}
              />
            </td>
          </tr>
        );
      })}
    </ReturnTable>
  );
}
