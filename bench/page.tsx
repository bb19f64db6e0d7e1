import { useLayoutEffect } from "react";
import { createRoot } from "react-dom/client";
import { importProducts, productImportFields } from "../frontend/catalogue";
import { OrdersProvider, useOrders } from "../frontend/core/providers/orders";
import { StockMovesProvider, useStockMoves } from "../frontend/core/providers/stockMoves";
import { connectStore, preloadAll } from "../frontend/core/store/loadStore";
import { patchItemsAsync } from "../frontend/core/store/rowPatches";
import { sharedRows } from "../frontend/core/store/storeClient";
import { useStoredList } from "../frontend/core/store/storedState";
import { SALES_KEY } from "../shared/day/salesWindow";
import { matchColumns } from "../shared/import/matchColumns";

type Kind = "sale" | "variant";

declare global {
  interface Window {
    /** Writes one record so many times: how long each took until it was drawn, and the longest text parsed meanwhile. */
    bench(kind: Kind, writes: number): Promise<{ times: number[]; parsed: number }>;
    /** The milliseconds that the first reading of the sale screen's lists took. */
    firstRead: number;
    /** Takes a spreadsheet of so many new products without barcodes into the catalogue, and answers the milliseconds. */
    importRows(count: number): Promise<number>;
  }
}

let drawn = (_marks: string) => {};

/** A screen over all the large lists; it shows the last written record. */
function Screen() {
  const { completedOrders } = useOrders();
  const { moves } = useStockMoves();
  const [variants] = useStoredList("pos_variants");
  const marks = `${completedOrders[0]?.cashier} ${variants[0]?.attributes?.size}`;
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
  if (kind === "sale") await patchItemsAsync({ [SALES_KEY]: { upsert: [{ ...sale, cashier: mark }] } });
  else await patchItemsAsync({ pos_variants: { upsert: [{ ...variant, attributes: { size: mark } }] } });
}

const painted = () => new Promise((done) => requestAnimationFrame(() => setTimeout(done)));

async function bench(kind: Kind, writes: number) {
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
  const start = performance.now();
  await importProducts({ rows, mapping, businessTypeId: "grocery", userName: "Sana Malik", now: new Date() });
  return performance.now() - start;
};

await connectStore();
await preloadAll();
const loaded = performance.now();
for (const key of ["pos_products", "pos_variants", "pos_completed_orders"] as const) sharedRows(key);
window.firstRead = performance.now() - loaded;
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
