/*
 * Loads a large shop into a running server, pairs a new counter with it, and times sales at that
 * counter while it still fetches the shop's history. The server must be stopped for the move and
 * running again before the counter starts and pairs. Later sales take turns with refresh requests,
 * so their waiting times show what the copying costs the seller.
 */
import { randomUUID } from "node:crypto";
import { join } from "node:path";
import { setTimeout as pause } from "node:timers/promises";
import { SYSTEM } from "../host/database/activity/activityRules";
import { MAIN_COUNTER } from "../host/shopServer/counters/shopCounters";
import { MOVED_LISTS } from "../host/shopServer/moving/movedLists";
import { askPanel } from "../host/shopServer/program/askProgram";
import { report, reportLimit } from "./measure";
import { cashSale, openShopServer, type SmallCounter } from "./shopServer";
import { WholeCounter } from "./wholeCounter";

const PORT = 18_646;

/** How soon a new PC sells in a shop with years of sales, and how long a sale waits while they come in. */
export async function measureNewCounter(folder: string): Promise<void> {
  const server = await openShopServer(PORT);
  const counter = new WholeCounter("Counter 1");
  try {
    await askPanel(server.place, "server", { op: "stop" });
    await askPanel(server.place, "moving", {
      ...{ op: "move", id: randomUUID(), counter: MAIN_COUNTER, lists: MOVED_LISTS },
      ...{ file: join(folder, "pos.db"), pictures: join(folder, "media"), values: {}, accounts: [], by: SYSTEM },
    });
    await askPanel(server.place, "server", { op: "start" });
    await counter.start();

    // The clock starts before the pairing, so the 60 s cover pairing and the first sale together,
    // but not the move of the shop.
    const start = performance.now();
    await counter.pair(`https://127.0.0.1:${PORT}`, server.place);
    let number = 0;
    const sell = async () => {
      number += 1;
      const order = cashSale({ name: counter.username, prefix: "INV-2-" } as SmallCounter, number, [number]);
      const began = performance.now();
      await counter.patch({ pos_completed_orders: { upsert: [order], front: true } });
      return performance.now() - began;
    };
    await sell();
    reportLimit("a new counter sells", (performance.now() - start) / 1000, 60, "s", "20,000 products");

    const waits: number[] = [];
    const isCopying = async () => (await counter.ask<{ more: boolean }>("customer", { op: "refresh" })).more;
    // One refresh runs at a time, and a sale is made at least about once a second beside it.
    // `undefined` means that the pause won and the same refresh is still awaited; `true` asks for
    // the next one. A refresh of 2.5 s thus sees about two sales before its answer and one after
    // it.
    for (let copying = isCopying(); ; ) {
      const more = await Promise.race([copying, pause(1_000, undefined)]);
      // The sale comes before the check for the end, so `waits` has an entry even if the first
      // refresh brings everything.
      waits.push(await sell());
      if (more === false) break;
      if (more) copying = isCopying();
    }
    const whole = `${((performance.now() - start) / 1000).toFixed(0)} s`;
    report("all its history is there", whole, "any time: it sells meanwhile, as below");
    reportLimit("a sale meanwhile waits at most", Math.max(...waits), 500, "ms", `${waits.length} sales`);
  } finally {
    await counter.remove();
    await server.close();
  }
}
