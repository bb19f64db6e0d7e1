/*
 * Works out what edits changed on a bill, as rows ready to be shown. The lines of each state are
 * first gathered into groups of the same goods, then the groups of both states are matched by key
 * and compared by quantity, trade offer and discount. The history applies this to each stored
 * edit, taking the next edit's starting state, or the bill as it is now, as the result.
 */
import { formatQty, saleUnit } from "../../../../shared/money/quantities";
import type { CartLine, SaleOrder, Unstocked } from "../../../../shared/records/sale";
import { soldVariant } from "../../../../shared/sale/soldVariant";

/** One difference between two states of a bill. */
export interface BillEditChange {
  kind: "added" | "removed" | "quantity" | "trade" | "discount" | "note";
  label: string;
  /** Missing where the whole bill changed. */
  item?: string;
  /**
   * For a changed quantity it joins both values, as in "1.5 kg → 2 kg"; previous and current hold
   * them apart.
   */
  detail?: string;
  /** Of a changed quantity. */
  previous?: string;
  current?: string;
  increased?: boolean;
}

type BillState = { items?: readonly CartLine[]; discount?: number };

/** The lines of one item: an edit may split a line that was partly returned. */
interface ItemGroup {
  name: string;
  quantity: number;
  unit: string;
  /**
   * Holds the distinct offers of the group's lines as texts, so the order and number of equal
   * lines make no difference.
   */
  trades: Set<string>;
  discounts: Set<string>;
}

/**
 * Sums of fractions drift: 0.1 + 0.2 is not exactly 0.3, and such a gap must not read as a changed
 * quantity.
 */
const SMALLEST_DIFFERENCE = 0.000001;
const NO_OFFER = "0";

/** What leads from one state of a bill to the next; never empty. */
export function billEditChanges(before: BillState, after: BillState): BillEditChange[] {
  const earlier = itemGroups(before.items);
  const later = itemGroups(after.items);
  const changes: BillEditChange[] = [];

  // Rows follow the order of the later bill; removed goods come after them, and the bill discount
  // last.
  for (const [key, group] of later) changes.push(...groupChanges(earlier.get(key), group));
  for (const [key, { name, quantity, unit }] of earlier) {
    if (!later.has(key)) {
      changes.push({ kind: "removed", label: "Removed", item: name, detail: formatQty(quantity, unit) });
    }
  }
  const [oldDiscount, newDiscount] = [before.discount ?? 0, after.discount ?? 0];
  if (oldDiscount !== newDiscount) {
    changes.push({ kind: "discount", label: `Bill discount ${verb(oldDiscount !== 0, newDiscount !== 0)}` });
  }
  return changes.length > 0 ? changes : [{ kind: "note", label: "No item or discount changes" }];
}

function groupChanges(before: ItemGroup | undefined, after: ItemGroup): BillEditChange[] {
  const { name: item, unit } = after;
  const changes: BillEditChange[] = [];
  const current = formatQty(after.quantity, unit);
  if (!before) {
    changes.push({ kind: "added", label: "Added", item, detail: current });
  } else if (Math.abs(after.quantity - before.quantity) > SMALLEST_DIFFERENCE) {
    const previous = formatQty(before.quantity, unit);
    const increased = after.quantity > before.quantity;
    const detail = `${previous} → ${current}`;
    changes.push({ kind: "quantity", label: "Quantity changed", item, detail, previous, current, increased });
  }
  for (const [kind, name, texts, counts] of REDUCTIONS) {
    // A new item has nothing to compare with, so it goes on and reports any reduction it came
    // with.
    if (before && isSameSet(before[texts], after[texts])) continue;
    // A set can mix reduced and plain lines. When {"0"} becomes {"0", "5.00:0"}, had is false and
    // has is true, which gives "applied".
    const had = [...(before?.[texts] ?? [])].some(counts);
    const has = [...after[texts]].some(counts);
    if (had || has) changes.push({ kind, label: `${name} ${verb(had, has)}`, item });
  }
  return changes;
}

/** What can make an item cheaper, and which of its texts tell that something does. */
const REDUCTIONS = [
  ["trade", "Trade offer", "trades", (text: string) => text !== NO_OFFER],
  ["discount", "Discount", "discounts", (text: string) => Number(text) > 0],
] as const;

const isSameSet = (a: ReadonlySet<string>, b: ReadonlySet<string>) =>
  a.size === b.size && [...a].every((text) => b.has(text));

/**
 * Expects at least one of the two to be true; with neither it would say "removed".
 */
function verb(had: boolean, has: boolean): string {
  if (had && has) return "changed";
  return has ? "applied" : "removed";
}

function itemGroups(lines: readonly CartLine[] = []): Map<string, ItemGroup> {
  const groups = new Map<string, ItemGroup>();
  for (const line of lines) {
    // Another serial number or stock from the godown makes a separate group, even for the same
    // product. JSON keeps the parts apart whatever characters they contain.
    const key = JSON.stringify([identity(line), line.serial ?? "", line.fromGodown === true]);
    const group = groups.get(key) ?? newGroup(line);
    group.quantity += line.quantity ?? 0;
    group.trades.add(tradeText(line));
    // The line's discount includes the trade offer, which is told separately. A discount of 30
    // with an offer of 10 leaves "20.00"; 5 with 5 leaves "0.00", so just the offer is reported.
    group.discounts.add(Math.max(0, (line.discount ?? 0) - (line.tradeDiscount ?? 0)).toFixed(2));
    groups.set(key, group);
  }
  return groups;
}

/**
 * The product id wins, then a non-empty sku; name and size serve only lines that have neither.
 */
const identity = ({ productId, sku, name, size }: CartLine) => String(productId ?? (sku || `${name}:${size ?? ""}`));

/**
 * Name and unit come from the first line of a group. The quantity starts at zero because the
 * caller adds this line too.
 */
function newGroup(line: CartLine): ItemGroup {
  const name = line.name?.trim() || "Item";
  const variant = soldVariant(line);
  return {
    name: variant ? `${name} - ${variant}` : name,
    quantity: 0,
    unit: saleUnit(line),
    trades: new Set(),
    discounts: new Set(),
  };
}

/**
 * Amount and percentage both count: 12.5 gives "12.50:0", and the same amount at 10 percent gives
 * "12.50:10", which reads as a changed offer.
 */
function tradeText({ tradeDiscount, tradeDiscountPercent }: CartLine): string {
  return tradeDiscount || tradeDiscountPercent
    ? `${(tradeDiscount ?? 0).toFixed(2)}:${tradeDiscountPercent ?? 0}`
    : NO_OFFER;
}

const notInStock = ({ name, qty, unit, loose }: Unstocked): BillEditChange => ({
  ...{ kind: "note", label: "Deleted, not back in stock", item: name, detail: formatQty(qty, unit, loose) },
});

/** What each edit of a bill changed, the newest edit first. */
export function billHistory(order: Pick<SaleOrder, "items" | "discount" | "billEdits">) {
  const edits = order.billEdits ?? [];
  // Relies on billEdits being stored oldest first, since place + 1 must be the following edit. The
  // reversal comes last and turns the new array, not the order's own.
  return edits
    .map(({ id, before, unstocked = [] }, place) => ({
      id,
      changes: [...billEditChanges(before, edits[place + 1]?.before ?? order), ...unstocked.map(notInStock)],
    }))
    .reverse();
}
