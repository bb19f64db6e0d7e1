import { useCallback, useRef } from "react";
import { addVariants } from "../../../shared/events/productVariants";
import type { Variant } from "../../../shared/records/product";
import { useBusinessType } from "../../core/settings";
import { useShop } from "../../core/shopServer/useShop";
import { showFailure } from "../../core/showFailure";
import { showToast } from "../../core/showToast";
import { Unconfirmed } from "../../core/store/performEvent";
import { refreshDataKeys, sharedRowsAsync } from "../../core/store/storeClient";
import { type EntryLine, linesOfVariants, numbersOf, type PurchaseEntry } from "./purchaseEntry";
import type { PurchaseGoods } from "./purchaseGoods";
import { likeNew, receivedVariants } from "./receivedUnits";
import { movableUnits } from "./unitsOf";
import type { EntryEdits } from "./usePurchaseEntry";

/** Answers the lines that the line becomes; nothing when it was refused, which has been said. */
export type AddTyped = (line: EntryLine, place: number) => Promise<readonly EntryLine[] | undefined>;

const useIsBatchNumbered = (): boolean => useBusinessType().variantAttributes.some(({ key }) => key === "batch_no");

/** The shop server's goods can come a moment after its answer. In no case may a batch go into the one before. */
async function addedBy(formId: string): Promise<readonly Variant[]> {
  const find = async () => (await sharedRowsAsync("pos_variants")).filter((variant) => variant.formId === formId);
  const added = await find();
  if (added.length > 0) return added;
  await refreshDataKeys(["pos_variants"]);
  return find();
}

/** Makes the new batch or the units that are typed into a line, never two at a time, and points the line at them. */
export function useAddTyped(edits: EntryEdits, goods: PurchaseGoods, opened: PurchaseEntry): AddTyped {
  const isNumbered = useIsBatchNumbered();
  const { perform } = useShop("catalogue");
  const isUnderWay = useRef(false);
  /** What was sent without an answer: typed the same again, it is added once. */
  const unanswered = useRef<{ typed: string; formId: string }>(undefined);

  return useCallback(
    async (line, place) => {
      if (isUnderWay.current) return undefined;
      isUnderWay.current = true;
      try {
        const variants = await sharedRowsAsync("pos_variants");
        const likeId = likeNew(line, goods)?.id ?? line.productId;
        const source = variants.find(({ id }) => id === likeId);
        if (!source) return [line];
        const movable = await movableUnits(numbersOf(line), variants, opened);
        const received = receivedVariants(line, source, { variants, isNumbered, movable }, place);
        if (received.known) return linesOfVariants(line, [received.known]);
        const moved = (received.moved ?? []).map((unit) => ({ ...unit, likeId: source.id }));
        if (received.variants.length === 0) return linesOfVariants(line, moved);
        const typed = JSON.stringify([line.key, line.batch, line.serials]);
        const before = unanswered.current;
        const formId = before?.typed === typed ? before.formId : crypto.randomUUID();
        unanswered.current = { typed, formId };
        await perform(addVariants, { formId, productId: source.productId, variants: received.variants });
        const added = [...moved, ...(await addedBy(formId))];
        edits.pointAt(line.key, added);
        showToast.success(received.what);
        return linesOfVariants(line, added);
      } catch (failure) {
        if (!(failure instanceof Unconfirmed)) unanswered.current = undefined;
        edits.goTo({ key: line.key, field: line.batch ? "batch" : "serials" });
        showFailure(failure, line.batch ? "Batch could not be added." : "Serial numbers could not be received.");
        return undefined;
      } finally {
        isUnderWay.current = false;
      }
    },
    [isNumbered, edits, goods, opened, perform],
  );
}
