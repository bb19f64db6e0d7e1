import { useEffect, useState } from "react";
import { isSameItem } from "../../shared/catalogue/batches";
import { localDay } from "../../shared/day/businessDay";
import { roundQty } from "../../shared/money/quantities";
import type { Purchase, PurchaseLine } from "../../shared/records/purchase";
import type { StockAuditSession } from "../../shared/records/stock";
import { type CatalogueItem, itemOfId, itemsOfProduct, useProducts } from "../catalogue";
import { useBusinessDays } from "../core/providers/businessDayClient";
import { sharedRowsAsync } from "../core/store/storeClient";
import { howMany } from "../core/text/format";

type Goods = Pick<Purchase, "id" | "date" | "status"> & { items: readonly PurchaseLine[] };

/** So many are named; nobody reads more in a notice. */
const MOST_NAMED = 4;

interface Counts {
  /** The completed ones. */
  audits: readonly Pick<StockAuditSession, "completedAt" | "entries">[];
  /** When the stored purchase came into stock, as text. */
  entered: string;
}

const NO_COUNTS: Counts = { audits: [], entered: "" };

async function readCounts(stored: Goods | undefined): Promise<Counts> {
  const [audits, ledger, cash] = await Promise.all([
    sharedRowsAsync("pos_stock_audits"),
    sharedRowsAsync("pos_ledger_txns"),
    sharedRowsAsync("pos_cash_txns"),
  ]);
  const times = [...ledger, ...cash].flatMap(({ documentId, createdAt }) =>
    stored && documentId === stored.id && createdAt ? [createdAt] : [],
  );
  return { audits: audits.filter(({ completedAt }) => completedAt), entered: times.sort()[0] ?? stored?.date ?? "" };
}

const received = (purchase: Goods | undefined): readonly PurchaseLine[] =>
  purchase?.status === "Received" ? purchase.items : [];

/** The lines whose goods have another stock once `saved` takes the place of `stored`. */
function changedLines(stored: Goods | undefined, saved: Goods | undefined): PurchaseLine[] {
  const lines = [...received(saved), ...received(stored)].filter(({ productId }) => productId !== null);
  const pieces = (of: Goods | undefined, id: number | null) =>
    roundQty(received(of).reduce((sum, { productId, qty }) => (productId === id ? sum + qty : sum), 0));
  return lines.filter(({ productId }) => pieces(stored, productId) !== pieces(saved, productId));
}

/**
 * The goods, by name, whose stock is changed though they were counted since: after a stored purchase was entered, or on the
 * day of a late bill or after it. The count had them already.
 */
export function countedSince(
  { stored, saved }: { stored?: Goods; saved?: Goods },
  { audits, entered }: Counts,
  { today, products }: { today: string; products: readonly CatalogueItem[] },
): string[] {
  const isSince = (completedAt = "") => {
    if (stored?.status === "Received") return completedAt > entered;
    return saved !== undefined && saved.date < today && localDay(new Date(completedAt)) >= saved.date;
  };
  const later = audits.filter(({ completedAt }) => isSince(completedAt));
  if (later.length === 0) return [];
  const isCounted = (id: number) => later.some(({ entries }) => entries[id]?.physicalCount != null);
  const counted = changedLines(stored, saved).filter(({ productId }) =>
    batchesOf(productId as number, products).some(isCounted),
  );
  return [...new Set(counted.map(({ name }) => name))];
}

/** What lay on the shelf before its new batch was entered was counted with another one. */
function batchesOf(id: number, products: readonly CatalogueItem[]): number[] {
  const item = itemOfId(products, id);
  if (!item || item.serial) return [id];
  return itemsOfProduct(products, item.headerId).flatMap((other) => (isSameItem(item, other) ? [other.id] : []));
}

/** Says so before a purchase is saved or, without `saved`, cancelled. */
export function useCountNotice(stored: Goods | undefined, saved?: Goods): string {
  const { today } = useBusinessDays();
  const { products } = useProducts();
  const [counts, setCounts] = useState(NO_COUNTS);
  const isLate = saved?.status === "Received" && saved.date < today;
  const isNeeded = stored?.status === "Received" || isLate;
  // A shop's counts are long lists. Few purchases need them.
  useEffect(() => {
    if (!isNeeded) return undefined;
    let isOver = false;
    readCounts(stored).then(
      (read) => !isOver && setCounts(read),
      (error) => console.error("The stock audits could not be read.", error),
    );
    return () => {
      isOver = true;
    };
  }, [isNeeded, stored]);

  const names = isNeeded ? countedSince({ stored, saved }, counts, { today, products }) : [];
  if (names.length === 0) return "";
  const more = names.length - MOST_NAMED;
  const named = [...names.slice(0, MOST_NAMED), ...(more > 0 ? [howMany(more, "other article")] : [])].join(", ");
  return `Counted since then: ${named}. Go on, for the supplier's account, and count these goods again: their stock changes though it was right.`;
}
