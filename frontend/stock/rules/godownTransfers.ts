import { dukaanOf, godownOf } from "../../../shared/catalogue/godown";
import { localDay } from "../../../shared/day/businessDay";
import { sameId, timedId } from "../../../shared/ids";
import { hasQuantityPrecision, roundQty } from "../../../shared/money/quantities";
import type { Variant } from "../../../shared/records/product";
import type { GodownConfig } from "../../../shared/records/settings";
import type { GodownMove } from "../../../shared/records/stock";
import { Refusal } from "../../../shared/refusal";
import { withSerializedDataWrite } from "../../core/store/withSerializedDataWrite";

const LONGEST_NOTE = 200;

export interface GodownTransfer {
  /** The variant. */
  productId: number | string;
  qty: number;
  to: GodownMove["to"];
  reason?: string;
  note?: string;
  /** Who does it, by name. */
  user: string;
}

/** What lies in the godown after carrying goods into it or back to the shop. Refuses more than there is. */
function transferGodown(variant: Pick<Variant, "stock" | "godownStock">, qty: number, to: GodownMove["to"]): number {
  if (!(qty > 0)) throw new Refusal("Enter the quantity to move.");
  const isIntoGodown = to === "godown";
  const inGodown = godownOf(variant);
  const available = isIntoGodown ? dukaanOf(variant) : inGodown;
  if (roundQty(qty) > available) {
    throw new Refusal(`Only ${available} in the ${isIntoGodown ? "shop" : "godown"} to move.`);
  }
  return roundQty(isIntoGodown ? inGodown + qty : inGodown - qty);
}

/** Carries goods between the shop and its godown; the total stays. Answers the stored move, for its slip. */
export async function transferGodownStock(transfer: GodownTransfer): Promise<GodownMove> {
  const { productId, to, reason, note = "", user } = transfer;
  if (!hasQuantityPrecision(transfer.qty)) {
    throw new Refusal("Enter a valid transfer quantity with at most three decimal places.");
  }
  const qty = roundQty(transfer.qty);
  const { move } = await withSerializedDataWrite({ variants: "pos_variants" }, ({ variants = [] }) => {
    const variant = variants.find(({ id }) => sameId(id, productId));
    if (!variant) throw new Refusal("This product no longer exists.");
    const godownStock = transferGodown(variant, qty, to);
    const now = new Date();
    const move: GodownMove = {
      id: timedId("GM-", now.getTime(), 6),
      date: localDay(now),
      productId: variant.id,
      qty,
      to,
      reason: reason || (to === "godown" ? "To godown" : "To shop"),
      note: note.slice(0, LONGEST_NOTE),
      user,
      createdAt: now.toISOString(),
    };
    return {
      move,
      changes: {
        pos_variants: { upsert: [{ ...variant, godownStock }] },
        pos_godown_moves: { upsert: [move], front: true },
      },
    };
  });
  return move;
}

/**
 * Turns godown stock off: everything in the godown counts as the shop's from now on. Stored together with the setting,
 * so that the two never disagree. Answers how many variants had goods there.
 */
export async function closeGodown({ user, settings }: { user: string; settings: GodownConfig }): Promise<number> {
  const { moves } = await withSerializedDataWrite({ variants: "pos_variants" }, ({ variants = [] }) => {
    const now = new Date();
    const split = variants.filter((variant) => variant.godownStock !== undefined);
    const moves = split
      .filter((variant) => godownOf(variant) > 0)
      .map(
        (variant): GodownMove => ({
          id: `GM-${now.getTime()}-${variant.id}`,
          date: localDay(now),
          productId: variant.id,
          qty: godownOf(variant),
          to: "dukaan",
          reason: "Godown turned off",
          note: "",
          user,
          createdAt: now.toISOString(),
        }),
      );
    return {
      moves,
      changes: {
        ...(split.length > 0 && { pos_variants: { upsert: split.map(withoutGodown) } }),
        ...(moves.length > 0 && { pos_godown_moves: { upsert: moves, front: true } }),
      },
      sets: { godown_settings: settings },
    };
  });
  return moves.length;
}

function withoutGodown({ godownStock: _, ...variant }: Variant): Variant {
  return variant;
}
