import type { CatalogueItem } from "../../catalogue";
import { getScaleBarcode } from "../../core/settings";
import { showToast } from "../../core/showToast";
import { useScannedCodes } from "../../kit";
import { countedBatches, scannedItem } from "./scannedItem";

interface Takers {
  /** `weighed` is what a scale has written into the code. */
  onItem(item: CatalogueItem, weighed?: number): void;
  /** Several batches come in a box with this code; the user was told to choose. */
  onBatches(ofThem: CatalogueItem): void;
}

/** Takes the item that is scanned, wherever the cursor stands. */
export function useScannedItem(items: readonly CatalogueItem[], { onItem, onBatches }: Takers): void {
  const take = (code: string) => {
    const found = scannedItem(items, code, getScaleBarcode());
    if (found) return onItem(found.item, found.weighed);
    const [batch] = countedBatches(items, code);
    if (!batch) return showToast.error(`No product found for barcode: ${code}`);
    onBatches(batch);
    showToast.info("More than one batch has this barcode. Choose the right one.");
  };
  useScannedCodes(
    take,
    (text) => scannedItem(items, text, getScaleBarcode()) !== undefined || countedBatches(items, text).length > 0,
  );
}
