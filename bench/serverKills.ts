/*
 * Kills the shop server again and again while counters sell to it, then compares what the server
 * holds with what the counters were told. Each counter loops on its own and writes its confirmed
 * orders into one shared map. When the kills are over, a flag lets the loops finish their current
 * sale, and only then are all records read through the main counter. Lost or unexpected bills and
 * a wrong stock become lines of text, which are reported and make the run fail.
 */
import { readFileSync } from "node:fs";
import { join } from "node:path";
import { setTimeout as pause } from "node:timers/promises";
import { MAIN_COUNTER } from "../host/shopServer/counters/shopCounters";
import { askPanel, programProcess } from "../host/shopServer/program/askProgram";
import type { SaleOrder } from "../shared/records/sale";
import { report } from "./measure";
import { addProducts, allRecords, cashSale, openShopServer, type SmallCounter } from "./shopServer";

const PORT = 18_644;
const COUNTERS = 10;
const PRODUCTS = 50;
/**
 * In whole units, and it must agree with the openingStockMilli of newPack: 1,000,000 thousandths
 * are 1,000.
 */
const OPENING_STOCK = 1_000;

/**
 * Ends the shop server at random moments while ten counters sell, and looks for what is missing. A counter sends a sale
 * again until it is confirmed, as every counter does.
 */
export async function killServer(kills = 300): Promise<void> {
  const server = await openShopServer(PORT);
  try {
    // Pairing signs this counter in as the owner. It adds the products and later reads the
    // records, but does not sell.
    const main = await server.pair(MAIN_COUNTER);
    await addProducts(main, PRODUCTS);
    const counters: SmallCounter[] = [];
    for (let number = 1; number <= COUNTERS; number++) counters.push(await server.pair(`Counter ${number}`));

    const confirmed = new Map<string, SaleOrder>();
    let isOver = false;
    const selling = counters.map((counter) => sellUntil(counter, () => isOver, confirmed));
    for (let kill = 1; kill <= kills; kill++) {
      // Between 50 and 750 ms, so that the kills fall at different points of a sale.
      await pause(50 + Math.random() * 700);
      // Asked for anew each time, since the process of the last round is gone.
      const child = programProcess(server.place);
      // Listens before the signal is sent, so that the exit cannot be missed.
      const ended = new Promise((resolve) => child?.once("exit", resolve));
      child?.kill("SIGKILL");
      await ended;
      // Every other time the database goes as well, as in a power cut.
      if (kill % 2 === 0) killDatabase(server.database);
      // The host starts it again with its next question.
      while ((await askPanel(server.place, "server", { op: "status" })).phase !== "running") await pause(20);
    }
    isOver = true;
    // A counter looks at the flag only between two sales, so every order it has sent is confirmed
    // by now. A bill that is still unknown to the map is therefore a real problem.
    await Promise.all(selling);
    const problems = await look(main, confirmed);
    report(
      `${kills} kills of the shop server`,
      `${confirmed.size} bills, ${problems.length} lost or doubled`,
      "none",
      problems.length > 0,
    );
    for (const problem of problems.slice(0, 10)) console.log(`  ${problem}`);
    // Sets the code without leaving at once, so that the server is still closed below.
    if (problems.length > 0) process.exitCode = 1;
  } finally {
    await server.close();
  }
}

function killDatabase(folder: string): void {
  // PostgreSQL writes the process id of its main process on the first line of this file.
  const [pid] = readFileSync(join(folder, "postmaster.pid"), "utf8").split("\n");
  process.kill(Number(pid), "SIGKILL");
}

async function sellUntil(
  counter: SmallCounter,
  isOver: () => boolean,
  confirmed: Map<string, SaleOrder>,
): Promise<void> {
  for (let number = 1; !isOver(); number++) {
    // One piece of a random item from 1 to 50. The order is made once per number and sent
    // unchanged at each attempt, so that its id and fingerprint stay the same.
    const order = cashSale(counter, number, [1 + Math.floor(Math.random() * PRODUCTS)]);
    // Tells two failures apart. A failed request gives false and is tried again, while a refusal
    // by the server throws: the second handler does not catch what the first one throws, so the
    // whole run ends.
    const isTaken = () =>
      counter.connection.ask("done", { items: [{ kind: "sale", order }] }).then(
        ({ results }) => {
          if (!results[0]?.ok) throw new Error(results[0]?.error);
          return true;
        },
        () => false,
      );
    while (!(await isTaken())) await pause(50);
    confirmed.set(order.id, order);
  }
}

/** Every confirmed bill is there once, and the stock is what they have left of it. */
async function look(counter: SmallCounter, confirmed: ReadonlyMap<string, SaleOrder>): Promise<string[]> {
  // Bills are kept by id, so a bill taken twice shows in the stock instead: one piece sold once
  // leaves 999, but 998 if it was taken off twice.
  const bills = new Map<string, SaleOrder>();
  const stock = new Map<string, number>();
  const moved = new Map<string, number>();
  for await (const { key, id, record } of allRecords(counter)) {
    if (key === "pos_completed_orders") bills.set(id, record);
    if (key === "pos_variants") stock.set(id, record.stock);
    // Adds up the signed quantities of each item. The sum has to equal the stock that is left, so
    // the opening stock must be among the moves.
    if (key === "pos_stock_moves")
      moved.set(String(record.productId), (moved.get(String(record.productId)) ?? 0) + record.qty);
  }
  const sold = new Map<string, number>();
  for (const { items } of bills.values()) {
    for (const { productId, quantity } of items) {
      sold.set(String(productId), (sold.get(String(productId)) ?? 0) + quantity);
    }
  }
  // Looks both ways between the confirmed orders and the stored bills, then checks each item
  // against its sales and its moves.
  return [
    ...[...confirmed.keys()].filter((id) => !bills.has(id)).map((id) => `${id} was confirmed and is lost.`),
    ...[...bills.keys()].filter((id) => !confirmed.has(id)).map((id) => `${id} was never confirmed.`),
    ...[...stock]
      .filter(([id, left]) => left !== OPENING_STOCK - (sold.get(id) ?? 0) || moved.get(id) !== left)
      .map(([id, left]) => `Item ${id}: ${left} left after ${sold.get(id)} sold, its moves make ${moved.get(id)}.`),
  ];
}
