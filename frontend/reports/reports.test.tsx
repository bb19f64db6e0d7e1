// @vitest-environment jsdom
import { useLocation } from "react-router";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import type { Figures } from "../../shared/bridge/figureMethods";
import { openScreen } from "../core/testing/openScreen";
import { PageAccess } from "../kit";
import { reportHtml } from "./builder/reportHtml";
import { Dashboard } from "./dashboard/Dashboard";
import { Reports } from "./screen/Reports";

// There is nothing to draw on.
vi.mock("./tabs/ReportsChart", () => ({ ReportsChart: () => null }));

/**
 * Builds one completed cash sale of a single item. The total doubles as subtotal, cash payment and
 * item price, and the item cost is half of it, so a figure can be checked from one number.
 * Whatever is given in more is spread last and replaces the fields above it.
 */
const sale = (id: string, day: string, total: number, more = {}) => ({
  ...{
    id,
    businessDate: day,
    time: `${day}T10:30:00+05:00`,
    status: "completed",
    cashier: "Bilal",
    tax: 0,
    discount: 0,
  },
  ...{ total, subtotal: total, paymentMethod: "Cash", payments: { cash: total } },
  items: [{ cartId: "1", productId: 11, sku: "S11", name: "Soap", quantity: 1, price: total, cost: total / 2 }],
  ...more,
});
/**
 * The days and totals are picked to be told apart: 2,500 on the business day, 2,000 the day before
 * and 40 in February. That gives 4,500 for March and 4,540 for all days. The one variant has a
 * stock of 2 under a limit of 5, so it counts as low.
 */
const stored = {
  biz_type: "grocery",
  pos_business_day: "2026-03-14",
  pos_products: [{ id: 1, name: "Soap", category: "Care", status: "Active", attributes: {} }],
  pos_variants: [{ id: 11, productId: 1, sku: "S11", price: 100, cost: 50, discount: 0, stock: 2, lowStockLimit: 5 }],
  pos_completed_orders: [
    sale("INV-3", "2026-03-14", 2_500, { customerName: "Sana" }),
    sale("INV-2", "2026-03-13", 2_000),
    sale("INV-1", "2026-02-01", 40),
  ],
};

beforeEach(() => {
  // Only Date is faked. Timeouts keep running in real time, which the waits of the tests need.
  vi.useFakeTimers({ toFake: ["Date"], now: new Date("2026-03-14T18:00:00+05:00") });
  // jsdom has no matchMedia of its own, so every query is answered as matching.
  vi.stubGlobal("matchMedia", () => ({ matches: true }));
});
afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
  // One test assigns this property directly, not through vi.stubGlobal, so unstubbing would leave
  // it in place for the tests that follow.
  delete window.posDesktop;
});

/**
 * Prints the path and the query, so that a test can read where a press has led.
 */
const Address = () => <output>{useLocation().pathname + useLocation().search}</output>;

test("the dashboard says what today has brought, and leads to what this role may see", async () => {
  // This role may open the inventory and no other page, which decides the links that are checked
  // below.
  const mayOpen = (path: string) => path === "/inventory";
  const screen = await openScreen(
    <PageAccess value={mayOpen}>
      <Dashboard />
      <Address />
    </PageAccess>,
    { stored },
  );
  await screen.until(() => expect(screen.texts('[aria-label="Today"] > *')[0]).toContain("Rs. 2,500"));
  // 2,500 against the 2,000 of the day before is 500 more, and 500 / 2,000 = 25%.
  expect(screen.texts('[aria-label="Today"] > *')[0]).toContain("+25%");
  expect(screen.texts('[aria-label="Recent Sales"] td').slice(0, 4)).toEqual([
    "INV-3",
    "Sana",
    "10:30 AM",
    "Rs. 2,500",
  ]);
  expect(screen.page.querySelector('[aria-label="10 AM: Rs. 2,500"]')).not.toBeNull();
  // The page behind this link is not among those that mayOpen allows.
  expect(screen.page.querySelector('[aria-label="View today\'s credit sales"]')).toBeNull();
  await screen.press("View low stock alert");
  expect(screen.texts("output")).toEqual(["/inventory?stock=low"]);
});

test("who closes the day in the evening reads why the dashboard has none of its sales", async () => {
  // The clock still says 14 March while the business day is already the 15th, as it is once the
  // day has been closed in the evening.
  const closed = await openScreen(<Dashboard />, { stored: { ...stored, pos_business_day: "2026-03-15" } });
  await closed.until(() => expect(closed.page.textContent).toContain("14 Mar is closed · showing sales after it"));
});

test("a new shop sees its first steps until they are dismissed", async () => {
  const screen = await openScreen(<Dashboard />, { stored: { biz_name: "Rahat Store" } });
  expect(screen.page.textContent).toContain("Quick Start — 4 steps to take off");
  await screen.press("Dismiss");
  expect(screen.page.textContent).not.toContain("Quick Start");
  // The steps leave the page at once, but the stored mark is waited for, as it may be written a
  // moment later.
  await screen.until(() => expect(screen.shop.text("pos_quickstart_hidden")).toBe("1"));
});

/**
 * Reads the first card of the Sales section as one text, with the amount and the label run
 * together.
 */
const revenue = (screen: Awaited<ReturnType<typeof openScreen>>) => screen.texts('[aria-label="Sales"] > *')[0];

test("the reports follow the chosen days, and offer the tabs that the shop has goods for", async () => {
  const screen = await openScreen(<Reports />, { stored });
  // The page opens on the current month, so 2,500 + 2,000 count and the 40 of February does not.
  await screen.until(() => expect(revenue(screen)).toContain("Rs. 4,500"));
  await screen.press("All Time");
  await screen.until(() => expect(revenue(screen)).toContain("Rs. 4,540"));
  const tabs = ["Overview", "Inventory", "Purchases", "Expenses", "Categories", "Build a report"];
  expect(screen.texts("[role=tab]")).toEqual(tabs);

  const [pack] = stored.pos_variants;
  // The change reaches the open page from outside. The size brings the Sizes tab and the business
  // type brings Agri Registers, while Prescriptions stays away because no item has an rx.
  screen.shop.changeOutside({ biz_type: "agri", pos_variants: [{ ...pack, attributes: { size: "M" } }] });
  await screen.until(() =>
    expect(screen.texts("[role=tab]")).toEqual([...tabs.slice(0, 5), "Sizes", "Agri Registers", "Build a report"]),
  );

  // No such day exists. All Time was chosen before as well, yet pressing it again has to empty the
  // field of the unusable text.
  await screen.type("from", "99/99/2026");
  await screen.press("All Time");
  expect(screen.field("from").value).toBe("");
  await screen.type("from", "15/03/2026");
  await screen.type("to", "01/03/2026");
  expect(screen.texts("[role=alert]")).toEqual(["Start date must be on or before end date."]);
});

test("figures of other days are never taken for those that are asked for, and can be asked for again", async () => {
  // Settles the latest request for the overview. Each new request puts its own function here, so a
  // call answers the request that was made last: a number resolves it and an Error rejects it.
  let answer = (_sum: number | Error): void => undefined;
  const asked = vi.fn((name: keyof Figures) => {
    // Requests for other figures stay open for good, so that the overview alone decides what the
    // page shows.
    if (name !== "overview") return new Promise(() => undefined);
    return new Promise((resolve, reject) => {
      answer = (sum) =>
        sum instanceof Error
          ? reject(sum)
          : resolve({ summary: { revenue: sum, refundRate: "0.0", transactions: 1 }, chart: [], payments: [] });
    });
  });
  window.posDesktop = { figures: asked } as unknown as typeof window.posDesktop;
  const screen = await openScreen(<Reports />, { stored });
  // The section counts as shown only inside an element that is marked as not busy, since cards may
  // also stand there while figures are awaited.
  const isShown = () => screen.page.querySelector('[aria-busy="false"] [aria-label="Sales"]') !== null;
  answer(100);
  await screen.until(() => expect(isShown()).toBe(true));
  await screen.press("Today");
  // The 100 belongs to the month. Once Today is pressed it must not pass for today's figure, even
  // though the new request has no answer yet.
  expect([isShown(), screen.texts("[role=status]")]).toEqual([false, ["Loading older sales…"]]);
  answer(new Error("This is too much for this PC at once."));
  await screen.until(() => expect(screen.page.textContent).toContain("This is too much for this PC at once."));
  // The retry has to ask again, which gives answer a fresh promise to settle. Without a second
  // request the 7 would go to the one already rejected.
  await screen.press("Refresh and retry");
  answer(7);
  await screen.until(() => expect([isShown(), revenue(screen)]).toEqual([true, "Rs. 7Total Revenue"]));
});

test("any report can be searched and narrowed, and leaves the shop only with the right to export", async () => {
  // Everything is allowed but the action export, so the report can be read and searched while both
  // ways out of the shop are refused.
  const screen = await openScreen(<Reports />, { stored, may: (_page, action) => action !== "export" });
  await screen.press("Build a report");
  const heading = () => screen.texts("section[aria-label] header p")[0];
  await screen.until(() => expect(heading()).toBe("2026-03-01 to 2026-03-14 · 2 records"));
  await screen.type("Search report", "2,500");
  await screen.until(() => expect(screen.page.textContent).toContain("No matching records. Try another search."));
  // The heading goes on counting the 2 records of the period, not the matches, and an empty result
  // cannot be printed.
  expect([heading(), screen.find<HTMLButtonElement>("button", "Print / PDF").disabled]).toEqual([
    "2026-03-01 to 2026-03-14 · 2 records",
    true,
  ]);
  // The same amount without its comma finds the one sale of 2,500.
  await screen.type("Search report", "2500");
  await screen.until(() => expect(screen.texts("tbody tr")).toHaveLength(1));
  await screen.press("Print / PDF");
  await screen.press("Export");
  await screen.press("CSV");
  const refusal = "Your role cannot export on Reports. Ask an administrator to update your permissions.";
  // Printing is refused just as the CSV file is, so the presses leave two equal notices.
  expect(screen.notices).toEqual([refusal, refusal]);
});

test("a printed report shows typed texts as texts", () => {
  // The first row holds the column titles, so three rows make 2 records. The shop name, the search
  // and a cell each carry characters that mean something in HTML and must come out escaped, while
  // the number gets a cell class of its own.
  const html = reportHtml({
    ...{ shopName: "Soap & Co", name: "Customer List", period: "Current records", search: "<b>" },
    rows: [["Name"], ["<script>alert('x')</script>"], [12.5]],
  });
  expect(html).toContain(
    "<h1>Soap &amp; Co — Customer List</h1>\n<p>Current records · 2 records · Search: &lt;b&gt;</p>",
  );
  expect(html).toContain('<td dir="auto">&lt;script&gt;alert(&#39;x&#39;)&lt;/script&gt;</td>');
  expect(html).toContain('<td class="whole">12.5</td>');
});
