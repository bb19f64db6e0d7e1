import { useLayoutEffect } from "react";
import { createRoot } from "react-dom/client";
import { importProducts, productImportFields } from "../frontend/catalogue";
import { OrdersProvider, useOrders } from "../frontend/core/providers/orders";
import { StockMovesProvider, useStockMoves } from "../frontend/core/providers/stockMoves";
import { connectStore, preloadAll } from "../frontend/core/store/loadStore";
import { inTurn, performEvent } from "../frontend/core/store/performEvent";
import { patchItemsAsync } from "../frontend/core/store/rowPatches";
import { sharedRows } from "../frontend/core/store/storeClient";
import { useStoredList } from "../frontend/core/store/storedState";
import { READY_MADE_LABELS } from "../frontend/labels";
import { printMultipleProductLabels } from "../frontend/labels/jobs/printLabels";
import { completeHere } from "../frontend/stock/audit/completion/completeHere";
import { SALES_KEY } from "../shared/day/salesWindow";
import { removeTakenCounts } from "../shared/events/stockAuditCounts";
import { matchColumns } from "../shared/import/matchColumns";
import { sharedKeys } from "../shared/records/storageKeys";

type Kind = "sale" | "variant";

/** Milliseconds: of the whole import, of each sale that was saved meanwhile, and the longest time without an answer to a key. */
interface ImportTimes {
  whole: number;
  sales: number[];
  longestTask: number;
}

declare global {
  interface Window {
    /** Writes one record so many times: how long each took until it was drawn, and the longest text parsed meanwhile. */
    bench(kind: Kind, writes: number): Promise<{ times: number[]; parsed: number }>;
    /** The milliseconds from the settings, which the sign-in needs, until the sale screen's lists were read. */
    firstRead: number;
    /** Takes a spreadsheet of so many new products without barcodes into the catalogue, while somebody sells. */
    importRows(count: number): Promise<ImportTimes>;
    /** Makes an audit the stock of the shop, and removes its counts, while somebody sells. */
    completeAudit(auditId: string): Promise<Omit<ImportTimes, "longestTask">>;
    /** Prints so many labels of each of so many articles. */
    printLabels(articles: number, copies: number): Promise<Omit<ImportTimes, "sales">>;
  }
}

/** While something long is written, somebody sells: how long each sale took. */
async function sellDuring(work: Promise<unknown>): Promise<number[]> {
  let isOver = false;
  const end = work.finally(() => {
    isOver = true;
  });
  const sales: number[] = [];
  while (!isOver) {
    const asked = performance.now();
    await inTurn(() => write("sale", `meanwhile-${sales.length}`));
    sales.push(performance.now() - asked);
    await new Promise((next) => setTimeout(next, BETWEEN_SALES));
  }
  await end;
  return sales;
}

const BETWEEN_SALES = 300;

let drawn = (_marks: string) => {};

/** A screen over all the large lists; it shows the last written record. */
function Screen() {
  const { completedOrders } = useOrders();
  const { moves } = useStockMoves();
  const variants = useStoredList("pos_variants");
  const marks = `${completedOrders[0]?.customerName} ${variants[0]?.attributes?.size}`;
  useLayoutEffect(() => drawn(marks), [marks]);
  return (
    <p>
      {completedOrders.length} {moves.length} {variants.length} {marks}
    </p>
  );
}

async function write(kind: Kind, mark: string): Promise<void> {
  const [sale] = sharedRows(SALES_KEY);
  const [variant] = sharedRows("pos_variants");
  if (!sale || !variant) throw new Error("The shop is empty.");
  if (kind === "sale") await patchItemsAsync({ [SALES_KEY]: { upsert: [{ ...sale, customerName: mark }] } });
  else await patchItemsAsync({ pos_variants: { upsert: [{ ...variant, attributes: { size: mark } }] } });
}

const painted = () => new Promise((done) => requestAnimationFrame(() => setTimeout(done)));

/** Watches how long the page gives no answer to a key. */
function followTasks() {
  let longest = 0;
  const observer = new PerformanceObserver((seen) => {
    for (const { duration } of seen.getEntries()) longest = Math.max(longest, duration);
  });
  observer.observe({ type: "longtask" });
  return {
    async longest(): Promise<number> {
      await painted();
      observer.disconnect();
      return longest;
    },
  };
}

async function bench(kind: Kind, writes: number) {
  // After its start a page parses the lists that nobody has read yet, a piece at a time. No written record asks for that.
  for (const key of sharedKeys("first", "later", "later, beside its own")) sharedRows(key);
  const parse = JSON.parse;
  let parsed = 0;
  JSON.parse = (text, reviver) => {
    parsed = Math.max(parsed, text.length);
    return parse(text, reviver);
  };
  const times: number[] = [];
  for (let run = 0; run < writes; run += 1) {
    const mark = `${kind}-${run}`;
    const start = performance.now();
    const shown = new Promise<void>((done) => {
      drawn = (marks) => {
        if (marks.includes(mark)) done();
      };
    });
    await write(kind, mark);
    await shown;
    await painted();
    times.push(performance.now() - start);
  }
  JSON.parse = parse;
  return { times, parsed };
}

window.importRows = async (count) => {
  const rows = Array.from({ length: count }, (_, place) => ({
    Name: `Spreadsheet soap ${place}`,
    Category: "Soap",
    "Sale Price": "120",
    "Stock Qty": "12",
  }));
  const mapping = matchColumns(Object.keys(rows[0] ?? {}), productImportFields("grocery"));
  const tasks = followTasks();
  const start = performance.now();
  const sales = await sellDuring(
    importProducts({
      rows,
      mapping,
      businessTypeId: "grocery",
      userName: "Sana Malik",
      now: new Date(),
    }),
  );
  const whole = performance.now() - start;
  return { whole, sales, longestTask: await tasks.longest() };
};

window.completeAudit = async (auditId) => {
  for (const key of ["pos_stock_audits", "pos_unsaved_counts", "pos_variants"] as const) sharedRows(key);
  let whole = 0;
  const start = performance.now();
  const completing = completeHere({ auditId, user: "Amina Khan" }).then(async () => {
    whole = performance.now() - start;
    while (await performEvent(removeTakenCounts, undefined));
  });
  return { sales: await sellDuring(completing), whole };
};

window.printLabels = async (articles, copies) => {
  const template = READY_MADE_LABELS.find(({ id }) => id === "t-50x38");
  if (!template) throw new Error("The label design is gone.");
  const goods = sharedRows("pos_variants").slice(0, articles);
  const items = goods.map(({ barcode, sku, price }) => ({
    product: { name: `Tea ${barcode}`, barcode, sku, price, size: "", color: "", brand: "", productBrand: "" },
    qty: copies,
  }));
  const tasks = followTasks();
  const start = performance.now();
  const outcome = await printMultipleProductLabels(template, items, "Karachi Corner Store");
  if (outcome !== "printed") throw new Error(`The labels were not printed: ${outcome}.`);
  return { whole: performance.now() - start, longestTask: await tasks.longest() };
};

await connectStore();
let settingsCame = 0;
await preloadAll("full", () => {
  settingsCame = performance.now();
});
for (const key of ["pos_products", "pos_variants", "pos_completed_orders"] as const) sharedRows(key);
window.firstRead = performance.now() - settingsCame;
const root = document.getElementById("root");
if (!root) throw new Error("The page has no root element.");
drawn = () => {
  if (sharedRows(SALES_KEY).length > 0) window.bench = bench;
};
createRoot(root).render(
  <OrdersProvider>
    <StockMovesProvider>
      <Screen />
    </StockMovesProvider>
  </OrdersProvider>,
);
