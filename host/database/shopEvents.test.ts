/*
 * Runs shared shop events against a real test database, the way a server would: read what the
 * event asks for, let it plan, store the plan. The event itself never touches the database;
 * perform carries its questions and changes across. The single test sells on credit, takes goods
 * back and then receives a delivery, so each expectation builds on the stock and ledger left by
 * the steps before it.
 */
import { expect, test } from "vitest";
import { BUSINESS_DAY } from "../../shared/day/businessDays";
import type { Answers, Question, Questions, ShopEvent } from "../../shared/events/event";
import { savePurchase } from "../../shared/events/purchase";
import { returnSoldGoods } from "../../shared/events/saleReturn";
import type { ListKey } from "../../shared/records/stored";
import type { ShopDatabase } from "./engine/types";
import { openTestShop, readList } from "./testShop";

/**
 * A fixed moment, given to both the database's clock and the plans, keeps the expected dates
 * independent of the day of the run.
 */
const NOW = new Date("2025-03-10T12:00:00+05:00");

/**
 * Answers each form a question can take. The plain string has to be tested first, because "in"
 * throws on a string. Nulls are turned into undefined, and a pair without an id is answered with
 * undefined without a read.
 */
function read(database: ShopDatabase, question: Question): unknown {
  if (typeof question === "string") return readList(database, question) ?? undefined;
  if ("of" in question) return readList(database, question.of) ?? undefined;
  if ("lastNumberOf" in question) return 0;
  if ("lastDayOf" in question) return database.lastBillDay("pos_completed_orders");
  if ("text" in question) return database.get(question.text) ?? undefined;
  const [key, id] = question;
  return id === undefined ? undefined : database.rows(key as ListKey, [String(id)])[0];
}

/** What a server does with an event: it reads what the event asks for, and stores what it plans. */
function perform<Request, Answer, Asked extends Questions>(
  database: ShopDatabase,
  event: ShopEvent<Request, Answer, Asked>,
  request: Request,
): Answer {
  // All answers are read before anything is planned or stored, so the plan sees one state, under
  // the names the event chose.
  const answers = Object.entries(event.asks(request)).map(([name, question]) => [name, read(database, question)]);
  const plan = event.plan(request, Object.fromEntries(answers) as Answers<Asked>, NOW);
  // The patch takes records as JSON text and ids as strings, so a numeric id is converted here. A
  // list without upserts or removals gets empty ones.
  const changes = Object.entries(plan.changes ?? {}).map(([key, { upsert = [], remove = [], front }]) => [
    key,
    { upsert: upsert.map((record) => JSON.stringify(record)), remove: remove.map(String), front },
  ]);
  const sets = Object.entries(plan.sets ?? {}).map(([key, value]) => [key, JSON.stringify(value)]);
  database.patch(Object.fromEntries(changes), Object.fromEntries(sets));
  return plan.answer;
}

test("a server takes goods back and receives a delivery by the rules of the screens", () => {
  const database = openTestShop({ clock: () => NOW.getTime() });
  const line = { cartId: "1-M", productId: 1, name: "Shirt", sku: "S-1", quantity: 3, price: 900 };
  const bill = { id: "INV-1", items: [line], subtotal: 2_700, total: 2_700, status: "completed" };
  const onCredit = { paymentMethod: "Credit", customerId: "5", time: NOW.toISOString(), businessDate: "2025-03-10" };
  database.setMany({
    pos_completed_orders: JSON.stringify([{ ...bill, ...onCredit }]),
    pos_variants: JSON.stringify([{ id: 1, productId: 1, sku: "S-1", price: 900, cost: 500, stock: 5 }]),
    pos_suppliers: JSON.stringify([{ id: 7, name: "Madina Traders" }]),
  });

  const request = { id: "RTN-1", orderId: "INV-1", quantities: { "1-M": 2 }, reason: "Wrong size", user: "Ali" };
  const taken = perform(database, returnSoldGoods, request);
  // Two of the three shirts at 900 each make 1800.
  expect(taken).toEqual({ returnId: "RTN-1", orderId: "INV-1", amount: 1_800 });
  // A repeated request gives the same answer and books nothing twice: stock is 5 + 2 = 7 rather
  // than 9, and there is one return and one ledger entry.
  expect(perform(database, returnSoldGoods, request)).toEqual(taken);
  expect(readList(database, "pos_variants")).toMatchObject([{ stock: 7 }]);
  expect(readList(database, "pos_completed_orders")).toMatchObject([{ status: "partially_returned" }]);
  expect(readList(database, "pos_returns")).toMatchObject([{ refundTotal: 1_800, khataRefund: 1_800 }]);
  expect(readList(database, "pos_ledger_txns")).toMatchObject([{ partyId: "5", type: "return", credit: 1_800 }]);
  expect(readList(database, BUSINESS_DAY.openDay)).toBe("2025-03-10");

  const goods = { productId: 1, name: "Shirt", sku: "S-1", qty: 10, cost: 450 };
  const purchase = {
    id: "PO-1",
    supplierId: 7,
    supplier: "Madina Traders",
    invoice: "88",
    supplierInvoice: "",
    date: "2025-03-10",
    paymentMode: "Credit",
    status: "Received",
    totalCost: 4_500,
  } as const;
  perform(database, savePurchase, { purchase: { ...purchase, items: [goods] } });
  // Stock is 7 + 10 = 17. The cost becomes the delivery's 450, not an average with the earlier
  // 500.
  expect(readList(database, "pos_variants")).toMatchObject([{ stock: 17, cost: 450 }]);
  expect(readList(database, "pos_purchases")).toMatchObject([{ id: "PO-1", totalCost: 4_500 }]);
  // The first entry is the customer's return; the second credits the supplier with 10 × 450 =
  // 4500.
  expect(readList(database, "pos_ledger_txns")).toMatchObject([{}, { party: "supplier", partyId: "7", credit: 4_500 }]);
});
