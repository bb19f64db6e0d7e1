// @vitest-environment jsdom
import { expect, test } from "vitest";
import { godownOf } from "../../../shared/catalogue/godown";
import { localDay } from "../../../shared/day/businessDay";
import { editBill } from "../../../shared/events/billEdit";
import { transferGoods } from "../../../shared/events/godownTransfer";
import { savePurchase } from "../../../shared/events/purchase";
import { returnSoldGoods } from "../../../shared/events/saleReturn";
import { roundQty } from "../../../shared/money/quantities";
import type { Variant } from "../../../shared/records/product";
import type { Purchase } from "../../../shared/records/purchase";
import type { SaleOrder } from "../../../shared/records/sale";
import type { SaleReturn } from "../../../shared/records/saleReturn";
import type { StockMove } from "../../../shared/records/stock";
import { Refusal } from "../../../shared/refusal";
import { movementsAtHand } from "../../../shared/reports/movements/stockMovement";
import { newReturnId } from "../../../shared/returns/restock";
import { editSnapshot } from "../../../shared/sale/billEdits";
import { dice } from "../../../shared/testing/dice";
import { catalogueJoin } from "../../catalogue/provider/joinCatalogue";
import { stockOf } from "../../catalogue/testing/goods";
import { performEvent } from "../../core/store/performEvent";
import { sharedRows } from "../../core/store/storeClient";
import { openRealShop } from "../../core/testing/realShop";
import { addLine } from "../../sale/cart/lines";
import { completeSale } from "../../sale/checkout/completeSale";
import { cashSale } from "../../sale/testing/cashSale";
import { applyStockChanges } from "../testing/applyStockChanges";

const EVENTS = 2_000;
const TODAY = localDay(new Date());

/** The same adventures in every run. */
const { below, pick } = dice(20_260_314);

/**
 * Read anew at each call, since every event may have changed the rows; a variant kept from before
 * would have an old stock.
 */
const variants = () => sharedRows("pos_variants");
const joined = catalogueJoin("pack");
const catalogue = () => joined(sharedRows("pos_products"), variants(), []);
/**
 * Ids 3, 6 and 9 are sold loose. The goods in the test below are made by the same rule, and the
 * two must stay alike.
 */
const isLoose = ({ id }: Variant) => id % 3 === 0;
/**
 * Loose goods come in thousandths, from 0.001 up to `most`, the others in whole pieces from 1 to
 * `most`. The fractions are there to bring out errors of rounding.
 */
const someOf = (variant: Variant, most = 9) => (isLoose(variant) ? (1 + below(most * 1000)) / 1000 : 1 + below(most));
const anyVariant = () => pick(variants());

/**
 * Sells one to four lines, about a quarter of them from the godown. Where addLine gives no new
 * cart, the old one is kept, so a cart can end with fewer lines than were drawn, or with none, and
 * then nothing is sold.
 */
async function sell(): Promise<void> {
  const products = catalogue();
  let cart: SaleOrder["items"] = [];
  for (let lines = 1 + below(4); lines > 0; lines--) {
    const item = pick(products);
    if (item) cart = addLine(cart, item, item.loose ? (1 + below(4000)) / 1000 : 1 + below(4)) ?? cart;
  }
  cart = cart.map((line) => (below(4) === 0 ? { ...line, fromGodown: true } : line));
  if (cart.length > 0) await completeSale(cashSale(cart, products), { cashier: "Ali", canCreditSale: true });
}

async function giveBack(): Promise<void> {
  const bill = pick(sharedRows("pos_completed_orders").slice(0, 40));
  if (!bill) return;
  // Each line goes back whole or by half, rounded down: 5 becomes 2, while 1 becomes 0, so a
  // request may also hold lines of which nothing is returned.
  const quantities = Object.fromEntries(
    bill.items.map(({ cartId, quantity }) => [cartId, below(2) ? quantity : Math.floor(quantity / 2)]),
  );
  const request = { id: newReturnId(), orderId: bill.id, quantities, reason: "Changed mind", user: "Ali" };
  await performEvent(returnSoldGoods, request);
}

async function changeBill(): Promise<void> {
  const chosen = pick(sharedRows("pos_completed_orders").slice(0, 40));
  if (!chosen) return;
  // The snapshot is taken from the bill and the returns as they stand now, so that the edit starts
  // from the current state even if part of the bill came back before. Each line gets a new
  // quantity, up to 5.
  const request = {
    id: crypto.randomUUID(),
    expected: editSnapshot(chosen, sharedRows("pos_returns")),
    items: chosen.items.map((line) => ({ ...line, quantity: line.loose ? (1 + below(5000)) / 1000 : 1 + below(5) })),
    reason: "Counted again",
    user: "Ali",
    time: new Date().toISOString(),
  };
  await performEvent(editBill, { bill: chosen, request });
}

const purchaseLine = (variant: Variant) => ({
  productId: variant.id,
  name: "",
  sku: "",
  qty: someOf(variant, 30),
  cost: 50,
});

async function buy(): Promise<void> {
  // Each line draws its item independently, so one purchase may hold the same item twice.
  const items = Array.from({ length: 1 + below(3) }, () => purchaseLine(anyVariant()));
  // About one purchase in three goes straight to the godown; the others name no location.
  const location = below(3) === 0 ? "godown" : undefined;
  const purchase = {
    ...{ id: crypto.randomUUID(), invoice: "1", supplierInvoice: "", supplierId: 7, supplier: "Madina", date: TODAY },
    ...{ paymentMode: "Cash", status: "Received", items, totalCost: 0, location },
  } as Purchase;
  await performEvent(savePurchase, { purchase });
}

async function changePurchase(): Promise<void> {
  const purchase = pick(sharedRows("pos_purchases").slice(0, 10));
  if (!purchase) return;
  const operation = pick(["save", "cancel", "return"] as const);
  // Saving replaces all lines with a single new one, so the old goods have to leave the stock and
  // the new ones enter it. Cancelling and returning work on the lines as they were.
  const items = operation === "save" ? [purchaseLine(anyVariant())] : purchase.items;
  await performEvent(savePurchase, { purchase: { ...purchase, items }, operation });
}

async function carry(): Promise<void> {
  const variant = anyVariant();
  const to = below(2) ? "godown" : "dukaan";
  const id = crypto.randomUUID();
  await performEvent(transferGoods, { id, shown: variant, qty: someOf(variant), to, user: "Ali" });
}

async function count(): Promise<void> {
  // Counts about half of the items at once, which puts many changes into one event. The godown is
  // counted along with only some of them: when the draw is 0, the spread adds no `setGodownTo` at
  // all.
  const counted = variants().filter(() => below(2));
  await applyStockChanges(
    counted.map((variant) => ({
      productId: variant.id,
      setTo: someOf(variant, 60),
      ...(below(2) && { setGodownTo: below(20) }),
      expect: { stock: roundQty(variant.stock), godown: godownOf(variant) },
      ...{ type: "audit", reason: "Stock audit", user: "Ali" },
    })),
  );
}

async function adjust(): Promise<void> {
  const variant = anyVariant();
  // Two adjustments in three add goods, so that the stock doesn't run dry over the many events.
  const delta = someOf(variant, 15) * (below(3) ? 1 : -1);
  await applyStockChanges([{ productId: variant.id, delta, type: "adjustment", reason: "Counted", user: "Ali" }]);
}

/**
 * Repeating a kind makes it likelier: 4 draws in 12 are sales and 2 are returns, and each other
 * kind has 1, which is about 167 of the 2000 events.
 */
const EVENT_KINDS = [sell, sell, sell, sell, giveBack, giveBack, changeBill, buy, changePurchase, carry, count, adjust];

test(`after ${EVENTS} events of every kind, the timeline of each item ends at its stock`, {
  timeout: 90_000,
}, async () => {
  const goods = Array.from({ length: 9 }, (_, index) => ({
    id: index + 1,
    stock: 40,
    ...((index + 1) % 3 === 0 && { about: { loose: "Yes", unit: "Kg" } }),
  }));
  const { stored } = stockOf(...goods);
  // The goods start with a stock of 40, and these moves put that stock on the timeline too.
  const opening = stored.pos_variants.map(({ id, stock }) => ({
    id: `O-${id}`,
    date: TODAY,
    productId: id,
    type: "opening",
    qty: stock,
  }));
  const shop = await openRealShop({
    ...stored,
    godown_settings: { enabled: true, name: "Godown" },
    pos_stock_moves: opening,
    pos_suppliers: [{ id: 7, name: "Madina" }],
  });

  // Counts by function name the events that ran to their end; a refused one isn't counted.
  const done = new Map<string, number>();
  for (let event = 0; event < EVENTS; event++) {
    const kind = pick(EVENT_KINDS);
    try {
      await kind();
      done.set(kind.name, (done.get(kind.name) ?? 0) + 1);
    } catch (error) {
      // Nobody can sell, carry or take back more than there is.
      if (!(error instanceof Refusal)) throw error;
    }
  }
  // Refusals are passed over in the loop, so this makes sure that they didn't eat up most events
  // of a counted kind and leave little to compare.
  expect(Math.min(...done.values())).toBeGreaterThan(50);

  const value = <Row>(key: Parameters<typeof shop.value>[0]) => shop.value(key) as Row[];
  // Only bills, returns and stock moves are handed over. What purchases, counts and adjustments
  // did must therefore be found in `pos_stock_moves`, or the timelines will miss the stock.
  const { list } = movementsAtHand({
    orders: value<SaleOrder>("pos_completed_orders"),
    returns: value<SaleReturn>("pos_returns"),
    moves: value<StockMove>("pos_stock_moves"),
    articles: catalogue(),
  });
  // With the latest movement first, a page of one row holds just the end of an item's timeline,
  // whose running quantity is the one to compare.
  const everything = { type: "", from: "", to: "", search: "", page: 1, pageSize: 1 };
  const ends = catalogue().map(({ name }) => list.page({ ...everything, product: name }, () => true).rows[0]?.running);
  // Compares by position, so the catalogue must keep the order of the variants. The match is
  // exact: thousandths that were summed without rounding on one side would already fail here.
  expect(ends).toEqual(value<Variant>("pos_variants").map(({ stock }) => stock));
  // Equal figures aren't enough: the shop must not have noted a failure on the way either.
  expect(shop.failures).toEqual([]);
});
