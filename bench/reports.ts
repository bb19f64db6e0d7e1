/*
 * Times the report questions that a worker thread answers from the shop's file, while an interval
 * on the main thread keeps saving sales through a shop opened here. Questions go out one at a
 * time, because an answer is taken to be the next message that arrives. The interval leaves the
 * slowest save and the highest memory in shared variables, which are reported once the questions
 * are over. Then the interval, the worker and the shop are ended in that order.
 */
import { resolve } from "node:path";
import { Worker } from "node:worker_threads";
import { openShopDatabase } from "../host/database/open";
import type { Answer, Question } from "../host/reports/figureQuestions";
import type { FigureName } from "../shared/bridge/figureMethods";
import { localDay } from "../shared/day/businessDay";
import type { ReportPeriod } from "../shared/reports/reportFile";
import { REPORT_OPTIONS } from "../shared/reports/reportOptions";
import { LARGE, NOW } from "./madeUpShop";
import { reportLimit, timed } from "./measure";
import { saleChanges } from "./saving";

const TODAY = localDay(NOW);
const EVER = { from: "", to: "" };
const MONTH = { from: "2026-02-01", to: "2026-02-28" };
const TABS: FigureName[] = ["overview", "categories", "expenses", "purchases", "sizes", "inventory", "reportChoices"];
const MEGABYTE = 1024 * 1024;

/** What the reports take of a shop's whole history, while a cashier goes on selling on the same PC. */
export async function measureReports(folder: string): Promise<void> {
  const shop = openShopDatabase(folder, { clock: () => NOW });
  const worker = new Worker(resolve("dist/host/figureWorker.js"), { workerData: shop.file });
  const memory = { before: process.memoryUsage().rss, most: 0 };
  let slowestSale = 0;
  let questions = 0;
  // Far above the runs that measureSaving counts: the first bill here is number LARGE.sales +
  // 100,010, while its 400 runs reach LARGE.sales + 4,000.
  let sales = 10_000;

  /** A sale every half a second, as in a busy shop. */
  const cashier = setInterval(() => {
    // Made before the clock starts, so that only the patch itself is timed.
    const changes = saleChanges(shop, LARGE, sales++);
    slowestSale = Math.max(
      slowestSale,
      timed(() => shop.patch(changes)),
    );
    // The memory is that of the whole process, so it includes the worker thread.
    memory.most = Math.max(memory.most, process.memoryUsage().rss);
  }, 500);

  function ask(name: FigureName, asked: object): Promise<number> {
    questions += 1;
    worker.postMessage({ number: questions, now: NOW, name, asked } satisfies Question);
    const start = performance.now();
    return new Promise((resolve, reject) => {
      // The answer's number is not compared, so a second question must wait until this promise has
      // settled.
      worker.once("message", (answer: Answer) => {
        if ("value" in answer) resolve(performance.now() - start);
        else reject(new Error(`${name}: ${JSON.stringify(answer)}`));
      });
    });
  }

  async function slowest(period: ReportPeriod): Promise<[time: number, name: string]> {
    const times: [number, string][] = [];
    for (const name of TABS) times.push([await ask(name, period), name]);
    for (const { name } of REPORT_OPTIONS) {
      times.push([await ask("report", { ...period, name, page: 1, pageSize: 25 }), name]);
    }
    return times.reduce((a, b) => (a[0] > b[0] ? a : b));
  }

  // The worker was only just created, so this first answer includes the start of its thread.
  reportLimit("The dashboard's figures, with their thread", await ask("dashboard", { today: TODAY }), 500, "ms");
  reportLimit("  from then on", await ask("dashboard", { today: TODAY }), 200, "ms");
  const [month, slowMonth] = await slowest(MONTH);
  reportLimit("The slowest report of a month", month, 1_000, "ms", slowMonth);
  const [ever, slowEver] = await slowest(EVER);
  reportLimit("The slowest report of all time", ever, 5_000, "ms", slowEver);
  reportLimit("  a sale that is saved meanwhile", slowestSale, 100, "ms", "the slowest");
  reportLimit("  memory that they take", (memory.most - memory.before) / MEGABYTE, 700, "MB");
  // Stopped before the shop closes, or the next tick would patch a closed database.
  clearInterval(cashier);
  await worker.terminate();
  shop.close();
}
