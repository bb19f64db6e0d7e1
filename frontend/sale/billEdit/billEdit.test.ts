// @vitest-environment jsdom
import { expect, test } from "vitest";
import { editBill } from "../../../shared/events/billEdit";
import type { LedgerEntry } from "../../../shared/records/ledger";
import type { Variant } from "../../../shared/records/product";
import type { BillEditRequest, CartLine, SaleOrder } from "../../../shared/records/sale";
import type { StockMove } from "../../../shared/records/stock";
import { stockOf } from "../../catalogue/testing/goods";
import { performEvent } from "../../core/store/performEvent";
import { sharedRows } from "../../core/store/storeClient";
import { openRealShop, type RealShop } from "../../core/testing/realShop";
import { addLine } from "../cart/lines";
import { completeSale } from "../checkout/completeSale";
import type { SaleToComplete } from "../checkout/saleToComplete";
import { cashSale } from "../testing/cashSale";
import { heldEditContext } from "./editContext";
import { editProducts } from "./editProducts";
import { openBill } from "./openBill";
import { previewBillEdit } from "./previewBillEdit";

const CUSTOMER = { id: 5, name: "Bilal", phone: "03001234567", creditLimit: 0 };
/**
 * The customerId is the text form of the customer's id 5. Of the bill's 1,100, 500 is paid at once
 * and 600 goes on the account.
 */
const ON_ACCOUNT = { customerId: "5", name: "Bilal", phone: "", credit: true, paid: "500", creditLimit: 0 };

/** A shop that has sold five of its rice at Rs. 200, and one syrup; nobody has bought its tea. */
async function openCounter(change: Partial<SaleToComplete> = {}) {
  // Two prices have fractions on purpose: 5 × 200 + 99.5 = 1,099.5, which the bill rounds to
  // 1,100.
  const goods = [
    { name: "Rice", price: 200 },
    { name: "Syrup", price: 99.5 },
    { name: "Tea", price: 50.25 },
  ];
  const { stored, products } = stockOf(...goods);
  const shop = await openRealShop({ pos_customers: [CUSTOMER], ...stored });
  const [rice, syrup, tea] = products as [(typeof products)[0], (typeof products)[0], (typeof products)[0]];
  const cart = addLine(addLine([], rice, 5) ?? [], syrup) ?? [];
  // A real sale is completed, so stock, bill and ledger stand as a checkout leaves them before any
  // edit.
  const { id } = await completeSale(cashSale(cart, products, change), { cashier: "Ali", canCreditSale: true });
  // Opens the bill afresh on each call, lets the test change its lines, and answers the preview
  // without saving it. Tests pass its request to saveBillEdit themselves.
  const preview = async (change: (cart: readonly CartLine[]) => readonly CartLine[], reason = "Too many") => {
    const { billEditing, cart: lines } = await openBill(id);
    const items = change(lines);
    return previewBillEdit(billEditing, { items, reason, user: "Ali" }, heldEditContext(billEditing.order));
  };
  return { shop, id, products, rice, tea, preview };
}

/**
 * Reads the stored bill anew each time. The shop has just one, so the first is the right one.
 */
const bill = (shop: RealShop) => (shop.value("pos_completed_orders") as SaleOrder[])[0] as SaleOrder;
const stocks = (shop: RealShop) => (shop.value("pos_variants") as Variant[]).map(({ stock }) => stock);
/**
 * Sends the bill as it is stored at this moment along with the request. A repeated save therefore
 * carries the bill that is already edited.
 */
const saveBillEdit = (shop: RealShop, request: BillEditRequest) =>
  performEvent(editBill, { bill: bill(shop), request });
/**
 * Writes a return of one piece of the first line, the rice, straight into the store, as if another
 * till had done it. Only the return's row is written; the stock is left as it was.
 */
const returnOne = (shop: RealShop, id: string) => {
  const [line] = bill(shop).items;
  const items = [{ ...line, returnQty: 1 }];
  const time = new Date().toISOString();
  shop.changeOutside({
    pos_returns: [{ id: "RTN-1", originalOrderId: id, type: "partial", items, refundTotal: 200, time }],
  });
};

test("an edited bill keeps its number; stock, moves and history follow, and saving it again changes nothing", async () => {
  const { shop, id, tea, preview } = await openCounter();
  // Rice goes from 5 to 3, the syrup is dropped and two teas are added.
  const { request, audit, remaining } = await preview(
    ([rice]) => addLine([{ ...(rice as CartLine), quantity: 3 }], tea, 2) ?? [],
  );
  // 3 × 200 + 2 × 50.25 = 700.5, rounded to 701. Against 1,100 that is −399, and as the bill was
  // paid in cash, all of it is handed back.
  expect(audit).toMatchObject({ oldNet: 1_100, net: 701, difference: -399, cashRefund: 399 });
  expect(remaining.map(({ name, quantity }) => `${name} ${quantity}`)).toEqual(["Rice 3", "Tea 2"]);

  await saveBillEdit(shop, request);
  // The same request once more, as after a lost answer. Its id is already in the bill's history,
  // which still holds one edit below.
  await saveBillEdit(shop, request);
  expect(bill(shop)).toMatchObject({ id, total: 701, billEdits: [{ id: request.id, reason: "Too many" }] });
  // Each stock began at 10. Rice: 10 − 5 + 2 = 7; syrup: 10 − 1 + 1 = 10; tea: 10 − 2 = 8.
  expect(stocks(shop)).toEqual([7, 10, 8]);
  const moves = (shop.value("pos_stock_moves") as StockMove[]).filter(({ reason }) => reason === `Edit ${id}`);
  // Goods put back count as plus, goods taken as minus. Exactly three moves also show that the
  // second save added none.
  expect(moves.map(({ qty }) => qty)).toEqual([2, 1, -2]);
  // An id answers a repeat only if the request is the same; with another reason it is refused.
  await expect(saveBillEdit(shop, { ...request, reason: "Another" })).rejects.toThrow("already used differently");
  await expect(preview((lines) => lines, "")).rejects.toThrow("Enter a reason for this bill edit.");
});

test("a credit bill that gets smaller takes it off the customer's account, and gives back what was paid too much", async () => {
  const { shop, preview } = await openCounter({ account: ON_ACCOUNT });
  const { request, audit } = await preview(([rice]) => [{ ...(rice as CartLine), quantity: 2 }]);
  // Two rice come to 400, so the bill falls by 1,100 − 400 = 700. The 600 still owed is cleared
  // first, and the remaining 100 goes back in cash.
  expect(audit).toMatchObject({ difference: -700, cashRefund: 100, accountDelta: -600 });
  await saveBillEdit(shop, request);
  const ledger = shop.value("pos_ledger_txns") as LedgerEntry[];
  // Debits less credits is what the customer owes; after the edit that is nothing.
  expect(ledger.reduce((sum, { debit, credit }) => sum + debit - credit, 0)).toBe(0);
  // Paid is now 500 − 100 = 400, the whole of the new bill.
  expect(bill(shop).khata).toMatchObject({ paid: 400, onKhata: 0, balance: 0 });
});

test("what came back is not on the edit, and what comes back meanwhile stops it", async () => {
  const { shop, id, products, rice, preview } = await openCounter();
  // This must come before openBill, which offers 5 − 1 = 4 rice only if the return is already
  // there.
  returnOne(shop, id);
  const { cart, billEditing } = await openBill(id);
  expect(cart).toMatchObject([
    { name: "Rice", quantity: 4 },
    { name: "Syrup", quantity: 1 },
  ]);
  const [edited, , untouched] = editProducts(products, billEditing);
  // While a bill is edited, its own pieces count as available again, so rice shows 4 more. Tea
  // isn't on the bill and stays as it was.
  expect([edited?.stock, untouched]).toEqual([rice.stock + 4, products[2]]);
  // Another till has sold what wasn't there.
  expect(editProducts([{ ...rice, stock: -60 }], billEditing)).toMatchObject([{ stock: 4 }]);

  const { request } = await preview((lines) => lines.slice(1));
  // Taking the return away changes what has come back since the request was made, so the request
  // no longer fits the bill.
  shop.changeOutside({ pos_returns: [] });
  await expect(saveBillEdit(shop, request)).rejects.toThrow("This bill changed. Reopen it before editing again.");
  // The context is taken after the change, while billEditing dates from before it. The preview
  // notices the mismatch and refuses, just as the save does.
  const held = heldEditContext(billEditing.order);
  expect(() => previewBillEdit(billEditing, { items: cart, reason: "x", user: "Ali" }, held)).toThrow("Reopen it");
  // Neither refusal has left a trace in the bill's history.
  expect(bill(shop).billEdits).toBeUndefined();
});

test("an edit whose answer was lost is saved once, and the screens know of it", async () => {
  const { shop, preview } = await openCounter();
  const { request } = await preview((lines) => lines.slice(1));
  const channel = window.posData as NonNullable<typeof window.posData>;
  const { requestAsync } = channel;
  // The first patch reaches the store, then its answer is replaced by an error. The real function
  // is put back before the throw, so whatever follows gets through.
  channel.requestAsync = async (input) => {
    const answer = await requestAsync(input);
    if (input.op !== "patch") return answer;
    channel.requestAsync = requestAsync;
    throw new TypeError("Failed to fetch");
  };
  // The caller gets the saved bill in spite of the error: only the syrup is left, 99.5 rounded to
  // 100.
  expect((await saveBillEdit(shop, request)).total).toBe(100);
  // One edit, and the five rice came back once: 5 + 5 = 10. Applied twice, it would be 15.
  expect([bill(shop).billEdits?.length, stocks(shop)]).toEqual([1, [10, 9, 10]]);
  // The rows that the screens share must show the new stock too, not just the store.
  expect(sharedRows("pos_variants").map(({ stock }) => stock)).toEqual([10, 9, 10]);
});

test("a split bill and an unknown number are not opened", async () => {
  const { id } = await openCounter({ showSplit: true });
  // The refusal comes on opening, before any line can be changed, and points to the way that does
  // work for such a bill.
  await expect(openBill(id)).rejects.toThrow("Use Process Return for card, split");
  await expect(openBill("INV-77")).rejects.toThrow("Bill not found.");
});
