import { ON_BOXES } from "../../../shared/catalogue/oneUnit";
import { isLoose, LOOSE_STEP, roundQty } from "../../../shared/money/quantities";
import type { CartLine, SaleOrder } from "../../../shared/records/sale";
import { type RefundBreakdown, refundBreakdown } from "../../../shared/returns/refundBreakdown";
import type { GivenBack } from "../../../shared/returns/returnsOfBills";
import { normalizeSearch } from "../../../shared/searchText";
import { type CatalogueItem, scanItsNumber } from "../../catalogue";

/** A line of the bill, with what can still come back of it. */
export interface ReturnableLine {
  line: CartLine;
  /** Came back before. */
  returned: number;
  remaining: number;
  /** Comes back now. */
  chosen: number;
}

export type Chosen = Readonly<Record<string, number>>;

export function returnableLines(
  items: readonly CartLine[],
  returnedOf: (cartId: string) => number,
  chosen: Chosen,
): ReturnableLine[] {
  return items.map((line) => {
    const returned = returnedOf(line.cartId);
    const remaining = Math.max(0, roundQty(line.quantity - returned));
    return { line, returned, remaining, chosen: Math.min(chosen[line.cartId] ?? 0, remaining) };
  });
}

/** A typed quantity as it can come back: not more than remains, and whole pieces of what is sold by the piece. */
export function takenQuantity({ line, remaining }: ReturnableLine, typed: number): number {
  const quantity = Math.min(Math.max(0, typed), remaining);
  return isLoose(line) ? roundQty(quantity) : Math.floor(quantity);
}

/** The quantity after an arrow key. */
export function steppedQuantity({ line, remaining, chosen }: ReturnableLine, direction: 1 | -1): number {
  const step = isLoose(line) ? LOOSE_STEP : 1;
  return roundQty(Math.min(Math.max(0, chosen + direction * step), remaining));
}

/** Whether nothing of the bill stays with the customer. */
export const closesBill = (lines: readonly ReturnableLine[]): boolean =>
  lines.every(({ returned, chosen, line }) => roundQty(returned + chosen) >= roundQty(line.quantity));

/** What the chosen goods give back, as it will be saved. */
export function refundOf(
  order: Pick<SaleOrder, "subtotal" | "discount" | "tax" | "total" | "externalId">,
  lines: readonly ReturnableLine[],
  earlier: GivenBack,
): RefundBreakdown {
  const goods = lines.filter(({ chosen }) => chosen > 0).map(({ line, chosen }) => ({ ...line, qty: chosen }));
  return refundBreakdown(order, goods, closesBill(lines), earlier);
}

type ItemScan = { found: ReturnableLine } | { error: string } | { info: string };

/** Whether a code is on the boxes of all phones like the sold one: another one may have come back. */
const isModelOf = ({ serial }: CartLine, code: string): boolean =>
  Boolean(serial) && normalizeSearch(serial) !== code && ON_BOXES.test(code);

/** What a scanned item does to the return. The code of a box means all the batches that come in it. */
export function scannedItem(
  lines: readonly ReturnableLine[],
  code: string,
  inBox: readonly Pick<CatalogueItem, "id">[] = [],
): ItemScan {
  const isCode = (value: string | undefined) => normalizeSearch(value) === code;
  const matching = lines.filter(
    ({ line }) => isCode(line.barcode) || isCode(line.sku) || inBox.some(({ id }) => id === line.productId),
  );
  const [found, another] = matching.filter(({ remaining }) => remaining > 0);
  if (another) return { info: "More than one matching line. Enter the quantity on the correct item below." };
  if (found && isModelOf(found.line, code)) {
    return { info: `${scanItsNumber(found.line.name)} Or enter the quantity below.` };
  }
  if (found) return { found };
  return {
    error: matching.length > 0 ? "This item is already fully returned." : "This item is not on the selected order.",
  };
}
