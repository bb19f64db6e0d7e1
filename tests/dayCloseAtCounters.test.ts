/*
 * Checks on a server PC and one counter that the cash counted by all closes equals the cash sold,
 * with no bill missed or counted twice. The module variables hold both PCs and the line between
 * them; openPcs fills them, and the three scenarios then use the same shop one after another.
 * Bills come partly through the screen and partly straight through the page's data interface,
 * which is quick enough to meet a close in progress. cashAt then compares the sum of the closes
 * with the sum of the bills.
 */
import type { Page } from "playwright-core";
import { expect, test } from "vitest";
import { type Line, openLine } from "../host/counter/testLine";
import { testPort } from "../host/shopServer/testPort";
import { nextBusinessDate } from "../shared/day/businessDay";
import { ofCounter } from "../shared/day/openPeriod";
import { withTimes } from "../shared/day/recordTime";
import type { SaleOrder } from "../shared/records/sale";
import { closeDay, closesAt } from "./helper/dayCloses";
import { atEnd } from "./helper/host";
import { open, press, sell, stored } from "./helper/screens";
import { addProduct, ask, cutNetwork, isCaughtUp, openCounter, openServer, submit } from "./helper/sharedShop";
import { openShop, type Shop } from "./helper/shop";

const SOAP = { barcode: "8961014001230", price: 140, stock: 500 };
const TEA = 10;
const COUNTER = "Counter 1";

let serverPc: Shop;
let owner: Page;
let counter: Page;
let line: Line;

/** Opens a shop with its server PC and one counter. */
async function openPcs(): Promise<void> {
  // The server listens on this port, but the counter is given the port of the line. That lets a
  // test disturb the counter's connection while the server runs on.
  const port = testPort();
  [serverPc, { page: counter }] = await Promise.all([
    openShop({ as: "admin", entries: { pos_tax_enabled: false } }),
    openShop({ isNew: true }),
  ]);
  owner = serverPc.page;
  await openServer(serverPc, `https://127.0.0.1:${port}`);
  await addProduct(owner, "Lux Soap", SOAP);
  const cashierSidebar = { "POS Sales": true, "Day Close": true };
  const settings = { cashierSidebar, cashierFeatures: { "Day Close:create": true } };
  // Without these rights the cashier at the counter could not open and close the day there.
  await submit(owner, { kind: "shopSettings", expectedRevision: null, settings });
  line = await openLine(port);
  atEnd(async () => line.close());
  await openCounter(counter, COUNTER, `https://127.0.0.1:${line.port}`, owner);
}

/**
 * Goes from the label up to its parent and looks for the amount inside it, so the same sum
 * elsewhere on the screen doesn't count.
 */
const cashIn = (rupees: number) =>
  counter.getByText("Cash in", { exact: true }).locator("..").getByText(`Rs. ${rupees}`);

/** Saves bills as a quick cashier does, who presses again when the day has just changed. */
function sellQuickly(page: Page, ids: readonly string[]): Promise<void> {
  return page.evaluate(
    async ([numbers, price]) => {
      const store = window.posData;
      for (const id of numbers) {
        // Tries the same bill until the store accepts it. The number and the fingerprint stay the
        // same in each try, while the day and the time are taken anew.
        for (let isSaved = false; !isSaved; ) {
          // Read in each try, since a close may have moved the day after the last one. A bill with
          // the old day would be refused again and again.
          const day = await store?.requestAsync({ op: "get", key: "pos_business_day" });
          // A failed read gives the text "null", so the parse yields null instead of throwing.
          const businessDate = JSON.parse((day?.ok && (day.value as string)) || "null");
          const item = { cartId: "1-", name: "Tea", quantity: 1, price };
          const bill = { id, items: [item], subtotal: price, discount: 0, tax: 0, total: price, cashier: "sana" };
          const paid = { paymentMethod: "Cash", status: "completed", checkoutFingerprint: `${document.baseURI} ${id}` };
          const order = JSON.stringify({ ...bill, ...paid, time: new Date().toISOString(), businessDate });
          const changes = { pos_completed_orders: { upsert: [order], front: true } };
          isSaved = (await store?.requestAsync({ op: "patch", changes, sets: {} }))?.ok === true;
        }
      }
    },
    [ids, TEA] as const,
  );
}

/** What all closes of a PC have counted, and what it has sold. */
async function cashAt(page: Page, counterId: string): Promise<{ closed: number; sold: number }> {
  // The server PC also holds the counter's bills, so they are narrowed to one counter before they
  // are summed.
  const { sales } = ofCounter(
    { sales: withTimes(await stored<SaleOrder[]>(page, "pos_completed_orders")), returns: [], cash: [], expenses: [] },
    counterId,
  );
  return {
    closed: (await closesAt(page)).reduce((sum, { totals }) => sum + totals.cashSales, 0),
    sold: sales.reduce((sum, { total }) => sum + total, 0),
  };
}

const isSent = (page: Page) => expect.poll(async () => (await ask(page, "syncStatus", {})).pending).toBe(0);

/** What is sold after a close whose answer was lost lies in the next one. */
async function loseAnswerToClose(): Promise<void> {
  await open(counter, "POS Sales");
  await sell(counter, SOAP.barcode);
  await open(counter, "Day Close");
  await counter.getByText("This PC alone").waitFor();
  await cashIn(SOAP.price).first().waitFor();
  await counter.getByText("Customer accounts use the shared shop server.").waitFor();
  await counter.getByLabel("Counted cash").fill(String(SOAP.price));
  const day = await stored<string>(counter, "pos_business_day");
  // Broken only after the screen has loaded its figures and the cash is filled in, so that the
  // close is what loses its answer.
  line.break("lost answers");
  await press(counter, "Close day");
  // The close has arrived at the server although the counter can't know it. The bills below are
  // saved in just that state.
  await expect.poll(() => stored(owner, "mc_counter_day_closes")).toHaveLength(1);
  await sellQuickly(counter, ["INV-2-71", "INV-2-72"]);
  const datesOf = async (page: Page) =>
    (await stored<SaleOrder[]>(page, "pos_completed_orders")).map(({ businessDate }) => businessDate);
  // The counter still dates the new bills with the old day, because it hasn't learned that the day
  // is closed.
  expect(await datesOf(counter)).toEqual([day, day, day]);
  await counter.getByText("not known yet").first().waitFor();

  line.mend();
  // Presses Recover if it is there and ignores a click that finds nothing. An unreachable server
  // answers "away", which is not null, so the poll goes on until the status itself says that
  // nothing is pending.
  const pending = async () => {
    await counter
      .getByRole("button", { name: /^Recover/ })
      .click({ timeout: 1_000 })
      .catch(() => undefined);
    const status = await ask(counter, "customer", { op: "status" }).catch(() => undefined);
    return status ? status.pending : "away";
  };
  await expect.poll(pending).toBeNull();
  const next = nextBusinessDate(day);
  // Newest first: the two teas have moved to the next day on both PCs, while the soap stays in the
  // day that was closed.
  for (const page of [counter, owner]) await expect.poll(() => datesOf(page)).toEqual([next, next, day]);
  // The page doesn't know yet what was sold past it.
  await counter.reload();
  await open(counter, "Day Close");
  await cashIn(2 * TEA)
    .first()
    .waitFor();
  await closeDay(counter, COUNTER);
  expect((await closesAt(counter)).map(({ totals }) => totals.cashSales)).toEqual([2 * TEA, SOAP.price]);
}

/** What is sold in the very moment of a close lies in that one or the next, on both PCs. */
async function sellWhileClosing(): Promise<void> {
  // The clock's last digits make the numbers differ from those of earlier bills. With round and
  // place added, a prefix INV-2-12345 gives INV-2-1234534 for the fourth bill of round 3.
  const pcs = [
    { page: counter, name: COUNTER, prefix: `INV-2-${Date.now() % 100_000}` },
    { page: owner, name: "Main PC", prefix: `INV-${Date.now() % 100_000}` },
  ];
  await Promise.all(
    pcs.map(async ({ page, name, prefix }) => {
      for (let round = 1; round <= 6; round++) {
        const ids = [1, 2, 3, 4].map((place) => `${prefix}${round}${place}`);
        // Both run at once, so the four bills may fall before, during or after the close.
        await Promise.all([closeDay(page, name), sellQuickly(page, ids)]);
      }
      await isSent(page);
      await ask(page, "customer", { op: "refresh" });
      // A last close with no sales beside it takes up the bills that came too late for round 6.
      // Before it, closed could rightly be less than sold.
      await closeDay(page, name);
      const { closed, sold } = await cashAt(page, name);
      // Six rounds of four bills at 10 rupees make 240. This keeps the comparison below from
      // passing on two zeros.
      expect(sold).toBeGreaterThanOrEqual(24 * TEA);
      expect(closed, name).toBe(sold);
    }),
  );
}

/** The money of a refused bill lies in one close, however often the bill is retried. */
async function retryRefusedBill(): Promise<void> {
  const pcs = [
    { page: counter, name: COUNTER },
    { page: owner, name: "Main PC" },
  ];
  const conflicts = () => Promise.all(pcs.map(async ({ page }) => (await ask(page, "syncStatus", {})).conflicts));
  // Two PCs give one number: the server takes the bill that comes first.
  const id = `INV-2-${Date.now() % 100_000}999`;
  // With the network cut, both PCs save the number before either can learn of the other's bill.
  const mendNetwork = cutNetwork(serverPc);
  await Promise.all(pcs.map(({ page }) => sellQuickly(page, [id])));
  mendNetwork();
  await expect.poll(async () => (await conflicts()).reduce((sum, count) => Number(sum) + Number(count), 0)).toBe(1);
  // The counts stand in the order of pcs, so [0, 1] means that the owner's bill was refused.
  const refusedAt = pcs[(await conflicts()).findIndex((count) => Number(count) === 1)]?.page ?? owner;
  const closeAll = async () => {
    for (const { page, name } of pcs) {
      await isSent(page);
      await isCaughtUp(page);
      await closeDay(page, name);
      const { closed, sold } = await cashAt(page, name);
      expect(closed, name).toBe(sold);
    }
  };
  // Closes once before the retry and once after it. If the retried bill were counted again, closed
  // would exceed sold by 10 in the second pass.
  await closeAll();
  await ask(refusedAt, "salesReview", { op: "salesRetry", invoiceId: id });
  await closeAll();
}

test("every rupee lies in one close: after a lost answer, in the moment of the close, and of a refused bill", async () => {
  await openPcs();
  // Must come first, as it expects a single close on the server and exactly three bills.
  await loseAnswerToClose();
  await sellWhileClosing();
  await retryRefusedBill();
});
