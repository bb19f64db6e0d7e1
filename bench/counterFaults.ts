/*
 * Lets five counters sell through lines that can be broken, strikes at random at the lines, the
 * counters, the server and its database, and then compares all stores. Each till has a loop of its
 * own in sellUntil, which notes in a shared Told what its cashier heard, while breakCounters
 * causes one fault after the other. When the faults are over, the loops end, the lines are mended
 * and the waiting sales go out. Only then does look read the server and each counter's store and
 * turn every difference into a sentence.
 */
import { readFileSync } from "node:fs";
import { join } from "node:path";
import { setTimeout as pause } from "node:timers/promises";
import { type Break, type Line, openLine } from "../host/counter/testLine";
import { MAIN_COUNTER } from "../host/shopServer/counters/shopCounters";
import { askPanel, programProcess } from "../host/shopServer/program/askProgram";
import type { CounterSyncState } from "../shared/bridge/counterChannel";
import type { ShopAnswer } from "../shared/bridge/shopCommands";
import type { SaleOrder } from "../shared/records/sale";
import { report } from "./measure";
import { addProducts, allRecords, cashSale, openShopServer, type SmallCounter } from "./shopServer";
import { WholeCounter } from "./wholeCounter";

const PORT = 18_645;
const COUNTERS = 5;
const PRODUCTS = 50;
const BREAKS: readonly Break[] = ["cut", "silent", "lost answers"];
/**
 * Milliseconds the counters may take to send everything once their lines are mended.
 */
const BACK_LIMIT = 10_000;

type Server = Awaited<ReturnType<typeof openShopServer>>;

interface Till {
  counter: WholeCounter;
  line: Line;
  /** Begins the numbers of its bills. */
  prefix: string;
}

/** What the cashiers were told: a bill that is in neither may be there or not, for its counter was killed meanwhile. */
interface Told {
  /**
   * The name in by is compared later with the counterId of the server's bill.
   */
  saved: Map<string, { by: string; order: SaleOrder }>;
  refused: Set<string>;
}

/**
 * Counters sell for cash and on credit while their lines break, answers get lost, and they and the server are killed. At
 * the end every PC must tell the same, and nothing else than its cashier was told.
 */
export async function breakCounters(faults = 1_000): Promise<void> {
  const server = await openShopServer(PORT);
  const tills: Till[] = [];
  try {
    const main = await server.pair(MAIN_COUNTER);
    await addProducts(main, PRODUCTS);
    const customerId = await addCustomer(main);
    for (let number = 1; number <= COUNTERS; number++) tills.push(await openTill(`Counter ${number}`, server));

    const told: Told = { saved: new Map(), refused: new Set() };
    let isOver = false;
    // The loops get a function instead of the value, so that they see the change of isOver while
    // they run.
    const selling = tills.map((till) => sellUntil(till, () => isOver, told, customerId));
    for (let fault = 1; fault <= faults; fault++) {
      await pause(Math.random() * 300);
      await breakSomething(tills, server);
    }
    // The order matters: the cashiers stop first, then all waiting sales are sent, then the
    // counters end, and their stores are compared while the server still runs for the main
    // counter's questions.
    isOver = true;
    await Promise.all(selling);
    const back = await untilSent(tills);
    for (const { counter } of tills) await counter.kill("SIGTERM");
    const problems = await look(main, tills, told);
    const bills = `${told.saved.size} bills, ${problems.length} problems; all sent ${(back / 1000).toFixed(1)} s after the last`;
    // A slow return marks the line as bad too, but the exit code depends on problems alone.
    report(`${faults} faults among ${COUNTERS} counters`, bills, "none", problems.length > 0 || back > BACK_LIMIT);
    for (const problem of problems.slice(0, 20)) console.log(`  ${problem}`);
    if (problems.length > 0) process.exitCode = 1;
  } finally {
    for (const { counter, line } of tills) {
      line.close();
      await counter.remove();
    }
    await server.close();
  }
}

async function openTill(name: string, server: Server): Promise<Till> {
  const line = await openLine(PORT);
  const counter = new WholeCounter(name);
  await counter.start();
  // The counter gets the port of the line and not the server's, so that its traffic passes through
  // what breakSomething can break.
  await counter.pair(`https://127.0.0.1:${line.port}`, server.place);
  const prefix = counter.readStore((database) => database.get<string>("invoice_prefix") ?? "");
  return { counter, line, prefix };
}

async function addCustomer({ connection }: SmallCounter): Promise<string> {
  const action = {
    ...{ kind: "profile" as const, localId: null, expectedRevision: null },
    profile: { name: "Aslam", phone: "" },
    opening: { amount: 0, side: "due" as const, date: "" },
  };
  const command = { to: "customer" as const, request: { op: "submit" as const, action } };
  const { answer } = await connection.ask("command", { requestId: "customer-1", command });
  return answer.customerId ?? "";
}

async function breakSomething(tills: readonly Till[], server: Server): Promise<void> {
  const till = tills[Math.floor(Math.random() * tills.length)] as Till;
  const choice = Math.random();
  // Three quarters of the faults break a line, 15 % kill a counter and 10 % the server, half of
  // these with its database. Of 1,000 faults that is about 750, 150 and 100, the database being
  // killed in some 50.
  if (choice < 0.75) {
    till.line.break(BREAKS[Math.floor(Math.random() * BREAKS.length)] as Break);
    // Nobody waits for the mending, so further faults strike while this line is still down, for up
    // to 3 s.
    void pause(Math.random() * 3_000).then(() => till.line.mend());
    return;
  }
  if (choice < 0.9) {
    // Awaited, unlike a broken line: the next fault comes after the counter has started again. A
    // sign-in that fails is passed over, so that it doesn't end the whole run.
    await till.counter.kill();
    await till.counter.start();
    await till.counter.signIn().catch(() => undefined);
    return;
  }
  const child = programProcess(server.place);
  child?.kill("SIGKILL");
  // PostgreSQL writes the id of its main process into the first line of postmaster.pid.
  if (choice > 0.95)
    process.kill(Number(readFileSync(join(server.database, "postmaster.pid"), "utf8").split("\n")[0]), "SIGKILL");
  await pause(50);
  // A question that fails counts as not running yet. There is no time limit, so a server that
  // stays away holds the run here.
  while ((await askPanel(server.place, "server", { op: "status" }).catch(() => undefined))?.phase !== "running") {
    await pause(20);
  }
}

async function sellUntil({ counter, prefix }: Till, isOver: () => boolean, told: Told, customerId: string) {
  // Each try takes a new number, also after one that a kill has cut off, so that a bill of unknown
  // fate isn't mixed up with a later one.
  for (let number = 1; !isOver(); number++) {
    const product = 1 + Math.floor(Math.random() * PRODUCTS);
    const sale = cashSale({ name: counter.username, prefix } as SmallCounter, number, [product]);
    const isOnCredit = Math.random() < 0.3;
    try {
      const saved = isOnCredit ? await sellOnCredit(counter, sale, customerId, isOver) : await sell(counter, sale);
      // A sale that throws gets into neither collection, so look demands neither that it is there
      // nor that it is missing.
      if (saved) told.saved.set(sale.id, { by: counter.name, order: sale });
      else told.refused.add(sale.id);
    } catch {
      // The counter was killed in the middle of it.
    }
    await pause(Math.random() * 100);
  }
}

async function sell(counter: WholeCounter, order: SaleOrder): Promise<boolean> {
  // A patch that fails throws, so false is never answered here; sellUntil then records nothing.
  await counter.patch({ pos_completed_orders: { upsert: [order], front: true } });
  return true;
}

/** Answers whether it was saved; an interrupted one is recovered, as the cashier has to. */
async function sellOnCredit(counter: WholeCounter, sale: SaleOrder, customerId: string, isOver: () => boolean) {
  const khata = { previous: 0, paid: 0, onKhata: sale.total, balance: 0 };
  const order = { ...sale, paymentMethod: "Credit", customerId, khata };
  try {
    const { taxPolicy } = await counter.ask<{ taxPolicy: { revision: number } }>("customer", { op: "status" });
    const pricing = { policyRevision: taxPolicy.revision, taxEnabled: false, wholesale: false };
    await counter.ask("customer", { op: "submit", action: { kind: "credit", order, pricing } });
    return true;
  } catch (error) {
    // An error with a code leads to the recovery below. Any other goes up to sellUntil, and the
    // fate of the sale stays open.
    if (!(error instanceof Error && "code" in error)) throw error;
  }
  for (;;) {
    // Without a status the counter is asked again later. With one, nothing pending means that the
    // sale counts as refused. A pending one is retried until an answer names an order, and the
    // sale counts as saved if that is this very bill.
    const status = await counter.ask<{ pending: object | null }>("customer", { op: "status" }).catch(() => undefined);
    if (!status && isOver()) await pause(500);
    if (status && !status.pending) return false;
    const answer = status && (await counter.ask<ShopAnswer>("customer", { op: "retry" }).catch(() => undefined));
    if (answer?.order) return answer.order.id === sale.id;
    await pause(100);
  }
}

/** Milliseconds until every counter has told everything. */
async function untilSent(tills: readonly Till[]): Promise<number> {
  const start = performance.now();
  // All lines are mended before the first counter is asked, so that the later ones send while the
  // earlier ones are waited for.
  for (const { line } of tills) line.mend();
  for (const { counter } of tills) {
    for (;;) {
      const { pending, conflicts } = await counter.ask<CounterSyncState>("syncStatus");
      if (conflicts > 0) throw new Error(`${counter.name}: the server has refused ${conflicts} sales.`);
      if (pending === 0) break;
      await pause(50);
    }
  }
  // Taken before the pause, so that its 3 s don't count against BACK_LIMIT.
  const time = performance.now() - start;
  // What the others have sold comes back to each.
  await pause(3_000);
  return time;
}

/** What the server and all counters have, beside what the cashiers were told. */
async function look(counter: SmallCounter, tills: readonly Till[], told: Told): Promise<string[]> {
  const bills = new Map<string, SaleOrder & { counterId?: string }>();
  const stock = new Map<string, number>();
  const due = new Map<string, number>();
  for await (const { key, id, record } of allRecords(counter)) {
    if (key === "pos_completed_orders") bills.set(id, record);
    if (key === "pos_variants") stock.set(id, record.stock);
    if (key === "pos_ledger_txns") due.set(id, record.debit - record.credit);
  }
  // Counted from the server's bills and not from what the cashiers heard, so that a bill of
  // unknown fate accounts for its stock too. Every line counts as one piece: an item on three
  // bills must have 1,000 - 3 = 997 left.
  const sold = new Map<string, number>();
  for (const { items } of bills.values()) {
    for (const { productId } of items) sold.set(String(productId), (sold.get(String(productId)) ?? 0) + 1);
  }
  return [
    ...[...told.saved].filter(([id]) => !bills.has(id)).map(([id]) => `${id} was saved and is lost.`),
    ...[...told.refused].filter((id) => bills.has(id)).map((id) => `${id} was refused and is there.`),
    ...[...told.saved]
      .filter(([id, { by }]) => bills.has(id) && bills.get(id)?.counterId !== by)
      .map(([id, { by }]) => `${id} of ${by} lies in the drawer of ${bills.get(id)?.counterId}.`),
    ...[...stock]
      .filter(([id, left]) => left !== 1_000 - (sold.get(id) ?? 0))
      .map(([id, left]) => `Item ${id}: ${left} left after ${sold.get(id)} sold.`),
    ...tills.flatMap(({ counter }) =>
      counter.readStore((database) => {
        // Each counter must hold as many bills and account rows as the whole shop, not just its
        // own. SQL can't bind the name of a table, so that goes into the text, while the key is
        // bound.
        const count = (table: string, key: string) =>
          database.importConnection.prepare(`SELECT count(*) FROM ${table} WHERE source_key = ?`).pluck().get(key);
        const variants = JSON.parse(database.get("pos_variants") ?? "[]") as { id: number; stock: number }[];
        return [
          ...(count("sales", "pos_completed_orders") === bills.size ? [] : [`${counter.name} has other bills.`]),
          ...(count("ledger", "pos_ledger_txns") === due.size ? [] : [`${counter.name} has other accounts.`]),
          ...variants
            .filter(({ id, stock: left }) => left !== stock.get(String(id)))
            .map(({ id, stock: left }) => `${counter.name} shows ${left} of item ${id}, not ${stock.get(String(id))}.`),
        ];
      }),
    ),
  ];
}
