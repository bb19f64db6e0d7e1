// @vitest-environment jsdom
import { act } from "react";
import { createRoot } from "react-dom/client";
import { MemoryRouter } from "react-router";
import { expect, onTestFinished, test } from "vitest";
import type { StoreAnswer, StoreRequest } from "../../../shared/bridge/storeChannel";
import { AttributesProvider, ProductsProvider } from "../../catalogue";
import { type Auth, AuthContext } from "../../core/auth";
import { OrdersProvider } from "../../core/providers/orders";
import { openRealShop } from "../../core/testing/realShop";
import { typeInto } from "../../kit";
import { OrdersHistory } from "./OrdersHistory";

// React warns about updates made through act unless this flag marks the environment as one that
// supports it.
(globalThis as { IS_REACT_ACT_ENVIRONMENT?: boolean }).IS_REACT_ACT_ENVIRONMENT = true;
// jsdom has no scrollIntoView, so a call to it from the screen would throw.
Element.prototype.scrollIntoView = () => undefined;

/**
 * One reading of the clock serves all records, so that daysAgo counts back from the same moment
 * for each.
 */
const NOW = Date.now();
/**
 * The shirts at 3 × 100 and the rice at 0.8 × 100 make the 380 of subtotal and total. `more` is
 * spread last and so overrides any field.
 */
const bill = (id: string, daysAgo: number, more = {}) => ({
  id,
  items: [
    { cartId: "1", name: "Shirt", sku: "S-1", quantity: 3, price: 100 },
    { cartId: "2", name: "Rice", sku: "R-1", quantity: 0.8, price: 100, unit: "Kg" },
  ],
  subtotal: 380,
  total: 380,
  paymentMethod: "Cash",
  status: "completed",
  time: new Date(NOW - daysAgo * 86_400_000).toISOString(),
  ...more,
});
/**
 * By default 0.1 of the rice comes back at a price of 100, hence the refund of 10.
 */
const takenBack = (id: string, originalOrderId: string, more = {}) => ({
  id,
  originalOrderId,
  type: "partial",
  items: [{ cartId: "2", name: "Rice", sku: "R-1", returnQty: 0.1, price: 100 }],
  refundTotal: 10,
  time: new Date(NOW).toISOString(),
  ...more,
});

/**
 * INV-9, at 1,100 days, is too old for the range the screen opens with, and INV-12 was taken back
 * whole by the cancellation RTN-2. That leaves two completed bills, two returns and one
 * cancellation for the tabs to count.
 */
const STORED = {
  pos_completed_orders: [
    bill("INV-10", 0),
    bill("INV-11", 0, { status: "partially_returned" }),
    bill("INV-12", 0, { status: "fully_returned" }),
    bill("INV-9", 1_100),
  ],
  pos_returns: [
    takenBack("RTN-1-aaaaaa", "INV-11"),
    takenBack("RTN-2-bbbbbb", "INV-12", { reason: "Cancelled: x [Batch-0f8f]", type: "full" }),
    takenBack("RTN-3-cccccc", ""),
  ],
};

/** Opens the screen; `answer` may keep requests from the store. */
async function open(address = "/pos/orders", answer?: (request: StoreRequest) => Promise<StoreAnswer> | undefined) {
  await openRealShop(STORED);
  const channel = window.posData;
  const ask = channel?.requestAsync;
  // `ask` is taken beforehand, since calling channel.requestAsync in here would run this wrapper
  // again. An answer of undefined passes the request on to the real store. The wrapper is in place
  // before the first render, so the providers' first requests go through it too.
  if (channel && ask) channel.requestAsync = (request) => answer?.(request) ?? ask(request);
  const auth = { user: { id: "1" }, posPermissions: {}, canFeature: () => true } as unknown as Auth;
  const body = document.body.appendChild(document.createElement("div"));
  const root = createRoot(body);
  onTestFinished(() => act(() => root.unmount()));
  await act(async () =>
    root.render(
      <MemoryRouter initialEntries={[address]}>
        <AuthContext value={auth}>
          <OrdersProvider>
            <AttributesProvider>
              <ProductsProvider>
                <OrdersHistory />
              </ProductsProvider>
            </AttributesProvider>
          </OrdersProvider>
        </AuthContext>
      </MemoryRouter>,
    ),
  );
  const rows = () => [...body.querySelectorAll<HTMLElement>("[data-order-row]")];
  // A tab has its count right behind its label, as in "Returns2", so only the start of the text is
  // compared. If no button fits, nothing is pressed, which shows only in a later expectation.
  const press = (name: string) =>
    act(async () => [...body.querySelectorAll("button")].find((each) => each.textContent?.startsWith(name))?.click());
  const tabs = () =>
    [...body.querySelectorAll("fieldset[aria-label='Order records'] .badge")].map((each) => each.textContent);
  return { body, rows, press, tabs };
}

/**
 * Each poll reads inside act, so that waiting React updates are applied before the value is
 * compared. The expectation must be awaited.
 */
const settled = (read: () => unknown) => expect.poll(() => act(async () => read()));

test("sales, returns and cancelled bills stand apart, each at what is left of it", async () => {
  const { rows, press, tabs } = await open();
  await settled(tabs).toEqual(["2", "2", "1"]);
  // INV-11 sold 3.8 items for 380, and its return of 0.1 for 10 leaves 3.7 items and 370. It still
  // counts two products, as some of the rice remains.
  expect(rows().map((row) => row.textContent)).toEqual([
    expect.stringContaining("3.8 items (2 products)CompletedRs.380"),
    expect.stringContaining("3.7 items (2 products)Partially ReturnedRs.370"),
  ]);
  await press("Returns");
  // RTN-2 is missing here because cancellations have a tab of their own.
  expect(rows().map((row) => row.textContent)).toEqual([
    expect.stringMatching(/^RTN-AAAAAAPartialINV-11.*Rs\.10$/),
    expect.stringMatching(/^RTN-CCCCCCPartial.*Rs\.10$/),
  ]);
});

test("a bill of three years ago is found without reading the whole history", async () => {
  const histories: StoreRequest[] = [];
  const { rows } = await open("/pos/orders?order=inv-9", (request) => {
    // Only sales queries that name no ids are collected. Returning undefined leaves the answer to
    // the store.
    if (request.op === "salesQuery" && !request.ids) histories.push(request);
    return undefined;
  });
  // Five characters are enough to tell the bills apart: INV-10 would be cut to INV-1.
  await settled(() => rows().map((row) => row.textContent?.slice(0, 5))).toEqual(["INV-9"]);
  expect(histories).toEqual([]);
});

test("what wasn't sold on the chosen days is looked for on all days with one press", async () => {
  const { body, rows, press } = await open();
  await settled(() => rows().length).toBe(2);
  await act(async () => typeInto(body.querySelector("input") as HTMLInputElement, "inv-9"));
  await settled(() => body.textContent).toContain("No orders match your search");
  await press("Search all dates");
  await settled(() => rows().map((row) => row.textContent?.slice(0, 5))).toEqual(["INV-9"]);
});

test.each(["/pos/orders", "/pos/orders?order=nothing"])(
  "%s finds an article by any part of its name",
  async (address) => {
    const { body, rows, tabs } = await open(address);
    await act(async () => typeInto(body.querySelector("input") as HTMLInputElement, "ice"));
    // Each bill holds Rice, so "ice" fits them all. An address that names an order lets INV-9 in
    // beside INV-10 and INV-11, which makes 3 instead of 2; the other two counts stay the same.
    const isOfAnyAge = address !== "/pos/orders";
    await settled(() => rows().length).toBe(isOfAnyAge ? 3 : 2);
    await settled(tabs).toEqual([isOfAnyAge ? "3" : "2", "2", "1"]);
  },
);

test("a history that could not be read is no empty one", async () => {
  const { body } = await open("/pos/orders?order=nothing", async (request) => ({
    ok: false,
    error: `No ${request.op}.`,
  }));
  await settled(() => body.querySelector("[role=alert]")?.textContent).toContain("could not be loaded");
  // RecordPages renders nothing when there is an error, so neither an empty-list text nor the
  // loading text may stand beside the alert.
  expect(body.textContent).not.toMatch(/No orders|older sales/);
});

test("the arrow keys lead from the search to the rows and round through them", async () => {
  const { body, rows } = await open();
  await settled(() => rows().length).toBe(2);
  // The key goes to whatever has the focus and has to bubble, as React listens at the root.
  const key = (name: string) =>
    act(async () =>
      document.activeElement?.dispatchEvent(
        new KeyboardEvent("keydown", { key: name, bubbles: true, cancelable: true }),
      ),
    );
  const search = body.querySelector("input");
  expect(document.activeElement).toBe(search);
  // Each step starts from where the one before left the focus, so the order matters. From the
  // search, ArrowUp goes round to the last of the two rows, index 1, and ArrowDown from there to
  // index 0.
  for (const [name, place] of [
    ["ArrowUp", 1],
    ["ArrowDown", 0],
    ["End", 1],
    ["Home", 0],
    ["ArrowUp", 1],
  ] as const) {
    await key(name);
    expect(rows().indexOf(document.activeElement as HTMLElement)).toBe(place);
  }
  await key("F1");
  expect(document.activeElement).toBe(search);
});
