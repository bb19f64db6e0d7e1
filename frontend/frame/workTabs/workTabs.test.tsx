// @vitest-environment jsdom
import { act, createRef, useState } from "react";
import { createPortal } from "react-dom";
import { MemoryRouter, useLocation, useNavigate } from "react-router";
import { expect, test, vi } from "vitest";
import { usePosDraftState } from "../../core/posDrafts";
import { renderHook } from "../../core/testing/renderHook";
import { GlobalDirtyProvider, OpenWorkProvider, useDirtyGuard, useGlobalDirty, useHasOpenWork } from "../../kit";
import { labelFor } from "./labelFor";
import { nextWorkTabs } from "./nextWorkTabs";
import { WorkTabs } from "./WorkTabs";

// The "*" route shows Form at every path, so the tests exercise the tabs and no real screen. This
// factory runs before the body of the module, which works because a function declaration is
// hoisted.
vi.mock("../house/screens", () => ({ screenRoutes: [{ path: "*", Component: Form }] }));
// `told` is a const further down; it is read when a notice is shown, and by then it has its value.
vi.mock("sonner", () => ({ toast: { info: (text: string) => told.push(text) } }));

/**
 * Never emptied between tests: the one test that reads it expects its own notice to be the first.
 */
const told: string[] = [];

/** Every page of this shop is a form: one field lives in the screen, the other in the drafts. */
function Form() {
  const { pathname, search } = useLocation();
  const [typed, setTyped] = useState("");
  const [cart, setCart] = usePosDraftState<string[]>("cart", []);
  const [, receive] = usePosDraftState<{ amount: string } | null>("receiving", null);
  // Only the typed field counts as unsaved here; cart lines and a payment are noticed through the
  // drafts instead.
  useDirtyGuard(typed !== "");
  return (
    <>
      <p>{pathname + search}</p>
      <button type="button" onClick={() => setTyped("half typed")}>
        type
      </button>
      <button type="button" onClick={() => setCart((lines) => [...lines, "Polo Shirt"])}>
        sell
      </button>
      <button type="button" onClick={() => receive({ amount: "2000" })}>
        receive
      </button>
      <output>{[typed, ...cart].join("")}</output>
    </>
  );
}

/**
 * Mounted beside the tabs, inside the same router and providers, so that a test can navigate and
 * ask about open work.
 */
const useShop = () => ({ navigate: useNavigate(), isDirty: useGlobalDirty().isDirty, hasOpenWork: useHasOpenWork() });

async function openTabs(start: string) {
  // The portal puts everything into the body, where the document-wide selectors below look.
  const layout = await renderHook(useShop, (hook) =>
    createPortal(
      <MemoryRouter initialEntries={[start]} useTransitions={false}>
        <GlobalDirtyProvider>
          <OpenWorkProvider>
            {hook}
            <WorkTabs openPaths={createRef()} canOpen={(path) => path !== "/login"} />
          </OpenWorkProvider>
        </GlobalDirtyProvider>
      </MemoryRouter>,
      document.body,
    ),
  );
  const all = (selector: string) => [...document.querySelectorAll<HTMLElement>(selector)];
  // Hidden tabs stay in the document with their forms, so the page on show is the one without
  // `hidden`.
  const shown = () => all("[data-work-tab]:not([hidden])")[0];
  return {
    // `openWorkTab` asks for a new tab. Left at false, a path that is not open yet takes the place
    // of the page before.
    go: (path: string, openWorkTab = false) =>
      act(async () => layout.current.navigate(path, { state: { openWorkTab } })),
    tabs: () => all("[data-work-tab]").map((tab) => tab.dataset.workTab),
    // The address and what was entered, as in "/pos Polo Shirt"; trimming drops the blank after a
    // page with nothing entered.
    page: () => `${shown()?.querySelector("p")?.textContent} ${shown()?.querySelector("output")?.textContent}`.trim(),
    press: (name: string) =>
      act(async () => {
        // Hidden forms have buttons of the same names, so the page on show is searched before the
        // whole document.
        const isNamed = (button: HTMLElement) => (button.ariaLabel ?? button.textContent) === name;
        const inPage = [...(shown()?.querySelectorAll("button") ?? [])];
        [...inPage, ...all("button")].find(isNamed)?.click();
      }),
    ctrlTab: (shiftKey = false) =>
      act(async () => void window.dispatchEvent(new KeyboardEvent("keydown", { key: "Tab", ctrlKey: true, shiftKey }))),
    question: () => all('[role="dialog"] h2')[0]?.textContent,
    isDirty: () => layout.current.isDirty,
    hasOpenWork: () => layout.current.hasOpenWork,
  };
}

test("a page opens in place, in a new tab, or where it is open already", () => {
  const full = ["/a", "/b", "/c", "/d", "/e"];
  // In order: open pages, page gone to, page before, whether a new tab is asked for, and the pages
  // expected. "/gone" is not open, so the last place is taken; five open pages leave no room for a
  // new tab but can still be replaced.
  const cases: [string[], string, string, boolean, string[] | null][] = [
    [["/a", "/b", "/c"], "/x", "/b", false, ["/a", "/x", "/c"]],
    [["/a", "/b"], "/x", "/gone", false, ["/a", "/x"]],
    [["/a", "/b"], "/x", "/a", true, ["/a", "/b", "/x"]],
    [["/a", "/b"], "/b", "/a", true, ["/a", "/b"]],
    [full, "/x", "/a", true, null],
    [full, "/x", "/a", false, ["/x", "/b", "/c", "/d", "/e"]],
  ];
  for (const [open, current, before, openNew, next] of cases) {
    expect(nextWorkTabs(open, current, before, openNew)).toEqual(next);
  }
  // "Orders" has to come from the menu, as the bare path would give "pos / orders".
  const labels = ["/pos", "/pos/orders", "/products/edit/7", "/customers/12/ledger"].map(labelFor);
  expect(labels).toEqual(["POS", "Orders", "Edit Product", "customers / 12 / ledger"]);
});

test("five tabs keep half-typed work, and a sixth finds no room", async () => {
  const shop = await openTabs("/customers?due=1");
  await shop.press("type");
  for (const path of ["/products", "/reports", "/expenses", "/suppliers"]) await shop.go(path, true);
  // The half-typed page is hidden now, and the page on show has nothing typed.
  expect(shop.isDirty()).toBe(false);

  await shop.go("/employees", true);
  expect(told).toEqual(["You can open up to 5 tabs. Close a tab to open another."]);
  expect(shop.tabs()).toHaveLength(5);
  expect(shop.page()).toBe("/suppliers");

  // From the last tab this goes round to the first, whose address still has its query.
  await shop.ctrlTab();
  expect(shop.page()).toBe("/customers?due=1 half typed");
  expect(shop.isDirty()).toBe(true);
  await shop.ctrlTab(true);
  expect(shop.page()).toBe("/suppliers");
});

test("unfinished work is asked about before its tab is closed", async () => {
  const shop = await openTabs("/products");
  await shop.press("type");
  await shop.go("/reports", true);
  // The tab is hidden, and its form still has to be asked about.
  await shop.press("Close Products tab");
  expect(shop.question()).toBe("Unsaved Changes");
  await shop.press("Cancel and stay on this page");
  expect(shop.tabs()).toEqual(["/products", "/reports"]);
  await shop.press("Close Products tab");
  // A restart would lose it too, though its tab is hidden.
  expect(shop.hasOpenWork()).toBe(true);
  await shop.press("Discard changes and leave");
  expect(shop.tabs()).toEqual(["/reports"]);
  expect(shop.hasOpenWork()).toBe(false);

  await shop.go("/pos", true);
  await shop.press("sell");
  // This takes the place of /pos, yet the sale remains, because its drafts belong to the hook and
  // not to the tab.
  await shop.go("/customers");
  expect(shop.hasOpenWork()).toBe(true);
  await shop.go("/pos");
  expect(shop.page()).toBe("/pos Polo Shirt");
  await shop.press("Close POS tab");
  expect(shop.question()).toBe("Close unfinished sale?");
  // Closing empties the sale's drafts and shows the last tab that is left.
  await shop.press("Discard sale");
  expect(shop.page()).toBe("/reports");
  await shop.go("/pos", true);
  expect([shop.page(), shop.hasOpenWork()]).toEqual(["/pos", false]);
  // A payment without any line in the cart is unfinished work too.
  await shop.press("receive");
  expect(shop.hasOpenWork()).toBe(true);
});

test("an old address leads to the page that is open already, with its work", async () => {
  const shop = await openTabs("/purchases/new");
  await shop.press("type");
  await shop.go("/reports", true);
  // The old address becomes /purchases/new with its query kept; the open tab takes the new query
  // and keeps its form.
  await shop.go("/inventory/add-stock?productId=1001");
  expect(shop.tabs()).toEqual(["/purchases/new", "/reports"]);
  expect(shop.page()).toBe("/purchases/new?productId=1001 half typed");
});

test("an address that shows nothing leaves the open pages as they are", async () => {
  const shop = await openTabs("/products");
  await shop.press("type");
  await shop.go("/reports", true);
  await shop.go("/login");
  expect([shop.tabs(), shop.page()]).toEqual([["/products", "/reports"], "/reports"]);
  // No new tab is asked for, and none is needed: the page is still open and is switched to.
  await shop.go("/products");
  expect(shop.page()).toBe("/products half typed");
});
