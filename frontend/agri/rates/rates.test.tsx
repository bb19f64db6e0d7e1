// @vitest-environment jsdom
import { act } from "react";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import type { RateChange, RateOrder } from "../../../shared/records/rateOrder";
import { openScreen } from "../../core/testing/openScreen";
import { GlobalDirtyProvider } from "../../kit";
import { AgriRegisters } from "../registers/AgriRegisters";
import { AgriRateScheduler } from "./AgriRateScheduler";
import { AgriRates } from "./AgriRates";
import { applyRateOrder } from "./applyRateOrder";
import { useWaitingRates } from "./useWaitingRates";

/**
 * 1 to 14 March ends on the day at which the clock is set for each test.
 */
const PERIOD = { from: "2026-03-01", to: "2026-03-14" };
const product = (id: number, name: string, kind: string, notified = "") => ({
  ...{ id, name, category: kind, status: "Active" },
  attributes: { product_kind: kind, notified_price: notified },
});
/**
 * Batches of one product share the pack size "50 kg" and differ in batch_no, which is what lets
 * one typed rate cover several variants. A discount is an amount off the price, so it is also the
 * lowest price that a pack can be given.
 */
const pack = (id: number, productId: number, price: number, batch_no: string, discount = 0) => ({
  ...{ id, productId, sku: `S${id}`, price, discount, cost: 1, stock: 4, lowStockLimit: 0, status: "Active" },
  attributes: { pack_size: "50 kg", batch_no },
});
/**
 * Urea has two batches at different prices (4,400 and 4,300) under a notified price of 4,500.
 * Karate carries a discount of 100, so a rate of 50 is refused. Rope has no product_kind and gets
 * no row among the rates, but its price of 5 must survive every change.
 */
const stored = {
  biz_type: "agri",
  pos_products: [product(1, "Urea", "Khaad", "4500"), product(2, "Karate", "Spray"), product(3, "Rope", "")],
  pos_variants: [pack(11, 1, 4_400, "U7"), pack(12, 1, 4_300, "U8"), pack(21, 2, 900, "K1", 100), pack(31, 3, 5, "")],
};

beforeEach(() => {
  // Only Date is faked: timers stay real, so waiting for the screen still works. Ten in the
  // morning at +05:00 is 05:00 UTC, which is 14 March by either clock.
  vi.useFakeTimers({ toFake: ["Date"], now: new Date("2026-03-14T10:00:00+05:00") });
});
afterEach(() => {
  vi.useRealTimers();
});

/**
 * What a test stores replaces the common fixture key by key, so naming one key leaves the others
 * in place.
 */
const openRates = (options: Parameters<typeof openScreen>[1] = {}) =>
  openScreen(<AgriRates />, { ...options, stored: { ...stored, ...options.stored } });
type Screen = Awaited<ReturnType<typeof openScreen>>;
/**
 * Prices come in the order in which the variants are stored: the two Urea batches, Karate, Rope.
 * Index 2 is therefore Karate in the tests below.
 */
const prices = ({ shop }: Screen) => (shop.value("pos_variants") as { price: number }[]).map(({ price }) => price);
const rateField = (screen: Screen) => screen.field("New rate of Urea 50 kg");

test("a rate that is typed for a pack holds for all its batches at once, and can be looked up", async () => {
  const screen = await openRates();
  // There is one row for a pack, not for a batch. Urea's batches differ in price and its row says
  // "varies"; Karate has a single batch.
  expect(screen.texts('[aria-label="Rate List"] tbody tr').map((row) => row.includes("varies"))).toEqual([true, false]);
  await screen.type("New rate of Urea 50 kg", "4600");
  // 4,600 is above the notified 4,500 and is marked. Once 4,700 is typed as the new notified rate,
  // the same 4,600 is below it and the mark goes.
  expect(rateField(screen).className).toContain("control-bad");
  await screen.type("New notified rate of Urea 50 kg", "4700");
  expect(rateField(screen).className).not.toContain("control-bad");
  await screen.key("Enter", rateField(screen));
  // Three changes come from two typed fields: the rate of each of the two batches, and the
  // notified rate of the product. The history gets a row for each.
  await screen.until(() => expect(screen.notices).toEqual(["3 rates updated"]));
  expect([prices(screen), rateField(screen).value]).toEqual([[4_600, 4_600, 900, 5], ""]);
  expect(screen.texts('[aria-label="Price History"] tbody tr')).toHaveLength(3);
  // An order that holds at once never passes through the schedule, so nothing is stored there.
  expect(screen.shop.value("pos_price_schedule")).toBeNull();
});

// In the first case Karate's 50 is below its discount of 100. In the second its 900 is the rate it
// already has, and nothing else is typed, so there is no change to save.
test.each([
  ["4400.00", "Karate 50 kg", "50", "Discount cannot exceed the selling price."],
  ["", "Karate 50 kg", "900", "Type a new rate that differs from the current one."],
])("wrong rates are refused, and stay to be mended", async (urea, name, rate, sentence) => {
  const screen = await openRates();
  await screen.type("New rate of Urea 50 kg", urea);
  await screen.type(`New rate of ${name}`, rate);
  await screen.press("Save");
  await screen.until(() => expect(screen.notices[0]).toContain(sentence));
  // A refusal is thrown before the typed rates are cleared, so the field keeps its text while the
  // stored price stays 900.
  expect([prices(screen)[2], screen.field(`New rate of ${name}`).value]).toEqual([900, rate]);
});

test("rates for a later day wait for it, and can be called off", async () => {
  const screen = await openRates();
  await screen.type("New rate of Karate 50 kg", "950");
  await screen.type("Effective from", "20/03/2026");
  // The button speaks of scheduling once the chosen day is after today, and it counts the typed
  // pack, not its batches.
  await screen.press("Schedule 1 rate");
  await screen.until(() => expect(screen.texts('[aria-label="Scheduled Rates"] td')[1]).toBe("Karate → Rs. 950"));
  expect([screen.notices, prices(screen)[2]]).toEqual([
    ["New rates saved for 2026-03-20; they apply on that day."],
    900,
  ]);
  await screen.press("Cancel");
  // Calling off the last order leaves an empty list, not null, because the schedule has been
  // written by then.
  await screen.until(() => expect(screen.shop.value("pos_price_schedule")).toEqual([]));
});

// On 25 March the rate before it will be 4,600, so 4,400 is a real change then, though one batch
// costs just that today. Dropping it as unchanged would leave 4,600 in force.
test("a rate that goes back to today's on a later day is planned like any other", async () => {
  const screen = await openRates();
  for (const [day, rate] of [
    ["20/03/2026", "4600"],
    ["25/03/2026", "4400"],
  ] as const) {
    await screen.type("New rate of Urea 50 kg", rate);
    await screen.type("Effective from", day);
    await screen.press("Schedule 1 rate");
    // The fields are emptied only after the order is stored, so this wait keeps the second round
    // from mixing with the first.
    await screen.until(() => expect(rateField(screen).value).toBe(""));
  }
  // Each order names both Urea batches, 11 and 12, though its rate was typed once.
  expect(screen.shop.value("pos_price_schedule")).toMatchObject(
    [4_600, 4_400].map((newPrice) => ({ prices: [11, 12].map((variantId) => ({ variantId, newPrice })) })),
  );
  expect(screen.texts('[aria-label="Scheduled Rates"] td')).toContain("Urea → Rs. 4,600");
});

// The rates report themselves as unsaved through the provider, and the tabs ask before they
// change. Cancel keeps the panel mounted with its text; "Don't Save" lets the stock register
// replace it.
test("typed rates are not lost by a look at another register", async () => {
  const screen = await openScreen(
    <GlobalDirtyProvider>
      <AgriRegisters period={PERIOD} />
    </GlobalDirtyProvider>,
    { stored },
  );
  await screen.press("Rates");
  await screen.type("New rate of Karate 50 kg", "950");
  await screen.press("Stock register");
  await screen.press("Cancel");
  expect(screen.field("New rate of Karate 50 kg").value).toBe("950");
  await screen.press("Stock register");
  await screen.press("Don't Save");
  await screen.until(() => expect(screen.page.textContent).toContain("closing must match counted stock"));
});

test("who may not change rates reads them, and is told why", async () => {
  // Only "edit" is denied, so the page itself still opens, with the rates as plain text instead of
  // fields.
  const screen = await openRates({ may: (_page, action) => action !== "edit" });
  expect(screen.page.textContent).toContain("Changing rates needs the Products edit permission.");
  expect(screen.page.querySelector('[aria-label="Rate List"] input')).toBeNull();
});

/**
 * The effective day doubles as the id, which lets the tests tell by id which orders are left in
 * the schedule.
 */
const order = (effective: string, variantId: number, newPrice: number): RateOrder => ({
  ...{ id: effective, effective, user: "Amina", at: `${effective}T00:00:00.000Z`, notified: [] },
  prices: [{ variantId, newPrice }],
});

test("after a week without the PC, planned rates hold at once and in their order", async () => {
  // The orders are stored out of turn on purpose. They must be applied by day, 900 to 950 and then
  // 950 to 990; the other way round Karate would end at 950.
  const schedule = [order("2026-03-10", 21, 990), order("2026-03-08", 21, 950), order("2026-04-01", 21, 2_000)];
  const screen = await openScreen(<AgriRateScheduler />, { stored: { ...stored, pos_price_schedule: schedule } });
  await screen.until(() => expect(screen.shop.value("pos_price_schedule")).toMatchObject([{ id: "2026-04-01" }]));
  expect(prices(screen)[2]).toBe(990);
  const history = screen.shop.value("pos_price_history") as RateChange[];
  // The newest change comes first, and both bear the day on which they were applied, 14 March, not
  // the days for which they were planned.
  expect(history.map(({ oldPrice, newPrice, date }) => [oldPrice, newPrice, date])).toEqual([
    [950, 990, "2026-03-14"],
    [900, 950, "2026-03-14"],
  ]);
  expect(screen.notices).toEqual([
    "Scheduled rates for 2026-03-08 are now in effect (1 change).",
    "Scheduled rates for 2026-03-10 are now in effect (1 change).",
  ]);
});

// The 50 of 8 March is below the discount of 100. The 990 of 10 March would be possible by itself,
// but it waits, since orders may not overtake each other. One notice is given, and the schedule
// stays as it was.
test("rates that can't hold yet stay planned, and those after them wait", async () => {
  const schedule = [order("2026-03-08", 21, 50), order("2026-03-10", 21, 990)];
  const screen = await openScreen(<AgriRateScheduler />, { stored: { ...stored, pos_price_schedule: schedule } });
  const sentence = "Scheduled rates for 2026-03-08 could not be applied yet: Discount cannot exceed";
  await screen.until(() => expect(screen.notices[0]).toContain(sentence));
  expect([screen.notices.length, prices(screen)[2], screen.shop.value("pos_price_schedule")]).toEqual([
    1,
    900,
    schedule,
  ]);
});

const cashier = { user: { role: "cashier" as const }, may: () => false };

test("planned rates hold also where a cashier opens the shop, who isn't told what she can't mend", async () => {
  // The first order names only variant 11, yet both batches of the pack rise to 4,700, hence "2
  // changes". The second is refused by Karate's discount and stays planned, without a notice to
  // the cashier.
  const schedule = [order("2026-03-08", 11, 4_700), order("2026-03-09", 21, 50)];
  const screen = await openScreen(<AgriRateScheduler />, {
    ...cashier,
    stored: { ...stored, pos_price_schedule: schedule },
  });
  await screen.until(() => expect(prices(screen)).toEqual([4_700, 4_700, 900, 5]));
  await screen.until(() => expect(screen.shop.value("pos_price_schedule")).toEqual([schedule[1]]));
  expect(screen.notices).toEqual(["Scheduled rates for 2026-03-08 are now in effect (2 changes)."]);
});

/**
 * Shows the bare result of the hook, so that it can be read from the page beside the scheduler and
 * the rates.
 */
const Waiting = () => <output>{useWaitingRates()}</output>;

test("in a shop of several PCs planned rates wait for an administrator, and say so", async () => {
  const schedule = [order("2026-03-08", 11, 4_700)];
  const screen = await openScreen(
    <>
      <AgriRateScheduler />
      <AgriRates />
      <Waiting />
    </>,
    { user: { role: "cashier", multiCounter: true }, stored: { ...stored, pos_price_schedule: schedule } },
  );
  expect(screen.page.textContent).toContain("applied from that day on, when an administrator signs in at this PC");
  expect(screen.texts("output")).toEqual(["2026-03-08"]);
  // The order is due since 8 March, but on a shared counter a cashier's scheduler must neither
  // apply it nor give a notice.
  expect([prices(screen)[0], screen.notices]).toEqual([4_400, []]);
});

test("at the shop server, what was changed before a refusal is noted, and not sent again", async () => {
  // Variant 11 stands for both Urea batches and 21 for Karate, so the order needs two edits at the
  // shop server, one for each product.
  const both = { ...order("2026-03-10", 21, 990), prices: [11, 21].map((variantId) => ({ variantId, newPrice: 990 })) };
  const texts = { category: "", brand: "", description: "", image: "", supplierId: null };
  const shared = {
    pos_products: stored.pos_products.map((row) => ({
      ...row,
      ...texts,
      externalId: `mc:p${row.id}`,
      serverRevision: 1,
    })),
    pos_variants: stored.pos_variants.map((row) => ({ ...row, externalId: `mc:v${row.id}`, serverRevision: 1 })),
    pos_price_schedule: [both],
  };
  const sent: string[] = [];
  const editCatalogue = async ({ product }: { product: { name: string } }) => {
    sent.push(product.name);
    // Only the second call fails, and only if it is for Karate. The retry is the third call, so it
    // goes through.
    return product.name === "Karate" && sent.length === 2
      ? { ok: false, error: "The shop server is busy.", code: "BUSY" }
      : { ok: true };
  };
  // The bridge has to be there before the screen opens, because the scheduler applies due orders
  // by itself once it is rendered.
  window.posCounter = { editCatalogue } as unknown as typeof window.posCounter;
  const user = { multiCounter: true };
  const screen = await openScreen(<AgriRateScheduler />, { user, stored: { ...stored, ...shared } });
  await screen.until(() => expect(screen.notices[0]).toContain("The shop server is busy."));
  // Urea was accepted before Karate was refused, so its two batches are in the history although
  // the order as a whole is not done.
  expect(screen.shop.value("pos_price_history")).toMatchObject(
    [11, 12].map((variantId) => ({ variantId, newPrice: 990 })),
  );

  // The same order is applied again. Urea already has its 990 and is skipped, only Karate is sent,
  // and the finished order then leaves the schedule.
  await act(async () => void (await applyRateOrder(both, { isShared: true, isScheduled: true })));
  expect([sent, screen.shop.value("pos_price_schedule")]).toEqual([["Urea", "Karate", "Karate"], []]);
  delete window.posCounter;
});
