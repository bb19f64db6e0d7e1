// @vitest-environment jsdom
import { act } from "react";
import { createRoot } from "react-dom/client";
import { createMemoryRouter, RouterProvider } from "react-router";
import { expect, onTestFinished, test, vi } from "vitest";
import type { PageName } from "../../shared/people/roles";
import { type Auth, AuthContext } from "../core/auth";
import "../core/testing/renderHook";
import { GlobalDirtyProvider, useDirtyGuard } from "../kit";
import { Settings } from "./Settings";

/**
 * `vi.mock` is lifted above the imports, so what its factory uses has to be hoisted too. Each test
 * sets what saving returns.
 */
const save = vi.hoisted(() => vi.fn<() => boolean>());

vi.mock("./settingsTabs", () => {
  // This form counts as edited for as long as it is mounted, and its guard saves through the
  // `save` mock.
  const UnsavedForm = () => {
    useDirtyGuard(true, save);
    return "An edited form";
  };
  // The id serves as label and page name at once, so the pages given to `open` are also the tabs
  // that a role sees.
  const tab = (id: string, Panel: () => string) => {
    const isFor = ({ canAccessPage }: Auth) => canAccessPage(id as PageName);
    return { id, label: id, icon: () => null, isFor, load: async () => Panel };
  };
  return {
    SETTINGS_TABS: [tab("account", () => "Own account"), tab("tax", UnsavedForm), tab("printer", () => "Printers")],
  };
});

/**
 * Renders the settings at an address for a role that may open `pages`. The router is returned so
 * that a test can navigate and read the address. The asynchronous `act` gives the tab's `load`
 * time to settle.
 */
async function open(address: string, pages: string[]) {
  const auth = { canAccessPage: (page: string) => pages.includes(page) } as Auth;
  const router = createMemoryRouter([{ path: "/settings", element: <Settings /> }], { initialEntries: [address] });
  const container = document.body.appendChild(document.createElement("div"));
  const root = createRoot(container);
  // The queries below search the whole document, so the screen of an earlier test has to be gone.
  onTestFinished(() => act(() => root.unmount()));
  await act(async () =>
    root.render(
      <AuthContext value={auth}>
        <GlobalDirtyProvider>
          <RouterProvider router={router} />
        </GlobalDirtyProvider>
      </AuthContext>,
    ),
  );
  return router;
}

const shownTab = () => document.querySelector('[role="tab"][aria-selected="true"]')?.textContent;
const question = () => document.querySelector('[role="dialog"]');

/**
 * Both events are sent, so that a control is reached whether it reacts to pressing or to clicking.
 * They must bubble, because React listens at the root. A missing element throws, which keeps a
 * test from passing without having pressed anything.
 */
async function press(role: "tab" | "button", name: string) {
  const elements = [...document.querySelectorAll(role === "tab" ? '[role="tab"]' : "button")];
  const element = elements.find((each) => each.textContent === name);
  if (!element) throw new Error(`There is no ${role} ${name}.`);
  await act(async () => {
    element.dispatchEvent(new MouseEvent("mousedown", { bubbles: true }));
    element.dispatchEvent(new MouseEvent("click", { bubbles: true }));
  });
}

test("the address names the tab, where the role may see it", async () => {
  const router = await open("/settings?tab=account", ["tax", "printer"]);
  // The role may not open "account", so the first tab that it may open is shown.
  expect(shownTab()).toBe("tax");
  // Other screens don't ask.
  await act(async () => router.navigate("/settings?tab=printer"));
  expect(shownTab()).toBe("printer");
  await act(async () => router.navigate("/settings"));
  expect(shownTab()).toBe("printer");
});

test("an edited form is asked about before its tab is left", async () => {
  const router = await open("/settings?tab=tax", ["account", "tax", "printer"]);
  // Pressing the tab that is already open asks nothing, although the form is edited.
  await press("tab", "tax");
  expect(question()).toBeNull();

  await press("tab", "printer");
  await press("button", "Cancel");
  expect([shownTab(), question()]).toEqual(["tax", null]);

  await press("tab", "printer");
  // A failed save keeps the question open and the tab where it is; only the successful one below
  // moves on and changes the address.
  save.mockReturnValueOnce(false);
  await press("button", "Save");
  expect(question()?.textContent).toContain("Unsaved Changes");
  save.mockReturnValueOnce(true);
  await press("button", "Save");
  expect([shownTab(), question(), router.state.location.search]).toEqual(["printer", null, "?tab=printer"]);

  await press("tab", "tax");
  await press("tab", "account");
  await press("button", "Don't Save");
  expect([shownTab(), question()]).toEqual(["account", null]);
});
