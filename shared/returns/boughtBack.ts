import { word } from "../catalogue/itemFields";
import { serialOf } from "../catalogue/oneUnit";
import { recordDay } from "../day/businessDay";
import { validDate } from "../day/recordTime";
import { roundQty } from "../money/quantities";
import type { Variant } from "../records/product";
import type { CartLine, SaleOrder } from "../records/sale";
import type { StockMove } from "../records/stock";
import { Refusal } from "../refusal";

const serialOn = ({ serial, productId }: CartLine, variants: readonly Variant[]): string =>
  serial?.trim() || serialOf(variants.find(({ id }) => id === productId));

/** The rows of the phones and the like on a bill: all that have their numbers, deleted ones too. */
export function unitRows(bill: Pick<SaleOrder, "items"> | undefined, variants: readonly Variant[]): Set<number> {
  const serials = new Set(bill?.items.map((line) => serialOn(line, variants)).filter(Boolean));
  return new Set(variants.filter((row) => serials.has(serialOf(row))).map(({ id }) => id));
}

/**
 * A phone that the shop has bought since a bill can't come back on it: it would be paid for twice. `moves` are all of its
 * rows. Those that stand for several phones tell nothing of one.
 */
export function refuseBoughtBack(
  bill: SaleOrder,
  returned: readonly CartLine[],
  { variants = [], moves = [] }: { variants?: readonly Variant[]; moves?: readonly StockMove[] },
): void {
  for (const line of returned) {
    const serial = serialOn(line, variants);
    if (!serial || line.quantity > 1) continue;
    const rows = variants.filter((row) => serialOf(row) === serial);
    if (rows.some(({ stock }) => stock > 1)) continue;
    const ids = new Set(rows.map(({ id }) => id));
    const history = moves
      .filter(({ productId }) => ids.has(Number(productId)))
      .toSorted((a, b) => timeOf(a) - timeOf(b));
    const purchase = history.findLast((move) => move.type === "purchase" && move.qty > 0 && isLater(move, bill));
    if (!purchase || !cameInAgain(history, bill) || !isOneUnit(history)) continue;
    throw new Refusal(
      `${word("serial_imei", serial)} can't come back on this bill: the shop has bought it again since (${purchase.reason}).`,
    );
  }
}

type Sold = Parameters<typeof recordDay>[0];

const timeOf = ({ createdAt, date }: StockMove): number => validDate(createdAt, date).getTime();
const isLaterByTime = (move: StockMove, { time, businessDate }: Sold): boolean =>
  timeOf(move) > validDate(time, businessDate).getTime();

/** By its date as well as by its time: a supplier's bill is entered in the evening, and the clocks of two PCs differ. */
const isLater = (move: StockMove, sold: Sold): boolean => isLaterByTime(move, sold) && move.date > recordDay(sold);

/**
 * Whether a unit has come in again after a sale, and before the `next` one, otherwise than by a return. Counts and corrections
 * take it out and in: what they come to counts. A corrected purchase is taken out as of its own date, however late that is.
 */
export function cameInAgain(moves: readonly StockMove[], sold: Sold, next?: Sold): boolean {
  const since = moves.filter(
    (move) =>
      move.type !== "sale" && move.type !== "return" && isLaterByTime(move, sold) && !(next && isLater(move, next)),
  );
  const later = since.filter((move) => isLater(move, sold));
  return [since, later].every((some) => roundQty(some.reduce((sum, { qty }) => sum + qty, 0)) > 0);
}

/** Whether it was sold here, and came in again before each further sale. */
function isOneUnit(history: readonly StockMove[]): boolean {
  /** What has come in since the last sale. */
  let added: number | undefined;
  for (const { type, qty } of history) {
    if (type !== "sale") {
      if (added !== undefined) added += qty;
    } else if (qty < -1 || (added !== undefined && added <= 0)) return false;
    else added = 0;
  }
  return added !== undefined;
}
