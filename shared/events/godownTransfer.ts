import { dukaanOf, godownOf, isGodownOn, withoutGodown } from "../catalogue/godown";
import { localDay } from "../day/businessDay";
import { sameId } from "../ids";
import { hasQuantityPrecision, roundQty } from "../money/quantities";
import type { Variant } from "../records/product";
import type { GodownConfig } from "../records/settings";
import type { GodownMove } from "../records/stock";
import { Refusal } from "../refusal";
import { stableEditJson } from "../stableJson";
import { shopEvent } from "./event";
import { stockCommand } from "./stockChangeCommand";

const LONGEST_NOTE = 200;

interface GodownTransfer {
  /** Made once for each opened form: what is sent again is carried once. */
  id: string;
  /** The goods as they were shown. */
  shown: Pick<Variant, "id" | "stock" | "godownStock">;
  qty: number;
  to: GodownMove["to"];
  note?: string;
  /** Who does it, by name. */
  user: string;
}

/** The move of a transfer, made on this PC or by the shop server. */
export const isMoveOf =
  (transferId: string) =>
  ({ id, externalId }: GodownMove): boolean =>
    id === moveId(transferId) || externalId === transferId;

const moveId = (transferId: string) => `GM-${transferId}`;

const reasonFor = (to: GodownMove["to"]) => (to === "godown" ? "To godown" : "To shop");

/** Carries goods between the shop and its godown; the total stays. */
export const transferGoods = shopEvent({
  asks: ({ id }: GodownTransfer) => ({
    carried: ["pos_godown_moves", moveId(id)],
    variants: "pos_variants",
    settings: "godown_settings",
  }),

  plan({ id, shown, to, note = "", user, ...asked }, { carried, variants = [], settings }, now) {
    if (carried?.qty === asked.qty && carried.to === to && carried.productId === shown.id) return { answer: undefined };
    if (carried) throw new Refusal(`This transfer was already saved with ${carried.qty}. Look at the stock again.`);
    if (!isGodownOn(settings)) {
      throw new Refusal("Godown stock is off. Turn it on in Settings → POS Settings to move goods.");
    }
    if (!hasQuantityPrecision(asked.qty)) {
      throw new Refusal("Enter a valid transfer quantity with at most three decimal places.");
    }
    const qty = roundQty(asked.qty);
    const variant = variants.find((each) => sameId(each.id, shown.id));
    if (!variant) throw new Refusal("This product no longer exists.");
    const godownStock = godownStockAfter(variant, qty, to);
    const move: GodownMove = {
      id: moveId(id),
      date: localDay(now),
      productId: variant.id,
      qty,
      to,
      reason: reasonFor(to),
      note: note.slice(0, LONGEST_NOTE),
      user,
      createdAt: now.toISOString(),
    };
    return {
      changes: {
        pos_variants: { upsert: [{ ...variant, godownStock }] },
        pos_godown_moves: { upsert: [move], front: true },
      },
      answer: undefined,
    };
  },

  inShop: {
    command({ id, shown, qty, to, note }, { variants = [] }) {
      const { id: productId, stock } = shown;
      const line = { productId, expectedStock: stock, expectedGodown: godownOf(shown), quantity: roundQty(qty) };
      const command = stockCommand(
        { requestId: id, type: "transfer" },
        [{ ...line, to, note, reason: reasonFor(to) }],
        variants,
      );
      return { to: "stock", request: { op: "submit", command, auditId: null } };
    },
    answer: () => undefined,
  },
});

/** What lies in the godown after carrying goods into it or back to the shop. Refuses more than there is. */
function godownStockAfter(variant: Variant, qty: number, to: GodownMove["to"]): number {
  if (!(qty > 0)) throw new Refusal("Enter the quantity to move.");
  const isIntoGodown = to === "godown";
  const inGodown = godownOf(variant);
  const available = isIntoGodown ? dukaanOf(variant) : inGodown;
  if (qty > available) throw new Refusal(`Only ${available} in the ${isIntoGodown ? "shop" : "godown"} to move.`);
  return roundQty(isIntoGodown ? inGodown + qty : inGodown - qty);
}

/**
 * Turns godown stock off: everything in the godown counts as the shop's from now on. Stored together with the setting,
 * so that the two never disagree. Answers how many variants had goods there.
 */
export const closeGodown = shopEvent({
  asks: (_request: { user: string; settings: GodownConfig }) => ({
    variants: "pos_variants",
    known: "godown_settings",
  }),

  plan({ user, settings }, { variants = [], known }, now) {
    const split = variants.filter((variant) => variant.godownStock !== undefined);
    if (split.length === 0 && stableEditJson(known) === stableEditJson(settings)) return { answer: 0 };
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
      changes: {
        ...(split.length > 0 && { pos_variants: { upsert: split.map(withoutGodown) } }),
        ...(moves.length > 0 && { pos_godown_moves: { upsert: moves, front: true } }),
      },
      sets: { godown_settings: settings },
      answer: moves.length,
    };
  },
});
