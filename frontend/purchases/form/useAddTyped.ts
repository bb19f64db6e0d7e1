import { useCallback, useRef } from "react";
import { addVariants } from "../../../shared/events/productVariants";
import { useBusinessType } from "../../core/settings";
import { showFailure } from "../../core/showFailure";
import { showToast } from "../../core/showToast";
import { performEvent } from "../../core/store/performEvent";
import { sharedRowsAsync } from "../../core/store/storeClient";
import { type EntryLine, linesOfVariants } from "./purchaseEntry";
import { receivedVariants } from "./receivedUnits";
import type { EntryEdits } from "./usePurchaseEntry";

/** Answers the lines that the line becomes; nothing when it was refused, which has been said. */
export type AddTyped = (line: EntryLine, place: number) => Promise<readonly EntryLine[] | undefined>;

export const useIsBatchNumbered = (): boolean =>
  useBusinessType().variantAttributes.some(({ key }) => key === "batch_no");

/** Makes the new batch or the units that are typed into a line, never two at a time, and points the line at them. */
export function useAddTyped(edits: EntryEdits): AddTyped {
  const isNumbered = useIsBatchNumbered();
  const isUnderWay = useRef(false);

  return useCallback(
    async (line, place) => {
      if (isUnderWay.current) return undefined;
      isUnderWay.current = true;
      try {
        const variants = await sharedRowsAsync("pos_variants");
        const source = variants.find(({ id }) => id === line.productId);
        if (!source) return [line];
        const received = receivedVariants(line, source, { variants, isNumbered }, place);
        const { productId } = source;
        const typed = { formId: crypto.randomUUID(), productId, variants: received.variants };
        const added = await performEvent(addVariants, typed);
        edits.pointAt(line.key, added);
        showToast.success(received.what);
        return linesOfVariants(line, added);
      } catch (failure) {
        edits.goTo({ key: line.key, field: line.batch ? "batch" : "serials" });
        showFailure(failure, line.batch ? "Batch could not be added." : "Serial numbers could not be received.");
        return undefined;
      } finally {
        isUnderWay.current = false;
      }
    },
    [isNumbered, edits],
  );
}
