// @vitest-environment jsdom
import { expect, test } from "vitest";
import { performEvent } from "../../frontend/core/store/performEvent";
import { openRealShop, type RealShop } from "../../frontend/core/testing/realShop";
import type { PurchaseOperation } from "../bridge/purchaseCommands";
import type { Purchase } from "../records/purchase";
import { Refusal } from "../refusal";
import { dice } from "../testing/dice";
import { deletePurchase, savePurchase } from "./purchase";

const save = (purchase: Purchase, operation: PurchaseOperation) => performEvent(savePurchase, { purchase, operation });

/**
 * The outcome counts at the end of the test need enough events. Another number here, or one more
 * draw from the dice, changes which adventures happen.
 */
const EVENTS = 400;
const ITEMS = [1, 2, 3, 4, 5, 6];
const SUPPLIERS = [7, 8];
const OPENING = 20;

/** The same adventures in every run. */
const { below, pick } = dice(19_690_720);

/**
 * A quantity is whole or has up to three decimals. A cost has whole paisa, and sometimes is 0,
 * which gives the item no new cost.
 */
const anyLine = () => ({
  productId: pick(ITEMS),
  name: "Soap",
  sku: "",
  qty: below(3) ? 1 + below(9) : (1 + below(9000)) / 1000,
  cost: below(5) ? below(50_000) / 100 : 0,
});

/**
 * The total is left at 0 because `savePurchase` works it out. Used for an edit, this replaces
 * everything under the same id, so that supplier, payment and status can change too.
 */
const anyPurchase = (id: string): Purchase => ({
  id,
  supplierId: pick(SUPPLIERS),
  supplier: "Madina Traders",
  invoice: "1",
  supplierInvoice: "",
  date: "2025-03-10",
  paymentMode: pick(["Cash", "Credit"]),
  status: pick(["Received", "Received", "Received", "Pending"]),
  items: Array.from({ length: 1 + below(4) }, anyLine),
  totalCost: 0,
});

/** In thousandths and paisa, so that nothing here can drift. */
const milli = (qty: unknown) => Math.round(Number(qty) * 1000);
/**
 * Rounding is needed: 0.29 * 100 gives 28.999999999999996, which must count as 29.
 */
const paisa = (rupees: unknown) => Math.round(Number(rupees) * 100);
/** Half a paisa upwards, as people round. */
const totalPaisa = ({ items }: Purchase) =>
  items.reduce((sum, { qty, cost }) => sum + Math.floor((milli(qty) * paisa(cost) + 500) / 1000), 0);

/** What the shop must hold, worked out from what has happened and not from how it is stored. */
class Expected {
  stock = new Map(ITEMS.map((id) => [id, milli(OPENING)]));
  /**
   * In thousandths. Sales leave no stock move here, so `check` needs them to explain the
   * difference.
   */
  readonly sold = new Map(ITEMS.map((id) => [id, 0]));
  /** And which purchase has said so. */
  readonly costs = new Map<number, { cost: number; by?: string }>(ITEMS.map((id) => [id, { cost: 500 }]));
  /**
   * In paisa. It falls below zero when goods paid in cash are returned.
   */
  readonly owed = new Map(SUPPLIERS.map((id) => [id, 0]));
  cashOut = 0;
  /**
   * Cancelled ones stay in. An edited one keeps its place in the map, and `#newestCost` relies on
   * that order.
   */
  readonly purchases = new Map<string, Purchase>();

  /**
   * Works on a copy, so that the test can ask beforehand whether stock would fall below zero. With
   * 20000 in stock, a purchase of 5000 corrected to 3000 leaves 18000.
   */
  stockAfter(next: Purchase): Map<number, number> {
    const stock = new Map(this.stock);
    const add = (purchase: Purchase | undefined, sign: 1 | -1) => {
      if (purchase?.status !== "Received") return;
      for (const { productId, qty } of purchase.items) {
        stock.set(productId as number, (stock.get(productId as number) ?? 0) + sign * milli(qty));
      }
    };
    add(this.purchases.get(next.id), -1);
    add(next, 1);
    return stock;
  }

  /**
   * A cash purchase that is returned lowers what the supplier is owed and leaves the cash as it
   * was; a cancelled or corrected one brings the cash back.
   */
  #pay(purchase: Purchase | undefined, sign: 1 | -1, isReturn = false): void {
    if (purchase?.status !== "Received") return;
    // Half a paisa goes up on each line before the sum: 1.25 at Rs. 2.50 is (1250 * 250 + 500) /
    // 1000, so 313 paisa.
    const total = sign * totalPaisa(purchase);
    if (purchase.paymentMode === "Cash" && !isReturn) this.cashOut += total;
    else this.owed.set(purchase.supplierId, (this.owed.get(purchase.supplierId) ?? 0) + total);
  }

  /**
   * Stock, money and the earlier newest costs are read while the map still holds the old purchase;
   * storing the new one sooner would take back the wrong amounts.
   */
  change(next: Purchase, isReturn: boolean): void {
    this.stock = this.stockAfter(next);
    this.#pay(this.purchases.get(next.id), -1, isReturn);
    this.#pay(next, 1);
    const newestBefore = ITEMS.map((id) => this.#newestCost(id));
    this.purchases.set(next.id, next);
    // A return leaves costs alone, as `savePurchase` sets none for it.
    if (isReturn) return;
    for (const [place, id] of ITEMS.entries()) {
      const newest = this.#newestCost(id);
      // A purchase that gave the current cost can change it again. When it is cancelled, the
      // newest remaining cost takes over, and without one the cost stays.
      const hasGiven = this.costs.get(id)?.by === next.id;
      // Otherwise it counts only if this change made it the newest; correcting an older purchase
      // moves no cost.
      const isNewest = newest?.by === next.id && newestBefore[place]?.by !== next.id;
      if (newest && (hasGiven || isNewest)) this.costs.set(id, newest);
    }
  }

  /** All are of one day, and stand here in the order of their numbers. */
  #newestCost(id: number) {
    const costs = [...this.purchases.values()].flatMap(({ id: by, status, items }) =>
      items
        .filter(({ productId, cost }) => status === "Received" && productId === id && cost > 0)
        .map(({ cost }) => ({ cost: paisa(cost), by })),
    );
    // The last line wins where a purchase has the item twice. Undefined when no received line has
    // a cost.
    return costs.at(-1);
  }

  /**
   * Sells no more than there is: with 2500 left and 7000 asked for, 2500 go.
   */
  sell(id: number, most: number): void {
    const gone = Math.min(this.stock.get(id) ?? 0, most);
    this.stock.set(id, (this.stock.get(id) ?? 0) - gone);
    this.sold.set(id, (this.sold.get(id) ?? 0) + gone);
  }
}

type Rows = Record<string, unknown>[];
const sumOf = (rows: Rows, amount: (row: Rows[number]) => number) => rows.reduce((sum, row) => sum + amount(row), 0);

function check(shop: RealShop, expected: Expected): void {
  const rows = (key: Parameters<RealShop["value"]>[0]) => (shop.value(key) ?? []) as Rows;
  const variants = rows("pos_variants");
  const moves = rows("pos_stock_moves");
  expect(new Map(variants.map(({ id, stock }) => [id, milli(stock)]))).toEqual(expected.stock);
  expect(new Map(variants.map(({ id, cost }) => [id, paisa(cost)]))).toEqual(
    new Map([...expected.costs].map(([id, { cost }]) => [id, cost])),
  );
  for (const id of ITEMS) {
    const moved = sumOf(
      moves.filter(({ productId }) => productId === id),
      ({ qty }) => milli(qty),
    );
    // The moves alone must explain the stock, so a row that is missing or written twice shows up
    // here even if the stock itself is right.
    expect(milli(OPENING) + moved - (expected.sold.get(id) ?? 0)).toBe(expected.stock.get(id));
  }
  const ledger = rows("pos_ledger_txns");
  for (const [supplier, owed] of expected.owed) {
    const own = ledger.filter(({ partyId }) => partyId === String(supplier));
    expect(sumOf(own, ({ credit, debit }) => paisa(credit) - paisa(debit))).toBe(owed);
  }
  const cashOut = sumOf(rows("pos_cash_txns"), ({ direction, amount }) =>
    direction === "out" ? paisa(amount) : -paisa(amount),
  );
  expect(cashOut).toBe(expected.cashOut);
  // Sorted on both sides, because the shop puts new purchases in front and the map puts them last.
  expect(
    rows("pos_purchases")
      .map(({ id, status }) => [id, status])
      .sort(),
  ).toEqual([...expected.purchases.values()].map(({ id, status }) => [id, status]).sort());
}

test("stock, costs, the suppliers' accounts and the cash book agree after every purchase and every change of one", async () => {
  const variant = (id: number) => ({ id, productId: 1001, sku: `S${id}`, stock: OPENING, cost: 5 });
  const shop = await openRealShop({
    pos_products: [{ id: 1001, name: "Soap" }],
    pos_variants: ITEMS.map(variant),
    pos_suppliers: SUPPLIERS.map((id) => ({ id, name: "Madina Traders" })),
  });
  const expected = new Expected();
  const happened = { saved: 0, taken: 0, deleted: 0, refused: 0 };

  for (let event = 0; event < EVENTS; event++) {
    // Cancelled ones can't be changed any more, so they are not picked.
    const known = [...expected.purchases.values()].filter(({ status }) => status !== "Cancelled").slice(-12);
    const before = below(3) && known.length > 0 ? pick(known) : undefined;
    const kind = before ? pick(["edit", "cancel", "return", "delete", "sell"] as const) : "add";

    if (kind === "sell") {
      // Goods leave the shop meanwhile, so that some purchases can't be taken back any more.
      const id = pick(ITEMS);
      expected.sell(id, milli(below(30)));
      const rows = shop.value("pos_variants") as { id: number }[];
      const left = (expected.stock.get(id) ?? 0) / 1000;
      shop.changeOutside({ pos_variants: rows.map((row) => (row.id === id ? { ...row, stock: left } : row)) });
    } else if (kind === "delete" && before?.status === "Pending") {
      await performEvent(deletePurchase, before);
      expected.purchases.delete(before.id);
      happened.deleted += 1;
    } else {
      // A "delete" drawn for a received purchase ends up here as well, and becomes an edit.
      const operation = kind === "cancel" || kind === "return" ? kind : "save";
      const next = operation === "save" ? anyPurchase(before?.id ?? `p-${event}`) : (before as Purchase);
      const saved: Purchase = operation === "save" ? next : { ...next, status: "Cancelled" };
      const isInStock = [...expected.stockAfter(saved).values()].every((left) => left >= 0);
      // Taking back a pending purchase must be refused, even with enough stock.
      const isAllowed = isInStock && (operation === "save" || before?.status === "Received");
      // Pressed twice, it is done once.
      const [first, second] = await Promise.allSettled([save(next, operation), save(next, operation)]);
      expect(first.status).toBe(isAllowed ? "fulfilled" : "rejected");
      // The second press may find nothing left to do or be refused, but must not fail in another
      // way.
      if (second.status === "rejected") expect(second.reason).toBeInstanceOf(Refusal);
      if (isAllowed) expected.change(saved, operation === "return");
      happened[isAllowed ? (operation === "save" ? "saved" : "taken") : "refused"] += 1;
    }
    // Runs after refused events too, which must have changed nothing.
    check(shop, expected);
  }
  // Each kind of outcome has to occur more than ten times, or the run would prove little about it.
  expect(Math.min(...Object.values(happened))).toBeGreaterThan(10);
  expect(shop.failures).toEqual([]);
});
