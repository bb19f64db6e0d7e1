/*
 * Carries out the stock commands of a counter within one shop turn. The command's type picks a
 * handler from one table; each handler checks the user's right first, books the lines and answers
 * the stock of every line. Quantities arrive in thousandths and costs in paisa, and both are
 * converted before the shared stock code gets them. If the goods go back to a supplier with a
 * claim, his account is booked in the same turn, after the stock.
 */
import type { ShopAnswer } from "../../../shared/bridge/shopCommands";
import { transferGoods } from "../../../shared/events/godownTransfer";
import { openAudit } from "../../../shared/events/stockAudit";
import { changeStock, type StockAdjustment } from "../../../shared/events/stockChange";
import { type StockChange, stockChangeRows } from "../../../shared/events/stockChangeRows";
import { recordSupplierEntry } from "../../../shared/events/supplierAccount";
import { costValue } from "../../../shared/money/costValue";
import { roundQty } from "../../../shared/money/quantities";
import type { Complete } from "../../../shared/records/common";
import type { StockAuditSession } from "../../../shared/records/stock";
import { Refusal } from "../../../shared/refusal";
import type { ShopStockCommand, ShopStockLine } from "../../../shared/shopServer/commandSchema";
import type { ShopTurn } from "./shopTurn";

/**
 * 2500 becomes 2.5. The way back in changeShopStock has to round, because a product such as 1.005
 * * 1000 comes out just below 1005.
 */
const units = (milli: number) => milli / 1000;
/**
 * No cost (null) becomes undefined, while a cost of 0 stays 0; 1050 becomes 10.5.
 */
const rupees = (paisa: number | null) => (paisa === null ? undefined : paisa / 100);

export async function changeShopStock(
  shop: ShopTurn,
  { command, audit }: { command: ShopStockCommand; audit?: StockAuditSession },
): Promise<ShopAnswer> {
  const { requestId, type, lines } = command;
  const changes = await CHANGES[type](shop, command, audit);
  // The answer names no goods: the counter can match a stock to its line by position alone, so
  // there must be one for each line.
  if (changes.length !== lines.length) throw new Refusal("This stock change is incomplete. Try it again.");
  const claimed = await claimReturned(shop, command);
  return { requestId, changes: changes.map((stock) => ({ afterMilli: Math.round(stock * 1000) })), claimed };
}

/** The goods and what their supplier owes for them are one change: no counter can end between the two. */
async function claimReturned(shop: ShopTurn, { requestId, lines, claim }: ShopStockCommand) {
  // Without an entry the answer is undefined, which is not the same as 0, a claim that came to
  // nothing.
  if (!claim?.entry) return undefined;
  const goods: { stock: number; cost: number }[] = [];
  for (const { variantId, quantityMilli } of lines) {
    const variant = await shop.record("pos_variants", variantId);
    // Goods that leave have a negative quantity, so the sign is turned: -3000 becomes 3. A variant
    // that isn't found counts with a cost of 0.
    goods.push({ stock: -units(quantityMilli), cost: variant?.cost ?? 0 });
  }
  const amount = costValue(goods);
  if (amount <= 0) return 0;
  const { supplierId, ...entry } = claim.entry;
  // These fields come after the claim's own, so the type, side and amount are set here whatever
  // the entry holds. The request's id serves as id and as reference number, which ties the entry
  // to its stock change.
  const booked = { ...entry, id: requestId, refNo: requestId, type: "return", side: "debit", amount } as const;
  await shop.perform(recordSupplierEntry, { ...booked, supplierId: String(supplierId) });
  return amount;
}

type ChangeStock = (shop: ShopTurn, command: ShopStockCommand, audit?: StockAuditSession) => Promise<number[]>;

const CHANGES: Record<ShopStockCommand["type"], ChangeStock> = {
  /** What comes in or goes out is added to what is there now, whatever the counter has shown. */
  adjustment(shop, { requestId: id, lines }) {
    shop.requireFeature("Inventory", "edit");
    // With 10000 expected and -2000 as quantity, the event gets an expected stock of 10 and a
    // delta of -2, not a target of 8.
    const adjustments: Complete<StockAdjustment>[] = lines.map(
      ({ variantId, expectedStockMilli, quantityMilli, costPaisa, reason, note }) => ({
        productId: Number(variantId),
        expectedStock: units(expectedStockMilli),
        delta: units(quantityMilli),
        newCost: rupees(costPaisa),
        reason,
        note,
      }),
    );
    return shop.perform(changeStock, { id, adjustments, user: shop.user });
  },

  async transfer(shop, { requestId, lines }) {
    shop.requireFeature("Inventory", "edit");
    const totals: number[] = [];
    for (const [place, { variantId, quantityMilli, to = "godown", note }] of lines.entries()) {
      const shown = await shop.record("pos_variants", variantId);
      if (!shown) throw new Refusal("This product no longer exists.");
      // Each line is an event of its own and needs its own id: three lines of request "ab" become
      // "ab", "ab-1" and "ab-2".
      const id = place === 0 ? requestId : `${requestId}-${place}`;
      await shop.perform(transferGoods, { id, shown, qty: units(quantityMilli), to, note, user: shop.user });
      // The move's row must have been written by the transfer above. All rows of one command get
      // the plain request id here, since their own ids differ from the second line on.
      await shop.amend("pos_godown_moves", `GM-${id}`, { externalId: requestId });
      totals.push(shown.stock);
    }
    return totals;
  },

  async audit(shop, { requestId: id, lines, reference }, audit) {
    shop.requireFeature("Stock Audit", "edit");
    // One that was under way when the shop got its server is at all counters: what is missing is booked once.
    const known = audit && (await shop.record("pos_stock_audits", audit.id));
    // An audit that the server has no row for skips this check; its completed row is first stored
    // by the write below.
    if (known) openAudit(known);
    const variants = await shop.records("pos_variants");
    const counted = lines.map((line) => ({ ...countedChange(line), user: shop.user, externalId: audit?.id ?? id }));
    const { changes, totals } = stockChangeRows(variants, counted, { id, now: shop.now });
    const completed = audit && completedAudit(audit, shop);
    // The booked differences and the completed audit go into one write. Without an audit the
    // spread adds nothing.
    shop.write({ ...changes, ...(completed && { pos_stock_audits: { upsert: [completed], front: true } }) });
    if (audit && audit.ref !== reference) throw new Refusal("This audit has another number. Open it again.");
    return totals;
  },
};

/**
 * Where the places were counted apart, the counts hold only for what was recorded then. Otherwise the difference that was
 * found is booked, so that what was sold since the count stays sold.
 */
function countedChange(line: ShopStockLine): Omit<StockChange, "user"> {
  const { variantId, expectedStockMilli, quantityMilli, godownMilli, expectedGodownMilli, reason, note } = line;
  const change = { productId: Number(variantId), type: "audit" as const, reason, note };
  const setGodownTo = godownMilli === undefined ? undefined : units(godownMilli);
  if (expectedGodownMilli === undefined) {
    // Subtracting the thousandths before converting keeps fractions out of the subtraction. 10000
    // expected and 8000 counted give -2, so a stock that has meanwhile fallen to 7 becomes 5, not
    // 8.
    return { ...change, setGodownTo, delta: roundQty(units(quantityMilli - expectedStockMilli)) };
  }
  const expect = { stock: units(expectedStockMilli), godown: units(expectedGodownMilli) };
  // Here the count itself is the new stock: 8000 counted with 10000 expected sets 8 and passes on
  // 10 as the stock that it relies on.
  return { ...change, setTo: units(quantityMilli), setGodownTo, expect };
}

/**
 * Answers a copy and leaves the given audit as it was. The end of the audit and its log entry
 * share one time, and an audit without a log starts one.
 */
function completedAudit(audit: StockAuditSession, { user, now, caller }: ShopTurn): StockAuditSession {
  const ts = now.toISOString();
  const log = [...(audit.log ?? []), { id: caller.requestId, action: "Audit Completed", user, ts }];
  return { ...audit, status: "completed", completedAt: ts, completedBy: user, log };
}
