/*
 * Plays the only PC of a shop at work: it sells, takes back, edits, spends and counts its drawer
 * against a `ShopDatabase`. A sale is written straight into its list. The other acts build a
 * request for a shared event, whose questions are answered from the database and whose plan is
 * merged into the stored lists. Lists lie as JSON under their keys and are read anew for each act,
 * so the object itself remembers only its last number. The clock belongs to the caller, who moves
 * it between acts.
 */
import { businessDays } from "../../shared/day/businessDays";
import { periodClosingDate } from "../../shared/day/closing";
import { openPeriod, periodTotals } from "../../shared/day/openPeriod";
import { withTimes } from "../../shared/day/recordTime";
import { editBill } from "../../shared/events/billEdit";
import { closeBusinessDay } from "../../shared/events/closeBusinessDay";
import type { Question, Questions, ShopEvent } from "../../shared/events/event";
import { recordExpense } from "../../shared/events/expenses";
import { returnSoldGoods } from "../../shared/events/saleReturn";
import type { StoredRecord } from "../../shared/records/common";
import type { SaleOrder } from "../../shared/records/sale";
import type { ListKey, StorageKey, Stored } from "../../shared/records/stored";
import { editSnapshot } from "../../shared/sale/billEdits";
import type { Dice } from "../../shared/testing/dice";
import type { ShopDatabase } from "../database/engine/types";
import type { TestPc } from "./testWeeks";

export const TEA = {
  pos_products: [{ id: 1, name: "Tea", status: "Active" }],
  pos_variants: [{ id: 1, productId: 1, sku: "T", barcode: "T", price: 10, cost: 6, discount: 0, stock: 1e7 }],
};

/** Of tea for Rs. 10 a piece, paid in cash. */
export function billOfTea(id: string, { quantity, cost }: { quantity: number; cost: number }): SaleOrder {
  // Returns name this line by its `cartId`, "1-", so both `takeBack` methods depend on that very
  // text.
  const items = [{ cartId: "1-", productId: 1, name: "Tea", sku: "T", quantity, price: 10, cost }];
  const sums = { subtotal: quantity * 10, discount: 0, tax: 0, total: quantity * 10 };
  return {
    ...sums,
    id,
    items,
    cashier: "Sana",
    paymentMethod: "Cash",
    status: "completed",
    time: "",
    checkoutFingerprint: id,
  };
}

/** The only PC of a shop. */
export class OnePc implements TestPc {
  #number = 0;
  readonly #database: ShopDatabase;
  /**
   * Shared with the caller and read at each act. A copy of the number would stand still.
   */
  readonly #time: { now: number };

  constructor(database: ShopDatabase, time: { now: number }, firstDay: string) {
    this.#database = database;
    this.#time = time;
    this.#write({ ...TEA, pos_business_day: firstDay });
  }

  list<Key extends ListKey>(key: Key): Stored<Key> {
    return JSON.parse(this.#database.get<StorageKey>(key) ?? "[]");
  }

  sell(quantity: number, cost: number): void {
    const bill = billOfTea(this.#newId(), { quantity, cost });
    // The business date is that of the open day, which can differ from the calendar date of `time`
    // while a day is not closed yet.
    const dated = { time: new Date(this.#time.now).toISOString(), businessDate: this.#days.today };
    // New bills go in front, which `edit` relies on when it takes the first four as the latest.
    this.#write({ pos_completed_orders: [{ ...bill, ...dated }, ...this.list("pos_completed_orders")] });
  }

  takeBack({ pick }: Dice): void {
    const { id: orderId } = pick(this.list("pos_completed_orders"));
    const asked = { orderId, quantities: { "1-": 1 }, reason: "Torn", user: "Sana" };
    this.#perform(returnSoldGoods, { id: this.#newId(), ...asked });
  }

  edit({ pick, below }: Dice): void {
    const bill = pick(this.list("pos_completed_orders").slice(0, 4));
    // The request carries the bill and its returns as they stand now, next to the lines that are
    // wanted.
    const expected = editSnapshot(bill, this.list("pos_returns"));
    const items = bill.items.map((line) => ({ ...line, quantity: 1 + below(300) }));
    const time = new Date(this.#time.now).toISOString();
    const request = { id: `edit-${this.#newId()}`, expected, items, reason: "Miscounted", user: "Sana", time };
    this.#perform(editBill, { bill, request });
  }

  spend(amount: number, date = this.#days.today): void {
    const entry = { date, category: "Rent", description: "", amount, paymentMethod: "cash" };
    this.#perform(recordExpense, { id: this.#newId(), entry });
  }

  count(): void {
    const { now } = this.#time;
    const period = openPeriod(this.#days, this.list("pos_day_closes"));
    const [sales, returns] = [withTimes(this.list("pos_completed_orders")), withTimes(this.list("pos_returns"))];
    const records = { sales, returns, cash: [], expenses: this.list("pos_expenses") };
    const totals = periodTotals(period, 0, records);
    // What is counted is taken from the expected sum, so the difference is 0 for this drawer.
    const close = {
      ...{ id: this.#newId(), totals, counted: totals.expected, difference: 0, user: "Sana" },
      ...{ periodFrom: new Date(period.from).toISOString(), closedAt: new Date(now).toISOString() },
      date: periodClosingDate(period, records, now),
    };
    this.#perform(closeBusinessDay, { close, openDate: period.openDate });
  }

  #newId() {
    this.#number += 1;
    // Six digits, so 7 becomes "000007" and ids sort as text in the order in which they were
    // given.
    return `${this.#number}`.padStart(6, "0");
  }

  /**
   * Worked out at each use, because a close changes both the open day and the closes that it rests
   * on.
   */
  get #days() {
    const openDay = JSON.parse(this.#database.get("pos_business_day") ?? "null");
    return businessDays({ openDay, closes: this.list("pos_day_closes") }, this.#time.now);
  }

  #write(values: object) {
    this.#database.setMany(
      Object.fromEntries(Object.entries(values).map(([key, value]) => [key, JSON.stringify(value)])),
    );
  }

  /**
   * Stands in for the program's own handling of events: answers each question under its name, lets
   * the event plan, then turns changes of records into whole lists. A refusal thrown by `plan`
   * leaves the database as it was, since writing comes last.
   */
  #perform<Request, Answer, Asked extends Questions>(event: ShopEvent<Request, Answer, Asked>, request: Request) {
    const asked = Object.entries(event.asks(request)).map(([name, question]) => [name, this.#answer(question)]);
    const { changes = {}, sets } = event.plan(request, Object.fromEntries(asked), new Date(this.#time.now));
    const changed = Object.entries(changes).map(([key, change]) => {
      const { upsert = [], remove = [] } = change as { upsert?: readonly StoredRecord[]; remove?: readonly unknown[] };
      const known = new Map(this.#rows(key).map((record) => [String(record.id), record]));
      // Picked out before anything is removed, while `known` still has all stored ids. New records
      // go in front and changed ones keep their place: B, A with C and a changed A gives C, B, A.
      const added = upsert.filter(({ id }) => !known.has(String(id)));
      for (const record of upsert) if (known.has(String(record.id))) known.set(String(record.id), record);
      for (const id of remove) known.delete(String(id));
      return [key, [...added, ...known.values()]];
    });
    // One write for the whole event. `sets` is spread last, so it wins over a changed list of the
    // same key.
    this.#write({ ...Object.fromEntries(changed), ...sets });
  }

  #rows = (key: string) => this.list(key as ListKey) as unknown as readonly StoredRecord[];

  /**
   * A text asks for the value of a key, a pair for one record of a list by its id, and `of` for a
   * list, narrowed to the returns of one bill if `bill` is there. Other questions get undefined.
   */
  #answer(question: Question): unknown {
    if (typeof question === "string") return JSON.parse(this.#database.get<string>(question) ?? "null") ?? undefined;
    if (Array.isArray(question)) return this.#rows(question[0]).find(({ id }) => id === question[1]);
    if (!("of" in question)) return undefined;
    const rows = this.#rows(question.of);
    return "bill" in question
      ? rows.filter((row) => "originalOrderId" in row && row.originalOrderId === question.bill)
      : rows;
  }
}
