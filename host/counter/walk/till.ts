import { setTimeout as pause } from "node:timers/promises";
import type { ShopAnswer } from "../../../shared/bridge/shopCommands";
import { businessDays } from "../../../shared/day/businessDays";
import { lastRecordedDay } from "../../../shared/day/closing";
import { ofCounter, openPeriod, periodTotals } from "../../../shared/day/openPeriod";
import { withTimes } from "../../../shared/day/recordTime";
import { cancelExchange, exchangeCreditOf, isPendingExchange } from "../../../shared/events/exchange";
import { sell } from "../../../shared/events/sale";
import type { ListChanges, WholeValues } from "../../../shared/events/writes";
import type { CartLine, SaleOrder } from "../../../shared/records/sale";
import type { SaleReturn } from "../../../shared/records/saleReturn";
import type { ListKey, StoredLists } from "../../../shared/records/stored";
import { storedText } from "../../../shared/records/storedText";
import type { Refusal } from "../../../shared/refusal";
import { billFigures } from "../../../shared/sale/billFigures";
import { nextInvoice } from "../../../shared/sale/invoiceNumber";
import { saleRecord } from "../../../shared/sale/saleRecord";
import type { CustomerAccountDraft, SaleToBill } from "../../../shared/sale/saleToBill";
import { settleSale } from "../../../shared/sale/settleSale";
import type { ShopAction } from "../../../shared/shopServer/commandSchema";
import type { TestServer } from "../../shopServer/testServer";
import { sessionMethods } from "../../signIn/session";
import { openTestPc, pairPc, type TestPc } from "../testCounter";
import { type Break, type Line, openLine } from "../testLine";
import type { ShownRecords, SoldLine } from "./cashiersBooks";

export const GODOWN = { enabled: true, name: "Godown" };
const NOT_SPLIT = { card: "", bank: "", easypaisa: "" };
const REST_LIMIT = 30_000;

/** What was sent and may have been saved: it has to be recovered before anything else is asked for. */
interface Unsure {
  action: ShopAction;
  told(answer: ShopAnswer): void;
  /** The business date on which it was sent. */
  day: string;
  /** Cash has moved since. */
  isOvertaken: boolean;
}

/** Answers once it is so. */
async function until(isSo: () => boolean | Promise<boolean>, problem: string): Promise<void> {
  for (const start = performance.now(); !(await isSo()); await pause(10)) {
    if (performance.now() - start > REST_LIMIT) throw new Error(problem);
  }
}

/** A counter with the cable to its server. It does what its screens would do, and answers what they would say. */
export class Till {
  readonly name: string;
  /** How its line is broken now. */
  broken: Break | undefined;
  /** What its cashier has no answer to. */
  unsure: Unsure | undefined;
  readonly #clock: () => number;
  readonly #line: Line;
  #pc: TestPc;
  #cashier = { username: "", password: "" };
  /** Questions to the server that have no answer yet. */
  #asking = 0;

  private constructor(name: string, line: Line, clock: () => number) {
    this.name = name;
    this.#line = line;
    this.#clock = clock;
    this.#pc = openTestPc(undefined, clock);
  }

  static async open(name: string, server: TestServer, clock: () => number): Promise<Till> {
    const line = await openLine(Number(new URL(server.url).port));
    const till = new Till(name, line, clock);
    till.#cashier = await pairPc(till.#pc, server, name, `https://127.0.0.1:${line.port}`);
    await till.#signIn();
    return till;
  }

  async close(): Promise<void> {
    this.#line.close();
    await this.#pc.stop();
    this.#pc.remove();
  }

  async #signIn(): Promise<void> {
    const { link } = this.#pc.counter;
    const ask = link.ask.bind(link);
    link.ask = async (name, body) => {
      this.#asking += 1;
      return ask(name, body).finally(() => {
        this.#asking -= 1;
      });
    };
    const user = await sessionMethods.login(this.#pc.context, { ...this.#cashier, role: "cashier" });
    if (!user) throw new Error(`${this.name} doesn't let its cashier in.`);
  }

  /** Somebody pulls the plug, and switches the PC on again. */
  async restart(): Promise<void> {
    await this.#pc.stop();
    this.#pc = openTestPc(this.#pc.folder, this.#clock);
    await this.#signIn();
  }

  /** Whoever works on after a cut has seen it; the other faults begin unseen. */
  async breakLine(kind: Break): Promise<void> {
    this.broken = kind;
    this.#line.break(kind);
    if (kind === "cut") await this.rest();
  }

  async mendLine(): Promise<void> {
    this.broken = undefined;
    this.#line.mend();
    // It would try by itself, a second or two later.
    this.#pc.counter.link.reopen();
    await this.rest();
    await this.#recover();
  }

  /** Until everything is sent and copied, or the PC knows that its line is broken. */
  async rest(): Promise<void> {
    const { counter, database } = this.#pc;
    if (this.broken) return until(() => !counter.link.isUp, `${this.name} doesn't see that its line is broken.`);
    const { counts, withdrawn, pending } = database.queries.counterWork;
    const isSent = () => counts().waiting + withdrawn().length === 0 && pending().every(({ outcome }) => outcome);
    const isCopied = async () =>
      (await this.#pc.ask("customer", { op: "refresh" }).catch(() => undefined))?.more === false;
    await until(
      async () => (await isCopied()) && isSent() && this.#asking === 0,
      `${this.name} does not come to rest: ${JSON.stringify({ ...counts(), pending: pending() })}`,
    );
    if (counts().refused > 0) throw new Error(`The server has refused a bill of ${this.name}.`);
  }

  /** What the server has failed at waits for somebody to look at it. */
  async sendRefusedAgain(): Promise<void> {
    for (const { id } of this.#pc.database.queries.counterWork.refused()) {
      await this.#pc.ask("salesReview", { op: "salesRetry", invoiceId: id });
    }
  }

  /** A bill as the checkout makes it. */
  #bill(lines: readonly SoldLine[], account: CustomerAccountDraft | null): SaleOrder {
    const now = new Date(this.#clock());
    const variants = this.#list("pos_variants");
    const exchanged = this.#list("pos_returns").find(isPendingExchange);
    const sale: SaleToBill = {
      ...{ cart: lines.map(cartLine), discountInput: "", hasTax: false, showSplit: false, splitAmounts: NOT_SPLIT },
      ...{ paymentMethod: "Cash", exchange: exchanged ? exchangeCreditOf(exchanged) : null, account, kissanCard: null },
    };
    const figures = billFigures({ ...sale, taxPercent: 0, exchangeAmount: sale.exchange?.amount ?? 0 });
    const records = { variants, godown: GODOWN, customers: [], ledger: this.#list("pos_ledger_txns"), isShared: true };
    const payment = settleSale(sale, figures, records);
    const settled = { sale, cashier: this.#cashier.username, figures, taxRate: 0, payment, variants, isFiscal: false };
    const invoice = `${this.#pc.database.get<string>("invoice_prefix")}${this.#nextNumber()}`;
    return {
      ...saleRecord({ ...settled, businessDate: this.#today, invoice }, now),
      checkoutFingerprint: `${invoice} ${now}`,
    };
  }

  #nextNumber(): number {
    const { database } = this.#pc;
    const next = nextInvoice(database.get("pos_invoice_counter"), "1", 0);
    database.set("pos_invoice_counter", String(next + 1));
    return next;
  }

  async sellForCash(lines: readonly SoldLine[]): Promise<SaleOrder> {
    const order = this.#bill(lines, null);
    const { exchange } = order;
    const stored = {
      ...{ known: undefined, variants: this.#list("pos_variants"), godown: GODOWN, ...this.#days },
      exchanged: this.#list("pos_returns").find(({ id }) => id === exchange?.returnId),
      returnedBill: this.#list("pos_completed_orders").find(({ id }) => id === exchange?.orderId),
    };
    await this.#save(sell.plan({ order }, stored, new Date(this.#clock())));
    return order;
  }

  /** Pays the goods in cash that came back for others. */
  async payExchangeBack(): Promise<void> {
    const exchanged = this.#list("pos_returns").find(isPendingExchange) as SaleReturn;
    const credit = exchangeCreditOf(exchanged);
    const returnedBill = this.#list("pos_completed_orders").find(({ id }) => id === credit.orderId);
    const stored = { exchanged, returnedBill, ...this.#days };
    await this.#save(cancelExchange.plan(credit, stored, new Date(this.#clock())));
  }

  async #save({ changes = {}, sets = {} }: { changes?: ListChanges; sets?: WholeValues }): Promise<void> {
    const lists = Object.entries(changes).map(([key, { upsert = [], ...change }]) => {
      return [key, { ...change, upsert: upsert.map((record) => JSON.stringify(record)) }];
    });
    const values = Object.entries(sets).map(([key, value]) => [key, storedText(key, value)]);
    await this.#pc.patch(Object.fromEntries(lists), Object.fromEntries(values));
    if (this.unsure) this.unsure.isOvertaken = true;
  }

  /** A bill on account, of which a part can be paid at once. */
  billOnCredit(lines: readonly SoldLine[], customerId: string, paid: number): SaleOrder {
    return this.#bill(lines, { customerId, name: "", phone: "", credit: true, paid: String(paid), creditLimit: 0 });
  }

  sellOnCredit(order: SaleOrder, told: () => void): Promise<string> {
    const policyRevision = this.#pc.counter.state?.taxPolicy?.revision ?? 0;
    return this.#ask({ kind: "credit", order, pricing: { policyRevision, taxEnabled: false, wholesale: false } }, told);
  }

  takeBack(
    orderId: string,
    quantities: Record<string, number>,
    exchanging: boolean,
    told: () => void,
  ): Promise<string> {
    return this.#ask({ kind: "return", orderId, quantities, reason: "Torn", exchanging }, told);
  }

  receive(customerId: string, amount: number, told: () => void): Promise<string> {
    const payment = { amount, date: this.#today, method: "cash", refNo: "", description: "" } as const;
    return this.#ask({ kind: "receive", localId: Number(customerId), ...payment }, told);
  }

  /** The cashier has counted the drawer. */
  closeDay(counted: number, told: () => void): Promise<string> {
    const { period, records } = this.#openPeriod;
    const totals = periodTotals(period, 0, records);
    const date = lastRecordedDay(period, records);
    const action = { kind: "dayClose" as const, date, opening: 0, counted, totals, takesOffCounted: true };
    return this.#ask(action, ({ dayClose }) => {
      if (dayClose?.difference !== 0) throw new Error(`${this.name} lacks ${dayClose?.difference} in the drawer.`);
      told();
    });
  }

  /** What should lie in the drawer, as Day Close shows it. */
  get drawer(): number {
    const { period, records } = this.#openPeriod;
    return periodTotals(period, 0, records).expected;
  }

  get #openPeriod() {
    const days = this.#days;
    const all = {
      ...{ sales: withTimes(this.#list("pos_completed_orders")), returns: withTimes(this.#list("pos_returns")) },
      ...{ cash: this.#list("pos_cash_txns"), expenses: this.#list("pos_expenses") },
    };
    const period = openPeriod(businessDays(days, this.#clock()), days.closes);
    return { period, records: ofCounter(all, this.name) };
  }

  /** Asks the server for a change. The cashier is told what has come of it at once, or when she recovers it. */
  async #ask(action: ShopAction, told: Unsure["told"]): Promise<string> {
    try {
      told(await this.#pc.ask("customer", { op: "submit", action }));
      return "";
    } catch (error) {
      const { code } = error as Refusal;
      if (code === "NO_ANSWER" && this.broken) return ", which is refused without the server";
      if (code !== "OUTCOME_UNKNOWN" || !this.broken) throw error;
      this.unsure = { action, told, day: this.#today, isOvertaken: false };
      return ", and gets no answer";
    }
  }

  async #recover(): Promise<void> {
    const { unsure } = this;
    if (!unsure) return;
    this.unsure = undefined;
    const answer = await this.#pc.ask("customer", { op: "retry" }).catch((error: unknown) => {
      // The totals of a close, or the date of a bill, can be others by now. Then she is told to look, and to send it again.
      if (!unsure.isOvertaken && unsure.day === this.#today) throw error;
    });
    if (answer) unsure.told(answer);
  }

  /** Gives up the bill on credit whose answer doesn't come. Answers its number. */
  async giveUp(): Promise<string> {
    await this.#pc.ask("customer", { op: "withdraw" });
    const { action } = this.unsure ?? {};
    this.unsure = undefined;
    return action?.kind === "credit" ? action.order.id : "";
  }

  get records(): ShownRecords {
    const bills = this.#list("pos_completed_orders").map((bill) => ({ counterId: this.name, ...bill }));
    return { bills, variants: this.#list("pos_variants"), ledger: this.#list("pos_ledger_txns") };
  }

  get #today(): string {
    return businessDays(this.#days, this.#clock()).today;
  }

  get #days() {
    const openDay = JSON.parse(this.#pc.database.get("pos_business_day") ?? "null") as string | undefined;
    return { openDay, closes: this.#list("pos_day_closes"), lastBillDay: undefined };
  }

  #list<Key extends ListKey>(key: Key): StoredLists[Key][] {
    return JSON.parse(this.#pc.database.get<string>(key) ?? "[]");
  }
}

const cartLine = ({ article, place, quantity, price }: SoldLine): CartLine => ({
  ...{ cartId: lineId(article, place), productId: article, name: `Article ${article}`, sku: `A${article}` },
  ...{ quantity, price, fromGodown: place === "godown" },
});

export const lineId = (article: number, place: string): string => `${article}-${place}`;
