/*
 * Plays through the 365 days of 2025 and returns the records under the keys of the stored lists.
 * Each day sells first, then may take goods back, settle an open exchange credit, and add
 * expenses, purchases and receipts. The steps share the lists of the builder: a return picks from
 * earlier orders and changes their status, and a later cash sale may use up the credit of a
 * return. All chance comes from one dice made from the seed, so adding, removing or moving a draw
 * changes everything drawn after it.
 */
import { creditSaleRows, ledgerRow } from "../../events/customerAccount";
import { settleExchange } from "../../events/exchange";
import { money } from "../../money/money";
import type { CashEntry, Expense } from "../../records/cash";
import type { LedgerEntry } from "../../records/ledger";
import type { ProductHeader, Variant } from "../../records/product";
import type { Purchase } from "../../records/purchase";
import type { CartLine, SaleOrder } from "../../records/sale";
import type { SaleReturn } from "../../records/saleReturn";
import type { StockMove } from "../../records/stock";
import { neverPaid } from "../../returns/neverPaid";
import { payout } from "../../returns/payout";
import { dice } from "../../testing/dice";

const CATEGORIES = ["Tea", "Soap", "Rice", ""];
/**
 * Cash stands twice and so is drawn twice as often as each other method.
 */
const METHODS = ["Cash", "Cash", "Card", "Split", "Credit", "Kissan Card", "JazzCash"];
/**
 * The trailing space and the empty name are meant to stay: reports have to trim the one and cope
 * with the other.
 */
const CASHIERS = ["Bilal", "Sana ", ""];
const DAYS = 365;

/**
 * A year of a small shop with all that makes reports hard: goods that come back wholly, in part, without a receipt or for
 * others; instalments; bills that were never paid; a renamed supplier and two of one name; codes that went to new goods.
 */
export function madeUpYear(seed: number) {
  const { below, pick, chance } = dice(seed);
  // Date.UTC carries days beyond the month over, so place 31 is 1 February and place 364 is 31
  // December. Staying in UTC keeps the day independent of the machine's time zone.
  const dayOf = (place: number) => new Date(Date.UTC(2025, 0, 1 + place)).toISOString().slice(0, 10);

  // Names run against the ids, from "Product H" for 1 to "Product A" for 8, so sorting by name and
  // by id give different orders. Product 3 is the loose one sold by the Kg.
  const headers = Array.from({ length: 8 }, (_, index) => ({
    id: index + 1,
    name: `Product ${String.fromCharCode(72 - index)}`,
    category: CATEGORIES[index % 4],
    brand: index % 3 ? "Sunrise" : "",
    supplierId: 1 + (index % 3),
    status: index === 6 ? "Inactive" : "Active",
    attributes: index === 2 ? { unit: "Kg", loose: "Yes" } : {},
    deletedAt: index === 1 ? "2025-06-01" : null,
  })) as unknown as ProductHeader[];
  // The code of the removed product belongs to the last one now.
  const variants = headers.flatMap(({ id }) =>
    [1, 2].map((half) => ({
      id: id * 10 + half,
      productId: id,
      sku: id === 8 ? `S2${half}` : `S${id}${half}`,
      barcode: half === 1 ? `89${id}` : "",
      price: 50 * id + half,
      cost: 35 * id,
      discount: half,
      stock: below(30) - 3,
      godownStock: 2,
      lowStockLimit: 5,
      attributes: { size: half === 1 ? "S" : "L" },
      deletedAt: null,
    })),
  ) as unknown as Variant[];

  // Only the second customer has a code of its own, and it is "C001". The third is removed in
  // September, yet credit sales and receipts go on drawing it all year.
  const customers = [1, 2, 3].map((id) => ({
    id,
    name: `Customer ${id}`,
    phone: `0300${id}`,
    customerCode: id === 2 ? "C001" : undefined,
    totalPurchases: id * 100,
    deletedAt: id === 3 ? "2025-09-01" : null,
  }));
  const suppliers = [
    { id: 1, name: "Engro New" },
    { id: 2, name: "Fatima" },
    { id: 3, name: "Fatima" },
  ];

  // Orders, returns, moves and purchases are put in at the front and so run from newest to oldest;
  // ledger, cash and expenses are appended. The lookups below rely on this order.
  const orders: SaleOrder[] = [];
  const returns: SaleReturn[] = [];
  const ledger: LedgerEntry[] = [];
  const cash: CashEntry[] = [];
  const moves: StockMove[] = [];
  // The id is made before the move is put in, so the moves count up from M0 without a repeat.
  // Goods going out have a negative qty.
  const move = (productId: unknown, type: StockMove["type"], qty: number, date: string, documentId: string) =>
    moves.unshift({
      id: `M${moves.length}`,
      productId,
      type,
      qty,
      date,
      documentId,
      reason: "",
      user: "Sana",
    } as StockMove);

  /** What a sale leaves of an exchange credit, or all of it, is paid back on that day. */
  const settle = (exchanged: SaleReturn, total: number, time: string, day: string, invoice?: string) =>
    Object.assign(exchanged, settleExchange({ exchanged }, total, { now: new Date(time), day }, invoice).record);

  function sell(place: number, number: number): void {
    const id = `INV-${number}`;
    const date = dayOf(place);
    // Hours run from 05 to 14 in UTC, which at +05:00 is still the same day, 19:30 at the latest.
    const time = `${date}T${String(5 + below(10)).padStart(2, "0")}:30:00.000Z`;
    const items = Array.from({ length: 1 + below(3) }, (_, index): CartLine => {
      // The second product is sold until it is removed, the last one after that, and the seventh never.
      const sold = variants.filter(({ productId }) => ![7, place < 150 ? 8 : 2].includes(productId));
      // From here on productId is the id of the variant, such as 31, and no longer that of the
      // product as in the filter above.
      const { id: productId, sku, price, cost, attributes } = pick(sold);
      // The line's name differs from the catalogue's and its category is empty, so a report shows
      // which of the two it reads.
      const named = { name: `Sold ${sku}`, size: attributes?.size, category: "" };
      // Variants 31 and 32 belong to the loose product and sell in quarters, from 0.25 to 2; all
      // others sell in whole pieces, 1 to 4.
      const quantity = productId > 30 && productId < 40 ? 0.25 * (1 + below(8)) : 1 + below(4);
      return { cartId: `${id}-${index}`, productId, sku, ...named, quantity, price, cost: chance(0.02) ? null : cost };
    });
    const subtotal = money(items.reduce((sum, line) => sum + line.price * line.quantity, 0));
    // The cap at the subtotal keeps the taxed amount from going below zero.
    const discount = chance(0.2) ? Math.min(subtotal, below(40)) : 0;
    // Tax is 5 percent of what is left after the discount, in whole numbers: 400 less 40 gives 18,
    // and a total of 378.
    const tax = Math.round((subtotal - discount) * 0.05);
    const total = money(subtotal - discount + tax);
    const paymentMethod = pick(METHODS);
    const sale: SaleOrder = {
      id,
      items,
      subtotal,
      discount,
      tax,
      total,
      paymentMethod,
      time,
      businessDate: date,
      cashier: pick(CASHIERS),
      status: "completed",
    };
    // As the first version of the shop has kept them.
    if (chance(0.03)) Object.assign(sale, { businessDate: undefined, time: "", date });
    // As returns run from newest to oldest, this finds the latest credit still open. Only a cash
    // sale uses it up; otherwise it waits for a later sale or for the daily loop.
    const open = returns.find((record) => record.exchangeCredit && !record.exchangeSettled);
    if (open && paymentMethod === "Cash") {
      settle(open, total, time, date, id);
      sale.exchange = { returnId: open.id, orderId: open.originalOrderId, amount: open.exchangeCredit ?? 0 };
    }
    const parts = { cash: 0, card: 0, bank: 0, easypaisa: 0 };
    if (paymentMethod === "Split") sale.payments = { ...parts, cash: 20, card: money(total - 20) };
    if (paymentMethod === "Kissan Card") sale.payments = { ...parts, kissan: total };
    if (paymentMethod === "Credit") {
      const markup = chance(0.3) ? 30 : 0;
      const paid = below(3) * 10;
      const customerId = String(1 + below(3));
      // With a total of 378, 10 paid and a markup of 30, the customer owes 398. The ledger rows
      // are given the same sum as 408 and 10.
      const onKhata = money(total - paid + markup);
      Object.assign(sale, { customerId, customerName: `Customer ${customerId}`, payments: { ...parts, cash: paid } });
      sale.khata = { paid, onKhata, balance: 0 };
      if (markup) sale.installment = { markup } as SaleOrder["installment"];
      ledger.push(...creditSaleRows(id, customerId, total + markup, paid, new Date(time)));
    }
    for (const { productId, quantity } of items) move(productId, "sale", -quantity, date, id);
    // The sale goes to the front because takeBack treats the first orders as the most recent.
    orders.unshift(sale);
  }

  /** Some of a sale comes back, up to three months later. */
  function takeBack(place: number, number: number): void {
    // At one and a half sales a day on average, 150 orders reach back about a hundred days. One
    // return in ten has no sale. Only completed sales are drawn, so none comes back twice.
    const sale = chance(0.9) ? pick(orders.slice(0, 150).filter(({ status }) => status === "completed")) : undefined;
    const date = dayOf(place);
    // Without a sale, a line of the newest order is borrowed under a cartId that no bill has. This
    // needs at least one order, which the daily loop makes sure of.
    const kept = sale?.items ?? [{ ...(orders[0]?.items[0] as CartLine), cartId: "none" }];
    // A bill of one line can only come back in full; a partial return takes the whole quantity of
    // the first line.
    const isFull = chance(0.4) || kept.length === 1;
    const lines = isFull ? kept : kept.slice(0, 1);
    const items = lines.map((line) => ({ ...line, returnQty: line.quantity }));
    const worth = items.reduce((sum, line) => sum + line.price * line.returnQty, 0);
    const share = sale ? worth / sale.subtotal : 1;
    const returnedTax = sale ? money(sale.tax * share) : 0;
    // The refund bears its share of discount and tax. For goods of 100 from a subtotal of 400 with
    // discount 40 and tax 18, the share is 0.25, the tax 4.5 and the refund 90 + 4.5 = 94.5.
    const refundTotal = sale ? money((sale.subtotal - sale.discount) * share + returnedTax) : money(worth);
    const paymentMethod = sale?.paymentMethod ?? "Cash";
    const uncollected = isFull && paymentMethod === "Cash" && chance(0.3);
    const khata =
      paymentMethod === "Credit" && sale?.customerId ? { customerId: sale.customerId, amount: refundTotal } : undefined;
    const cashBack = Math.min(refundTotal, 10);
    // A return is never paid, credited to the customer's account or exchanged, but not two of
    // these at once. The last chance is drawn only when the first two do not apply.
    const exchanging = !uncollected && !khata && chance(0.2);
    // This changes the order already in the list, which takes it out of the draw for later
    // returns.
    if (sale) sale.status = isFull ? "fully_returned" : "partially_returned";
    if (khata) {
      const document = { partyId: khata.customerId, reference: `RTN-${number}`, date, time: `${date}T15:00:00.000Z` };
      ledger.push(
        ledgerRow(document, { id: `RTN-${number}:k`, type: "return", description: "", credit: khata.amount }),
      );
    }
    returns.unshift({
      id: `RTN-${number}`,
      originalOrderId: sale?.id ?? "",
      type: isFull ? "full" : "partial",
      items,
      returnedTax,
      refundTotal,
      time: `${date}T15:00:00.000Z`,
      businessDate: date,
      reason: "Changed mind",
      ...(uncollected
        ? neverPaid({ paymentMethod }, refundTotal)
        : payout({ exchanging, cashBack }, { paymentMethod }, refundTotal, khata)),
    });
    for (const { productId, returnQty } of items) move(productId, "return", returnQty, date, `RTN-${number}`);
  }

  const purchases: Purchase[] = [];
  const expenses: Expense[] = [];
  // Sales and returns share one running number, so no INV and RTN have the same one.
  for (let place = 0, number = 1; place < DAYS; place += 1) {
    const date = dayOf(place);
    for (let left = below(4); left > 0; left -= 1) sell(place, number++);
    // It follows the day's sales, so goods can come back on the day they were sold.
    if (orders.length > 5 && chance(0.2)) takeBack(place, number++);
    // A credit that no cash sale has used is closed here on one day in ten. With a total of 0 and
    // no invoice, all of it is paid back.
    const unused = returns.find((record) => record.exchangeCredit && !record.exchangeSettled);
    if (unused && chance(0.1)) settle(unused, 0, `${date}T16:00:00.000Z`, date);
    if (chance(0.1)) {
      expenses.push({
        id: `exp-${place}`,
        date,
        category: pick(["Rent", "Tea"]),
        description: "",
        amount: 10.5 + below(9),
        paymentMethod: "cash",
      });
    }
    if (chance(0.1)) {
      const supplierId = 1 + below(3);
      // The first supplier was renamed in July.
      const supplier = supplierId === 1 && place < 200 ? "Engro Old" : (suppliers[supplierId - 1]?.name ?? "");
      const status = pick(["Received", "Received", "Pending", "Cancelled"] as const);
      const id = `P${place}`;
      // The purchase is of variant 11 at 35, its cost in the catalogue, so 4 pieces come to 140.
      const items = [{ productId: 11, name: "", sku: "S11", qty: 1 + below(9), cost: 35 }];
      const totalCost = (items[0]?.qty ?? 0) * 35;
      purchases.unshift({
        id,
        supplierId,
        supplier,
        invoice: `PI-${place}`,
        supplierInvoice: "",
        date,
        paymentMode: "Credit",
        status,
        items,
        totalCost,
      });
      const paid = { date, refNo: "", documentId: id, amount: totalCost };
      // A payment is entered whatever the status, so pending and cancelled purchases can have one
      // as well.
      if (chance(0.6))
        cash.push({
          ...paid,
          id: `C${place}`,
          direction: "out",
          head: "Supplier Payment",
          method: "bank",
          party: supplier,
        });
      // This draw does not depend on the one for the cash book.
      if (chance(0.6)) {
        const row = {
          date,
          refNo: `S${place}`,
          party: "supplier",
          partyId: String(supplierId),
          type: "payment",
          credit: 0,
        };
        // Half of them have their line in the cash book too.
        ledger.push({
          ...row,
          id: chance(0.5) ? `C${place}` : `L${place}`,
          debit: totalCost,
          description: "",
        } as LedgerEntry);
      }
    }
    if (chance(0.1)) {
      const [partyId, id] = [String(1 + below(3)), `RCV-${place}`];
      const document = { partyId, reference: id, date, time: `${date}T09:00:00.000Z` };
      ledger.push(ledgerRow(document, { id, type: "receipt", description: "", credit: 100 + below(50) }));
      // The cash line has the id of the ledger row but an amount of 1 against a credit of 100 to
      // 149, so a report that read the wrong one, or added both, would show it.
      if (chance(0.5)) cash.push({ id, date, direction: "in", head: "Customer Receipt", amount: 1, method: "bank" });
    }
  }
  return {
    pos_products: headers,
    pos_variants: variants,
    pos_customers: customers,
    pos_suppliers: suppliers,
    pos_completed_orders: orders,
    pos_returns: returns,
    pos_ledger_txns: ledger,
    pos_cash_txns: cash,
    pos_stock_moves: moves,
    pos_purchases: purchases,
    pos_expenses: expenses,
    pos_sizes: ["L", "S"],
    pos_day_closes: [],
  };
}

/**
 * Taken from the return value, so a list added there belongs to the type at once.
 */
export type MadeUpYear = ReturnType<typeof madeUpYear>;
