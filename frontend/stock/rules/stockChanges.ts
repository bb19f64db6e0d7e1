import { clampGodown, godownOf } from "../../../shared/catalogue/godown";
import { localDay } from "../../../shared/day/businessDay";
import type { ListChanges } from "../../../shared/events/writes";
import { randomCharacters } from "../../../shared/ids";
import { isSafeMoney } from "../../../shared/money/money";
import { hasQuantityPrecision, roundQty } from "../../../shared/money/quantities";
import type { Variant } from "../../../shared/records/product";
import type { StockMove, StockMoveType } from "../../../shared/records/stock";
import type { RecordKey, StoredLists } from "../../../shared/records/stored";
import { Refusal } from "../../../shared/refusal";
import { withSerializedDataWrite } from "../../core/store/withSerializedDataWrite";

/** One change of one variant's stock, its cost, or both. */
export interface StockChange {
  /** The variant. */
  productId: number | string;
  /** What comes in, or goes out when negative. */
  delta?: number;
  /** The new total; it wins over `delta`. */
  setTo?: number;
  /** The new part of the total that lies in the godown. */
  setGodownTo?: number;
  /** What the caller last saw: refused when the variant has something else by now. */
  expect?: { stock: number; godown: number };
  /** The godown's part changes with the total; otherwise the shop's does. */
  location?: "godown";
  newCost?: number;
  type: StockMoveType;
  reason: string;
  note?: string;
  /** Who does it, by name. */
  user: string;
  /** Today when not given. */
  date?: string;
  /** The document that it belongs to. */
  externalId?: string;
}

/** What became of one change: the variant's total before and after. */
export interface AppliedStockChange {
  productId: number | string;
  before: number;
  after: number;
}

/** New or changed records of any lists. */
export type ListRows = { [Key in RecordKey]?: readonly StoredLists[Key][] };

/**
 * Changes the stock of variants, all or none, and records each movement; `rows` are stored with it. An event that has to
 * read more than the variants, such as the end of a stock count, makes its own write with `stockChangeRows`.
 */
export async function applyStockChanges(
  changes: readonly StockChange[],
  rows: ListRows = {},
): Promise<AppliedStockChange[]> {
  const { applied } = await withSerializedDataWrite({ variants: "pos_variants" }, ({ variants = [] }) => {
    const planned = stockChangeRows(variants, changes, new Date());
    return { applied: planned.applied, changes: { ...planned.changes, ...upserts(rows) } };
  });
  return applied;
}

function upserts(rows: ListRows): ListChanges {
  return Object.fromEntries(Object.entries(rows).map(([key, upsert]) => [key, { upsert }]));
}

/**
 * What stock changes write, from the variants as they are stored now. Later changes of a variant start from what the
 * earlier ones left.
 */
export function stockChangeRows(
  stored: readonly Variant[],
  changes: readonly StockChange[],
  now: Date,
): { applied: AppliedStockChange[]; changes: ListChanges } {
  const storedById = new Map(stored.map((variant) => [String(variant.id), variant]));
  const changed = new Map<string, Variant>();
  const moves: StockMove[] = [];
  const stamp = now.toISOString();
  const today = localDay(now);

  const applied = changes.map((change) => {
    checkNumbers(change);
    const key = String(change.productId);
    const current = changed.get(key) ?? storedById.get(key);
    if (!current) throw new Refusal(`Product ${change.productId} no longer exists, so its stock was not changed.`);
    const variant = withStockChanged(current, change);
    changed.set(key, variant);

    const before = current.stock || 0;
    const after = variant.stock;
    const qty = roundQty(after - before);
    if (qty !== 0) {
      const { type, reason, note = "", user, date = today, externalId } = change;
      moves.push({
        // Numbered, since thousands of a large count are made within the same millisecond.
        id: `SM-${now.getTime()}-${moves.length + 1}-${randomCharacters(6)}`,
        date,
        productId: variant.id,
        type,
        qty,
        reason,
        note,
        user,
        ...(externalId && { externalId }),
        createdAt: stamp,
        updatedAt: stamp,
      });
    }
    return { productId: change.productId, before, after };
  });

  return {
    applied,
    changes: { pos_variants: { upsert: [...changed.values()] }, pos_stock_moves: { upsert: moves, front: true } },
  };
}

function checkNumbers({ delta, setTo, setGodownTo, newCost }: StockChange): void {
  if (![delta, setTo, setGodownTo].every((qty) => qty === undefined || hasQuantityPrecision(qty))) {
    throw new Refusal("Enter a valid stock quantity with at most three decimal places.");
  }
  if (newCost !== undefined && !(newCost >= 0 && isSafeMoney(newCost))) {
    throw new Refusal("Enter a valid non-negative cost.");
  }
}

function withStockChanged(current: Variant, change: StockChange): Variant {
  const { delta = 0, setTo, setGodownTo, expect, location, newCost } = change;
  const before = current.stock || 0;
  const inGodown = godownOf(current);
  if (expect && (roundQty(before) !== expect.stock || inGodown !== expect.godown)) {
    throw new Refusal("Stock changed while the audit was being completed. Review the counts and try again.");
  }
  const after = roundQty(setTo ?? before + delta);
  if (after < 0 || !hasQuantityPrecision(after)) {
    throw new Refusal(`Not enough stock: ${before} on hand cannot go to ${after}.`);
  }

  const variant = { ...current, stock: after };
  if (location === "godown") {
    variant.godownStock = roundQty(inGodown + after - before);
    if (variant.godownStock < 0) {
      throw new Refusal(`Not enough in the godown: ${inGodown} there cannot go to ${variant.godownStock}.`);
    }
  }
  if (setGodownTo !== undefined) {
    variant.godownStock = roundQty(setGodownTo);
    if (variant.godownStock < 0 || variant.godownStock > after) {
      throw new Refusal(`The godown count (${variant.godownStock}) cannot be more than the total counted (${after}).`);
    }
  }
  if (newCost !== undefined) variant.cost = newCost;
  return clampGodown(variant);
}
