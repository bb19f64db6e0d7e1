/*
 * Turns what was typed into the adjustment form into a StockAdjustment, and decides whether it may
 * be saved. The fields stay text until typedQuantity and Number read them. isComplete comes first:
 * adjustmentOf repeats none of its checks, so it would turn an unreadable quantity into a delta of
 * 0.
 */
import { AGRI_REMOVAL_REASONS, INSPECTOR_SAMPLE } from "../../../shared/agri/removalReasons";
import type { StockAdjustment } from "../../../shared/events/stockChange";
import { STOCK_REMOVAL_REASONS } from "../../../shared/events/stockChangeReasons";
import { roundQty } from "../../../shared/money/quantities";
import type { CatalogueItem } from "../../catalogue";

/** What stands in the form, as it was typed. */
export interface TypedAdjustment {
  kind: "add" | "remove";
  quantity: string;
  cost: string;
  supplier: string;
  reason: string;
  note: string;
}

export const NOTHING_TYPED: TypedAdjustment = {
  kind: "add",
  quantity: "",
  cost: "",
  supplier: "",
  reason: "",
  note: "",
};

export function removalReasons(businessType: string): readonly string[] {
  return [...STOCK_REMOVAL_REASONS, ...(businessType === "agri" ? AGRI_REMOVAL_REASONS : []), "Other"];
}

/**
 * Text that is no number becomes 0, which isComplete refuses like an empty field.
 */
export const typedQuantity = ({ quantity }: TypedAdjustment): number => roundQty(Number(quantity) || 0);

/** A sample that an inspector took is of no use to the shop without the slip that proves it. */
export const needsSlip = ({ kind, reason }: TypedAdjustment): boolean =>
  kind === "remove" && reason === INSPECTOR_SAMPLE;

/**
 * Taking out exactly what is there is allowed; an addition has no upper limit.
 */
export const isTooMuch = (typed: TypedAdjustment, { stock }: CatalogueItem): boolean =>
  typed.kind === "remove" && typedQuantity(typed) > stock;

/**
 * A true answer also tells the compiler that the item is there, so callers can pass it on to
 * adjustmentOf.
 */
export function isComplete(typed: TypedAdjustment, item: CatalogueItem | undefined): item is CatalogueItem {
  if (!item || typedQuantity(typed) <= 0 || isTooMuch(typed, item)) return false;
  if (typed.kind === "remove" && !typed.reason) return false;
  // Written as "not at least 0" because NaN fails each comparison: "abc" is refused, while an
  // empty cost reads as 0 and passes.
  if (typed.kind === "add" && !(Number(typed.cost) >= 0)) return false;
  return !needsSlip(typed) || typed.note.trim() !== "";
}

/** What the form asks for, as the stock rules take it. */
export function adjustmentOf(typed: TypedAdjustment, item: CatalogueItem): StockAdjustment {
  const { kind, cost, supplier, reason, note } = typed;
  const isAddition = kind === "add";
  // False for a removal and "" for a blank supplier; in both cases the note below stays as it was
  // typed.
  const from = isAddition && supplier.trim() && `Supplier: ${supplier.trim()}`;
  return {
    productId: item.id,
    expectedStock: item.stock,
    delta: isAddition ? typedQuantity(typed) : -typedQuantity(typed),
    ...(isAddition && cost && { newCost: Number(cost) }),
    reason: reason || (isAddition ? "Stock added" : "Stock removed"),
    note: from ? [note.trim(), from].filter(Boolean).join(" · ") : note,
  };
}
