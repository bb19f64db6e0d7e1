import { execFileSync } from "node:child_process";
import { readFileSync } from "node:fs";
import { setTimeout as pause } from "node:timers/promises";
import { MAIN_COUNTER } from "../host/shopServer/counters/shopCounters";
import { programProcess } from "../host/shopServer/program/askProgram";
import { quantile, reportLimit } from "./measure";
import { addProducts, cashSale, listen, openShopServer, type SmallCounter } from "./shopServer";

const COUNTERS = 20;
const SECONDS = 30;
const PRODUCTS = 20_000;
const PORT = 18_643;

/** When a product was sold last: another counter that shows its new stock is as late as this was long ago. */
type LastSales = Map<string, { at: number; by: string }>;

/** 20 counters sell at once, a bill a second each, and all of them follow the stock. */
export async function measureCounters(): Promise<void> {
  const server = await openShopServer(PORT);
  try {
    await addProducts(await server.pair(MAIN_COUNTER), PRODUCTS);
    const counters: SmallCounter[] = [];
    for (let number = 1; number <= COUNTERS; number++) counters.push(await server.pair(`Counter ${number}`));

    const sales: LastSales = new Map();
    const accepted: number[] = [];
    const shown: number[] = [];
    const followers = await Promise.all(counters.map((counter) => follow(counter, sales, shown)));
    await Promise.all(counters.map((counter) => sellForAWhile(counter, sales, accepted)));
    await pause(500);
    for (const follower of followers) follower.terminate();

    reportLimit("a bill at the shop server, 95 %", quantile(accepted, 0.95), 50, "ms", `${accepted.length} bills`);
    reportLimit("stock shown at another counter, 95 %", quantile(shown, 0.95), 1_000, "ms", `${COUNTERS} counters`);
    const pid = programProcess(server.place)?.pid ?? 0;
    reportLimit("memory of the shop server", memoryOfAll(pid, server.database), 600, "MB", "with its database");
  } finally {
    await server.close();
  }
}

async function sellForAWhile(counter: SmallCounter, sales: LastSales, accepted: number[]): Promise<void> {
  await pause(Math.random() * 1_000);
  for (let number = 1; number <= SECONDS; number++) {
    const ids = Array.from({ length: 3 }, () => 1 + Math.floor(Math.random() * PRODUCTS));
    const order = cashSale(counter, number, ids);
    const start = performance.now();
    const { results } = await counter.connection.ask("done", { items: [{ kind: "sale", order }] });
    const end = performance.now();
    if (!results[0]?.ok) throw new Error(results[0]?.error);
    accepted.push(end - start);
    for (const id of ids) sales.set(String(id), { at: end, by: counter.name });
    await pause(Math.max(0, 1_000 - (end - start)));
  }
}

/** Asks for what is new after each signal, as a counter's mirror does. */
async function follow(counter: SmallCounter, sales: LastSales, shown: number[]) {
  const { connection, name } = counter;
  const after = { ...(await connection.ask("counterState", {})).revisions };
  let asking = Promise.resolve();
  const read = async () => {
    for (const part of ["shop", "history"] as const) {
      const page = await connection.ask("feed", { part, after: after[part] });
      after[part] = page.revision;
      const now = performance.now();
      for (const { key, id } of page.rows) {
        const sale = key === "pos_variants" && id ? sales.get(id) : undefined;
        if (sale && sale.by !== name) shown.push(now - sale.at);
      }
    }
  };
  return listen(counter, () => {
    asking = asking.then(read);
  });
}

/** Megabytes of a process and of all that it has started; what they share counts once. */
function memoryOfAll(pid: number, database: string): number {
  const rows = execFileSync("ps", ["-e", "-o", "pid=,ppid=,args="], { encoding: "utf8" }).split("\n");
  const all = rows.map((row) => /^\s*(\d+)\s+(\d+)\s+(.*)$/.exec(row) ?? []);
  // The database is started by a program of its own, which has ended.
  const pids = new Set([pid]);
  for (const [, id, , args = ""] of all) if (args.includes(`-D ${database}`)) pids.add(Number(id));
  for (const [, id, parent] of all) if (pids.has(Number(parent))) pids.add(Number(id));
  const share = (id: number) => Number(/^Pss:\s+(\d+)/m.exec(readFileSync(`/proc/${id}/smaps_rollup`, "utf8"))?.[1]);
  return [...pids].reduce((sum, id) => sum + share(id), 0) / 1024;
}
