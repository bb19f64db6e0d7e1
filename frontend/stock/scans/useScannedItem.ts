import { type CatalogueItem, type CodeMeaning, expiryText, scanItsNumber } from "../../catalogue";
import { getScaleBarcode } from "../../core/settings";
import { showToast } from "../../core/showToast";
import { useScannedCodes } from "../../kit";
import { scannedItem } from "./scannedItem";

interface Takers {
  /** `weighed` is what a scale has written into the code. */
  onItem(item: CatalogueItem, weighed?: number): void;
  /** Several batches, or phones with numbers of their own, come in a box with this code; the user was told what to do. */
  onBatches(scanned: CodeMeaning): void;
}

/** Takes the item that is scanned, wherever the cursor stands. */
export function useScannedItem(items: readonly CatalogueItem[], { onItem, onBatches }: Takers): void {
  const find = (code: string) => scannedItem(items, code, getScaleBarcode());
  const take = (code: string) => {
    const found = find(code);
    if (!found) return showToast.error(`No product found for barcode: ${code}`);
    const { batches, weighed, isDateOpen, units } = found;
    const [item, another] = batches;
    if (another || units) {
      onBatches(found);
      return showToast.info(
        units ? scanItsNumber(item.name) : "More than one batch has this barcode. Choose the right one.",
      );
    }
    if (isDateOpen) showToast.info(`${item.name}: ${expiryText(item.expiry) || "no expiry date"}`);
    onItem(item, weighed);
  };
  useScannedCodes(take, (text) => find(text) !== undefined);
}
