// @vitest-environment jsdom
import { act, type ReactNode } from "react";
import { expect, test } from "vitest";
import type { Variant } from "../../../../shared/records/product";
import type { StockMove } from "../../../../shared/records/stock";
import { AttributesProvider, ProductsProvider } from "../../../catalogue";
import { stockOf } from "../../../catalogue/testing/goods";
import { type Auth, AuthContext } from "../../../core/auth";
import { openRealShop } from "../../../core/testing/realShop";
import { renderHook } from "../../../core/testing/renderHook";
import { addLine } from "../../../sale/cart/lines";
import { completeSale } from "../../../sale/checkout/completeSale";
import { cashSale } from "../../../sale/testing/cashSale";
import { useStockAudits } from "../useStockAudits";
import { useAuditCounting } from "./useAuditCounting";
import { useCountScans } from "./useCountScans";

/**
 * Has to be a multiple of 200, the size of a round in the loop below: 2,000 items make ten rounds,
 * and with one item in a hundred stolen, 20 shortages.
 */
const ITEMS = 2_000;
const ids = Array.from({ length: ITEMS }, (_, place) => place + 1);
const around = (screen: ReactNode) => (
  <AuthContext value={{ user: { name: "Nadia" }, canFeature: () => true } as unknown as Auth}>
    <AttributesProvider>
      <ProductsProvider>{screen}</ProductsProvider>
    </AttributesProvider>
  </AuthContext>
);

test(`${ITEMS} items are scanned while the shop sells: nothing sold is lost, nor counted twice`, async () => {
  const { stored } = stockOf(...ids.map((id) => ({ id, stock: 3 })));
  const shop = await openRealShop(stored);
  /** What really lies on the shelves: of every hundredth item one was stolen. */
  const shelves = new Map(ids.map((id) => [id, id % 100 === 0 ? 2 : 3]));
  const onShelf = (id: number) => shelves.get(id) ?? 0;

  const list = await renderHook(useStockAudits, around);
  const chosen = { id: "a-1", name: "June", notes: "", store: "", scope: "shop", auditType: "standard" } as const;
  await act(() => list.current.create({ ...chosen, countMethod: "scanner" }));
  const box = { current: null };
  // Both hooks run in one component, so that scans, counts and audit come from the same render. As
  // long as its own list has no audit, the one just created is taken from `list`.
  const screen = await renderHook(() => {
    const audits = useStockAudits();
    const audit = audits.audits[0] ?? list.current.audits[0];
    if (!audit) throw new Error("There is no audit.");
    const counting = useAuditCounting(audit, audits.save);
    return { audits, audit, counting, scans: useCountScans(audit, counting, box, false) };
  }, around);

  // Reads the products anew at each call, so that the cart starts from the stock that earlier
  // sales have left. The shelf loses its piece too, as the end is compared with `shelves`.
  const sell = async (id: number) => {
    const { products } = screen.current.counting;
    const item = products.find((each) => each.id === id);
    const cart = (item && addLine([], item, 1)) ?? [];
    await act(() => completeSale(cashSale(cart, products), { cashier: "Ali", canCreditSale: true }));
    shelves.set(id, onShelf(id) - 1);
  };

  for (let scanned = 0; scanned < ITEMS; scanned += 200) {
    await act(async () => {
      // Up to 600 scans run here before the hook renders again. Each must build on the count that
      // the one before has left, which works because `addToCount` changes the counts through an
      // updater function.
      for (const id of ids.slice(scanned, scanned + 200)) {
        for (let piece = 0; piece < onShelf(id); piece++) screen.current.scans.take(`100${id}`);
      }
    });
    // One item that is counted already, and one that isn't.
    await sell(scanned + 150);
    // Item 250 is sold before its turn: books and shelf both have 2 when the second round scans
    // it, so it ends as a match. After the last round, 2,050 would be no item.
    if (scanned + 250 < ITEMS) await sell(scanned + 250);
    if (scanned === 1_000) await act(() => screen.current.counting.save());
  }
  const { progress, rows } = screen.current.counting;
  // Changed are 150, 350 and so on to 1,950, one a round: counted as 3, then sold down to 2. Short
  // are the items whose number ends in 00, with 2 found of 3.
  expect(progress).toMatchObject({ counted: ITEMS, changed: 10, shortage: 20 });

  const complete = () =>
    act(() => screen.current.audits.complete(screen.current.audit, screen.current.counting.counts));
  const stock = () => (shop.value("pos_variants") as Variant[]).map((variant) => variant.stock);
  const recorded = stock();
  await complete();
  // Ten counts are still in doubt, so completing must not touch any stock, not even that of the 20
  // clear shortages.
  expect(stock()).toEqual(recorded);

  await act(async () => {
    for (const { item, isChanged } of rows) {
      if (isChanged) screen.current.counting.edits.setCount(item, "shop", onShelf(item.id));
    }
  });
  await complete();
  expect(stock()).toEqual([...shelves.values()]);
  const moves = shop.value("pos_stock_moves") as StockMove[];
  // Only the stolen pieces are booked. The ten items counted again have 2 on the shelf and 2 in
  // the books, so they need no move.
  expect(moves.filter(({ type }) => type === "audit").map(({ qty }) => qty)).toEqual(Array(20).fill(-1));
  // Polled, because the counting hook stores and forgets unsaved counts without waiting for it.
  await expect.poll(() => shop.value("pos_unsaved_counts")).toEqual([]);
  expect(shop.failures).toEqual([]);
});
