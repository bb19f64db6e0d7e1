import { type RefObject, useRef } from "react";
import { flushSync } from "react-dom";
import { isValidQuantity } from "../../../shared/money/quantities";
import { showToast } from "../../core/showToast";
import { fittingChoices, goToWrongField, useFeatureGuard } from "../../kit";
import type { PurchaseWork } from "../usePurchaseWork";
import { asCounted, asOrdered, atShare, type EntryLine, entryProblems, purchaseOf, unknownLine } from "./purchaseEntry";
import type { PurchaseGoods } from "./purchaseGoods";
import { isTyped } from "./receivedUnits";
import { neededWarning, type SprayWarning, sprayNames, sprayText } from "./sprayWarning";
import type { AddTyped } from "./useAddTyped";
import type { usePurchaseEntry } from "./usePurchaseEntry";
import { isAsking } from "./withScan";

interface Inputs {
  form: ReturnType<typeof usePurchaseEntry>;
  goods: PurchaseGoods;
  isNew: boolean;
  work: PurchaseWork;
  addTyped: AddTyped;
  /** Where the field that has to be mended is found. */
  page: RefObject<HTMLElement | null>;
  /** Closes the form whose purchase was interrupted and has been recovered since. */
  close(): void;
}

/** Saves what stands in the form. Answers whether it did; why not has been said, and the cursor is where it is mended. */
export function useSavePurchase({ form, goods, isNew, work, addTyped, page, close }: Inputs): () => Promise<boolean> {
  const may = useFeatureGuard("Purchases");
  const warned = useRef<SprayWarning>(undefined);
  const told = useRef<EntryLine>(undefined);
  const { entry, edits } = form;

  const isConfirmed = () => {
    const names = sprayNames(entry, goods);
    warned.current = neededWarning(isNew ? "new" : entry.id, names, warned.current, performance.now());
    if (warned.current) showToast.question(sprayText(names));
    else showToast.answered();
    return !warned.current;
  };

  /** Says once that the last box has come without its number. */
  const lacksNumber = () => {
    const { asks } = form.scans;
    const line = entry.items.find((each) => each.serials && isAsking(each, form.scans));
    if (!line || entry.status !== "Received" || told.current === asks) return false;
    told.current = asks;
    showToast.warning(`The last ${line.name} has no number yet: scan it, or save again without this box.`);
    edits.goTo({ key: line.key, field: "serials" });
    return true;
  };

  /** Makes the batches and units that are typed. */
  const addAllTyped = async () => {
    const items: EntryLine[] = [];
    const lines = entry.items.map(entry.status === "Received" ? asCounted : asOrdered);
    for (const [place, line] of lines.map(atShare).entries()) {
      const added = isTyped(line) ? await addTyped(line, place) : [line];
      if (!added) return undefined;
      items.push(...added);
    }
    // A phone whose number was typed for its right model still stands in its old row.
    const moved = new Set(items.flatMap(({ likeId, productId }) => (likeId ? productId : [])));
    return items.filter(({ likeId, productId }) => likeId || !moved.has(productId));
  };

  return async () => {
    if (work.busy || work.blocked || !may(isNew ? "create" : "edit")) return false;
    const found = entryProblems(entry);
    flushSync(() => form.showProblems(found));
    if (goToWrongField(page.current)) return false;
    if (Object.values(found).some(Boolean)) {
      const unknown = unknownLine(entry.items);
      if (!unknown) return false;
      flushSync(() => edits.goTo({ key: unknown.key, field: "item" }));
      // Its list asks which.
      if (fittingChoices(goods.choices, unknown.name).length > 0) (document.activeElement as HTMLElement).click();
      return false;
    }
    if (lacksNumber() || !isConfirmed()) return false;
    const items = await addAllTyped();
    if (!items) return false;
    // By then this form can be closed, and another purchase half entered.
    if (await work.save(purchaseOf({ ...entry, items }), () => page.current && close())) return true;
    const wrong = entry.items.find(({ productId, qty }) => productId === null || !isValidQuantity(qty, true));
    if (wrong) edits.goTo({ key: wrong.key, field: wrong.productId === null ? "item" : "qty" });
    return false;
  };
}
