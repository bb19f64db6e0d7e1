/*
 * Plays a shop with several PCs on one shop server, and the owner who gets its mails. Each till
 * keeps sales to itself until its line is whole, then sends them ahead of a return, edit or count.
 * It also remembers what its drawer should hold, without asking the server. `openTills` empties
 * and fills the server, makes the tills and copies the server's feed into a database of its own,
 * from which the mails are written. `truth` reads the server directly, so it can be compared with
 * what the owner was told.
 */
import { calendarBusinessDay, currentDateFor } from "../../shared/day/businessDay";
import { dayCloseTotals } from "../../shared/day/dayCloseTotals";
import { PERMISSION_LABELS } from "../../shared/people/roles";
import type { Expense } from "../../shared/records/cash";
import type { SaleOrder } from "../../shared/records/sale";
import type { SaleReturn } from "../../shared/records/saleReturn";
import { editSnapshot } from "../../shared/sale/billEdits";
import type { SentCommand } from "../../shared/shopServer/commandSchema";
import type { Dice } from "../../shared/testing/dice";
import { openTestShop } from "../database/testShop";
import type { TestCounter, TestServer } from "../shopServer/testServer";
import { billOfTea, TEA } from "./testOnePc";
import { TestOwner, truthOf } from "./testOwner";
import type { TestPc } from "./testWeeks";

const HOUR = 3_600_000;
const RIGHTS = {
  pos_cashier_perms: Object.fromEntries(PERMISSION_LABELS.map(({ name }) => [name, true])),
  pos_cashier_sidebar: { "POS Sales": true, Orders: true, "Day Close": true },
  pos_cashier_features: { "Day Close:create": true, "Orders:edit": true, "Orders:return": true },
};

const submit = (action: object) => ({ to: "customer", request: { op: "submit", action } }) as unknown as SentCommand;

const listOf = <Row>({ store }: TestServer, name: string) =>
  store.change(async (turn) => (await turn.records(name)) as unknown as readonly Row[]);

/** A PC of a shop with several, and its drawer. */
export class TestTill implements TestPc {
  line: "cut" | "whole" = "whole";
  /** What its clock shows too much, in milliseconds. */
  clockError = 0;
  /**
   * The till's own idea of the open day, renewed only by the answer to its count.
   */
  #openDay: string;
  /**
   * In the server's time, as is `#countedAt`, so that a wrong clock of the till doesn't disturb
   * `isForgotten`.
   */
  #soldAt = 0;
  #countedAt = 0;
  /**
   * Cash moved since the last count. It includes sales that the server hasn't heard of yet.
   */
  #inDrawer = { cashSales: 0, refunds: 0 };
  #number = 0;
  #unsent: SaleOrder[] = [];

  constructor(
    readonly name: string,
    readonly counter: TestCounter,
    private readonly server: TestServer,
    firstDay: string,
  ) {
    this.#openDay = firstDay;
  }

  get #now() {
    return this.server.time.now + this.clockError;
  }

  /** Sold since somebody has counted the drawer, but for late customers. */
  get isForgotten(): boolean {
    // After a count at 22:00 a sale at 22:40 is a late customer, one at 23:01 makes the drawer
    // forgotten.
    return this.#soldAt > this.#countedAt + HOUR;
  }

  async sell(quantity: number, cost = 6): Promise<void> {
    this.#number += 1;
    const bill = billOfTea(`${this.name}-${this.#number}`, { quantity, cost });
    const businessDate = currentDateFor(this.#openDay, [], this.#now);
    this.#unsent.push({ ...bill, time: new Date(this.#now).toISOString(), businessDate });
    this.#inDrawer.cashSales += bill.total;
    this.#soldAt = this.server.time.now;
    // With a cut line this does nothing, and the bill waits in `#unsent`. The sale counts for the
    // drawer either way.
    await this.#isHeard();
  }

  async takeBack({ pick }: Dice): Promise<void> {
    if (!(await this.#isHeard())) return;
    // The bill can be from any till, but the refund leaves this drawer.
    const { id: orderId } = pick(await listOf<SaleOrder>(this.server, "pos_completed_orders"));
    const action = { kind: "return", orderId, quantities: { "1-": 1 }, reason: "Torn", exchanging: false };
    await this.counter.send(submit(action));
    // The price of the one piece that comes back.
    this.#inDrawer.refunds += 10;
  }

  async edit({ pick, below }: Dice): Promise<void> {
    if (!(await this.#isHeard())) return;
    const sales = await listOf<SaleOrder>(this.server, "pos_completed_orders");
    // Only bills of this till, known by the name their ids begin with, because the difference is
    // booked to its own drawer.
    const bill = pick(sales.filter(({ id }) => id.startsWith(this.name)).slice(-4));
    const expected = editSnapshot(bill, await listOf<SaleReturn>(this.server, "pos_returns"));
    const items = bill.items.map((line) => ({ ...line, quantity: 1 + below(300) }));
    const time = new Date(this.#now).toISOString();
    const request = { id: `edit-${this.server.time.now}`, expected, items, reason: "Miscounted", user: "", time };
    const { order } = await this.counter.send(submit({ kind: "billEdit", orderId: bill.id, request }));
    // Only the difference moves: a bill of 30 that becomes 50 adds 20.
    this.#inDrawer.cashSales += (order?.total ?? 0) - bill.total;
  }

  /** `missing` is not there. */
  async count(missing = 0): Promise<void> {
    if (!(await this.#isHeard())) return;
    const { cashSales, refunds } = this.#inDrawer;
    // Totals of an empty day supply the other fields; the two sums come from the till's own
    // memory.
    const totals = { ...dayCloseTotals("", 0, [], [], [], []), cashSales, refunds };
    const when = { date: calendarBusinessDay(this.#now), closedAt: new Date(this.#now).toISOString() };
    // With sales of 500, refunds of 20 and 5 missing, 475 is counted. The next period starts from
    // an opening of 0 again.
    const drawer = { opening: 0, counted: cashSales - refunds - missing, totals, takesOffCounted: true };
    const { dayClose } = await this.counter.send(submit({ kind: "dayClose", ...when, ...drawer }));
    this.#openDay = dayClose?.nextBusinessDate ?? "";
    this.#inDrawer = { cashSales: 0, refunds: 0 };
    this.#countedAt = this.server.time.now;
  }

  /** What was sold alone comes first. */
  async #isHeard(): Promise<boolean> {
    if (this.line === "cut") return false;
    // `splice` empties the list before anything is awaited, so an overlapping call can't send the
    // same bill twice.
    const items = this.#unsent.splice(0).map((order) => ({ kind: "sale" as const, order }));
    if (items.length > 0) await this.counter.ask("done", { items, now: this.#now });
    return true;
  }
}

/** A new shop on a server, the first of whose PCs mails the owner. */
export async function openTills(server: TestServer, counters: ReadonlyMap<string, TestCounter>, firstDay: string) {
  const { time } = server;
  await server.empty();
  await server.fill({ ...TEA, ...RIGHTS });
  for (const name of counters.keys()) await server.fill({ pos_business_day: firstDay }, name);
  const tills = [...counters].map(([name, counter]) => new TestTill(name, counter, server, firstDay));
  // The cast holds only if `counters` has at least one entry. The first one is used for pairing,
  // the feed and expenses.
  const [main] = tills as [TestTill];

  // A separate database on the same clock. It gets the shop's records only through `told`.
  const place = { database: openTestShop({ clock: () => time.now }), clock: () => time.now };
  const { keepNote } = place.database.queries.counterWork;
  keepNote("paired", true);
  keepNote("state", await main.counter.ask("counterState", {}));
  const owner = new TestOwner(place);
  // The revision up to which each part has been copied.
  const copied = { history: 0, shop: 0 };
  return {
    tills,
    owner,
    /** The server PC copies what is new, and writes its mails. */
    async told() {
      for (const part of ["history", "shop"] as const) {
        // Asks until the revision no longer moves. From 5, an answer of 9 means asking again after
        // 9; when that answers 9 too, the part is whole.
        for (let isWhole = false; !isWhole; ) {
          const { rows, revision } = await main.counter.ask("feed", { part, after: copied[part] });
          place.database.mirror(rows, (_key, record) => record);
          isWhole = revision === copied[part];
          copied[part] = revision;
        }
      }
      // Mails are written only once both parts are copied, or they would lack the newest records.
      return owner.hear();
    },
    async truth() {
      const sales = await listOf<SaleOrder>(server, "pos_completed_orders");
      const returns = await listOf<SaleReturn>(server, "pos_returns");
      return truthOf({ sales, returns, expenses: await listOf<Expense>(server, "pos_expenses") });
    },
    // Unless a date is given, the expense falls on the calendar day of the server's time.
    async spend(amount: number, date = calendarBusinessDay(time.now)) {
      const paid = {
        category: "Rent",
        description: "",
        amount,
        paymentMethod: "cash",
        paidTo: "",
        receipt: "",
        notes: "",
      };
      const expense = { ...paid, date };
      await main.counter.send(submit({ kind: "expense", id: null, expectedRevision: null, voided: false, expense }));
    },
  };
}
