import { CONFIRM_MS } from "../../core/showToast";
import type { PurchaseEntry } from "./purchaseEntry";
import type { PurchaseGoods } from "./purchaseGoods";

export interface SprayWarning {
  /** The purchase and the pesticides that it was shown for. */
  key: string;
  at: number;
}

/** The pesticides that a purchase brings, by name and in its order. */
export const sprayNames = ({ items }: PurchaseEntry, goods: PurchaseGoods): string[] =>
  items.filter(({ productId }) => goods.item(productId)?.agri?.kind === "Spray").map(({ name }) => name);

/** The warning that these pesticides still need; undefined once it was confirmed in time. */
export function neededWarning(
  purchase: string,
  names: readonly string[],
  last: SprayWarning | undefined,
  now: number,
): SprayWarning | undefined {
  const key = `${purchase}:${names.join("|")}`;
  const isConfirmed = last?.key === key && now - last.at <= CONFIRM_MS;
  return names.length === 0 || isConfirmed ? undefined : { key, at: now };
}

export const sprayText = (names: readonly string[]): string =>
  "Check every spray pack before receiving: sealed, with its label (registration no, batch, expiry, price). " +
  `Do not accept unsealed or unlabelled pesticide. Press Save again to confirm — ${[...new Set(names)].join(", ")}.`;
