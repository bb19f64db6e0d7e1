import { localDay } from "../../../shared/day/businessDay";
import { currentBusinessDay } from "../../core/providers/businessDayClient";
import { CONFIRM_MS, READ_MS } from "../../core/showToast";
import { formatDate } from "../../core/text/format";
import type { PurchaseEntry } from "./purchaseEntry";
import type { PurchaseGoods } from "./purchaseGoods";

export interface SaveWarning {
  /** The purchase, and what it was shown for. */
  key: string;
  at: number;
}

/** The pesticides that a purchase brings, by name and in its order. */
export function sprayNames({ status, items }: PurchaseEntry, goods: PurchaseGoods): string[] {
  if (status === "Cancelled") return [];
  return items.filter(({ productId }) => goods.item(productId)?.agri?.kind === "Spray").map(({ name }) => name);
}

/** Whether goods are said to have come on a day to come: until then they would cost what they cost there. */
export const isAhead = ({ status, date }: PurchaseEntry): boolean =>
  status === "Received" && date > localDay(new Date()) && date > currentBusinessDay();

/** The warning that these doubts still need; undefined once it was confirmed in time. */
export function neededWarning(
  purchase: string,
  doubts: readonly string[],
  last: SaveWarning | undefined,
  now: number,
): SaveWarning | undefined {
  const key = `${purchase}:${doubts.join("|")}`;
  if (doubts.length === 0) return undefined;
  if (last?.key !== key || now - last.at > CONFIRM_MS) return { key, at: now };
  return now - last.at > READ_MS ? undefined : last;
}

export const aheadText = (date: string): string =>
  `${formatDate(date)} is still to come. Correct the date, or press Save again to keep it.`;

export const sprayText = (names: readonly string[]): string =>
  "Check every spray pack before receiving: sealed, with its label (registration no, batch, expiry, price). " +
  `Do not accept unsealed or unlabelled pesticide. Press Save again to confirm — ${[...new Set(names)].join(", ")}.`;
