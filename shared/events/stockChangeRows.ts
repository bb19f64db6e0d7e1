import { clampGodown, godownOf } from "../catalogue/godown";
import { refuseMoreUnits } from "../catalogue/oneUnit";
import { localDay } from "../day/businessDay";
import { isSafeMoney } from "../money/money";
import { hasQuantityPrecision, roundQty } from "../money/quantities";
import type { Variant } from "../records/product";
import type { StockMove, StockMoveType } from "../records/stock";
import { Refusal } from "../refusal";
import type { ListChanges } from "./writes";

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

/**
 * What stock changes write, from the variants as they are stored now: all of them, or none. Later changes of a variant
 * start from what the earlier ones left. `id` is that of the whole: its movements are named after it.
 */
export function stockChangeRows(
  stored: readonly Variant[],
  changes: readonly StockChange[],
  { id, now }: { id: string; now: Date },
): { changes: ListChanges; totals: number[] } {
  const storedById = new Map(stored.map((variant) => [String(variant.id), variant]));
  const changed = new Map<string, Variant>();
  const moves: StockMove[] = [];
  const stamp = now.toISOString();
  const today = localDay(now);

  const totals = changes.map((change) => {
    checkNumbers(change);
    const key = String(change.productId);
    const current = changed.get(key) ?? storedById.get(key);
    if (!current) throw new Refusal(`Product ${change.productId} no longer exists, so its stock was not changed.`);
    const variant = withStockChanged(current, change);
    changed.set(key, variant);

    const qty = roundQty(variant.stock - (current.stock || 0));
    if (qty !== 0) {
      const { type, reason, note = "", user, date = today, externalId } = change;
      moves.push({
        id: `${movesOf(id)}${moves.length + 1}`,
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
    return variant.stock;
  });

  return {
    totals,
    changes: {
      pos_variants: {
        upsert: [...changed].flatMap(([key, variant]) => (differs(storedById.get(key), variant) ? variant : [])),
      },
      pos_stock_moves: { upsert: moves, front: true },
    },
  };
}

/** An audit counts the whole shop, and finds most of it as it is recorded: that is not written anew. */
const differs = (before: Variant | undefined, after: Variant): boolean =>
  before?.stock !== after.stock || (before.godownStock ?? 0) !== (after.godownStock ?? 0) || before.cost !== after.cost;

/** How the ids of its movements begin. */
export const movesOf = (id: string) => `SM-${id}-`;

/** What is stored of the changes with this id, in their order. */
export function savedMoves(moves: readonly StockMove[] = [], id: string): StockMove[] {
  const prefix = movesOf(id);
  const placeOf = (move: StockMove) => Number(move.id.slice(prefix.length));
  return moves.filter((move) => move.id.startsWith(prefix)).sort((a, b) => placeOf(a) - placeOf(b));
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
  // Nobody can count less than nothing: what was sold before it was entered counts as none.
  if (expect && (roundQty(Math.max(0, before)) !== expect.stock || inGodown !== expect.godown)) {
    throw new Refusal("Stock changed while the audit was being completed. Review the counts and try again.");
  }
  const after = roundQty(setTo ?? before + delta);
  // What was sold before it was entered may stand below zero, and still do so when some of it is.
  if ((after < 0 && after < before) || !hasQuantityPrecision(after)) {
    throw new Refusal(`Not enough stock: ${before} on hand cannot go to ${after}.`);
  }
  if (current.deletedAt && after > before) {
    throw new Refusal(`The item ${current.sku} was deleted. Add it in Products again to have it in stock.`);
  }

  const variant = { ...current, stock: after };
  refuseMoreUnits(current, variant);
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
