/*
 * Turns a scanned or typed code into a quantity on the bill's return. Codes arrive by two ways,
 * the scan hook and Enter in the search field, and both run through the same `scan` function. It
 * looks the code up among the lines of the bill, reports problems as toasts, and then either adds
 * one piece or sends the cursor to the quantity.
 */
import { type RefObject, useState } from "react";
import { isLoose } from "../../../shared/money/quantities";
import { normalizeSearch } from "../../../shared/searchText";
import { batchesInBox, useProducts } from "../../catalogue";
import { getScaleBarcode } from "../../core/settings";
import { usePosShortcuts } from "../../core/settings/usePosShortcuts";
import { showToast } from "../../core/showToast";
import { SCAN_FIELD, SearchField } from "../../kit";
import { focusControl, isInQuantity } from "./returnFocus";
import { scannedItem } from "./returnLines";
import type { ReturnWork } from "./useReturnWork";
import { useScannedGoods } from "./useScannedGoods";

interface Props {
  work: ReturnWork;
  field: RefObject<HTMLInputElement | null>;
  /** Puts the cursor into the quantity of a line. */
  focusQuantity(cartId: string): void;
}

/** Takes scanned items of the bill into the return, one at a time. */
export function ReturnItemScan({ work, field, focusQuantity }: Props) {
  const [text, setText] = useState("");
  const key = usePosShortcuts().returnScan;
  const { products } = useProducts();

  /** Answers whether the scan has done something. */
  const scan = (typed: string): boolean => {
    const code = normalizeSearch(typed);
    if (!code) return false;
    // The products help to match a code that the bill's lines may not carry themselves.
    const item = scannedItem(work.lines, code, batchesInBox(products, code, getScaleBarcode()));
    if ("error" in item) showToast.error(item.error);
    if ("info" in item) showToast.info(item.info);
    // An info may come together with a found line, so only a missing `found` ends the scan here.
    if (!("found" in item)) return false;

    const { line } = item.found;
    // Loose goods have no "one more": the amount must be measured and typed. A full return is made
    // partial first, and the focus waits a frame so that the field is drawn for typing.
    if (isLoose(line)) {
      showToast.info("Enter the measured return quantity for this item.");
      if (work.extent === "full") work.chooseExtent("partial");
      requestAnimationFrame(() => focusQuantity(line.cartId));
    } else {
      work.addOne(item.found);
      // What is typed next means this item, not the one in whose quantity the cursor still stood.
      if (isInQuantity(document.activeElement)) requestAnimationFrame(() => focusQuantity(line.cartId));
    }
    return true;
  };
  useScannedGoods(scan);

  return (
    <SearchField
      ref={field}
      label="Scan item to return"
      placeholder={`${key && `${key}: `}Scan item barcode, then Enter`}
      tabIndex={-1}
      value={text}
      onChange={setText}
      onKeyDown={(event) => {
        if (event.key !== "Enter" || event.nativeEvent.isComposing) return;
        event.preventDefault();
        // A held Enter repeats; without this check one code could add several pieces.
        if (event.repeat || !text.trim()) return;
        // The text is cleared only after a success, so a code that failed stays to be corrected.
        if (scan(text)) setText("");
        else focusControl(field.current);
      }}
      {...SCAN_FIELD}
    />
  );
}
