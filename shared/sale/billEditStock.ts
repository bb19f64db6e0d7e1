/*
 * Nets the lines a bill had against those it has after an edit, and turns the difference per pack
 * into new stock, stock moves and goods that no pack takes in. Old lines count as coming back, new
 * ones as sold again, so an untouched line cancels out. A pack's share then passes through takenIn
 * and the shop or godown arithmetic, which refuses a shortage by throwing.
 */
import { clampGodown, godownOf, isGodownOn } from "../catalogue/godown";
import { roundQty } from "../money/quantities";
import type { ProductHeader, Variant } from "../records/product";
import type { BillEditRequest, CartLine, SaleOrder, Unstocked } from "../records/sale";
import type { GodownConfig } from "../records/settings";
import type { StockMove } from "../records/stock";
import { Refusal } from "../refusal";
import { type PackOfLine, SoldPacks, takenIn } from "../returns/soldPacks";

interface StockChange extends PackOfLine {
  /**
   * Above zero the goods come back, below zero they leave.
   */
  quantity: number;
  /**
   * The godown's share, with the same sign. It can differ from zero while the quantity is zero,
   * when a line only changes the place it is taken from.
   */
  godown: number;
}

interface Catalogue {
  variants: readonly Variant[];
  products: readonly ProductHeader[];
  godown?: GodownConfig;
}

/** The variants with the stock that a bill edit leaves, the moves that say why, and what goes into no stock. */
export function stockAfterEdit(
  order: SaleOrder,
  items: readonly CartLine[],
  request: BillEditRequest,
  { day, variants, products, godown }: Catalogue & { day: string },
): { stock: Variant[]; moves: StockMove[]; unstocked: Unstocked[] } {
  const hasGodown = isGodownOn(godown);
  const packs = new SoldPacks(variants, products);
  const changes = new Map<number, StockChange>();
  // Keyed by the line's product number, as there is no pack whose id could serve.
  const gone = new Map<number, { line: CartLine; quantity: number }>();
  const count = (line: CartLine, direction: 1 | -1) => {
    if (line.productId == null) return;
    const quantity = direction * line.quantity;
    const pack = packs.of(line);
    if (!pack) {
      const before = gone.get(line.productId)?.quantity ?? 0;
      gone.set(line.productId, { line, quantity: roundQty(before + quantity) });
      return;
    }
    const change = changes.get(pack.variant.id) ?? { ...pack, quantity: 0, godown: 0 };
    change.quantity = roundQty(change.quantity + quantity);
    if (line.fromGodown && hasGodown) change.godown = roundQty(change.godown + quantity);
    changes.set(pack.variant.id, change);
  };
  for (const line of order.items) count(line, 1);
  for (const line of items) count(line, -1);

  // Bringing back goods that are gone is fine, but one sold and two wanted gives -1, with no pack
  // to take it from.
  for (const { line, quantity } of gone.values()) {
    if (quantity < 0) throw new Refusal(`${line.name} no longer exists. Restore it before editing.`);
  }
  const stocked = [...changes.values()].map((change) => {
    // An heir with a serial number and a stock of 1 takes in 0 of a returned 1. The godown's share
    // is then dropped too, or its part would grow without the total.
    const quantity = takenIn(change, change.quantity);
    return quantity === change.quantity ? change : { ...change, quantity, godown: 0 };
  });
  const moved = stocked.filter((change) => change.quantity !== 0);
  return {
    stock: stocked
      .filter((change) => change.quantity !== 0 || change.godown !== 0)
      .map(hasGodown ? restockedPlace : restocked),
    moves: moved.map(({ variant, quantity }, index) => ({
      id: `BE-${request.id}-${index}`,
      date: day,
      productId: variant.id,
      type: quantity > 0 ? "return" : "sale",
      qty: quantity,
      reason: `Edit ${order.id}`,
      note: request.reason.trim(),
      user: request.user,
      externalId: `BE-${request.id}`,
      createdAt: request.time,
      updatedAt: request.time,
    })),
    unstocked: [...gone.values()]
      .filter(({ quantity }) => quantity > 0)
      .map(({ line, quantity }) => packs.unstocked(line, quantity)),
  };
}

function restocked({ variant, quantity }: StockChange): Variant {
  // Clamped before the goods are added: with stock 0 and a leftover godown part of 8, five
  // returned pieces would otherwise count as lying in the godown.
  const before = clampGodown({ ...variant, stock: variant.stock ?? 0 });
  const stock = roundQty(before.stock + quantity);
  if (lacks(stock, quantity)) refuseShortage(variant);
  return clampGodown({ ...before, stock });
}

/** In a shop with a godown, where the goods of a line come from one of the two, and go back there. */
function restockedPlace({ variant, quantity, godown }: StockChange): Variant {
  const stock = roundQty((variant.stock ?? 0) + quantity);
  const godownStock = roundQty(godownOf(variant) + godown);
  // Each place is checked by itself, so plenty in the shop doesn't cover a shortage in the godown.
  const isShort = lacks(godownStock, godown) || lacks(roundQty(stock - godownStock), roundQty(quantity - godown));
  if (isShort) refuseShortage(variant);
  const hasPart = variant.godownStock != null || godown !== 0;
  return hasPart ? clampGodown({ ...variant, stock, godownStock }) : { ...variant, stock };
}

/** Goods that were sold before they were entered may stand below zero: only taking more of them is refused. */
const lacks = (left: number, change: number): boolean => left < 0 && change < 0;

function refuseShortage({ sku, id }: Variant): never {
  throw new Refusal(`Not enough available stock for ${sku || id}.`);
}
