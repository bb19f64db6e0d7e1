import { act, type ReactNode } from "react";
import { createRoot } from "react-dom/client";
import { MemoryRouter } from "react-router";
import { onTestFinished, vi } from "vitest";
import type { SessionUser } from "../../../shared/records/account";
import { ShopData } from "../../frame/house/ShopData";
import { type Auth, AuthContext } from "../auth";
import { showToast } from "../showToast";
import { openRealShop, type StoredForTest } from "./realShop";
import "./renderHook";
import { until } from "./until";

interface Options {
  stored?: StoredForTest;
  /** Whoever is signed in; the administrator when not given. */
  user?: Partial<SessionUser>;
  /** What the role may do; everything when not given. */
  may?: Auth["canFeature"];
  posPermissions?: Partial<Auth["posPermissions"]>;
  /** The page's address. */
  address?: string;
}

/** Who is signed in, for tests that draw only a part of a screen. */
export function signedIn({ user, may = () => true, posPermissions = {} }: Options = {}): Auth {
  const person = { id: "setup-admin-1", name: "Nadia", role: "admin", ...user } as SessionUser;
  return {
    user: person,
    isShared: person.multiCounter === true,
    canAccessPage: () => true,
    canFeature: may,
    posPermissions,
  } as unknown as Auth;
}

/** What jsdom lacks. */
function completeBrowser(): void {
  vi.stubGlobal("requestIdleCallback", () => 0);
  vi.stubGlobal("cancelIdleCallback", () => undefined);
  const nothing = () => undefined;
  vi.stubGlobal(
    "ResizeObserver",
    class {
      observe = nothing;
      unobserve = nothing;
      disconnect = nothing;
    },
  );
  // Newer browsers answer a promise.
  const scroll = async () => undefined;
  Element.prototype.scrollIntoView = scroll;
  Element.prototype.scrollTo = scroll;
}

/** The notices that were shown, newest last. */
function listenToNotices() {
  const said: string[] = [];
  for (const kind of ["success", "info", "warning", "error", "todo"] as const) {
    vi.spyOn(showToast, kind).mockImplementation((message: string) => void said.push(message));
  }
  return said;
}

/**
 * Opens a screen on a real shop with `stored` in it, within the data of every signed-in screen, until the test ends.
 * Answers the shop, and hands and eyes for the page.
 */
export async function openScreen(screen: ReactNode, options: Options = {}) {
  completeBrowser();
  const notices = listenToNotices();
  const shop = await openRealShop(options.stored);
  const page = document.body.appendChild(document.createElement("div"));
  const root = createRoot(page);
  onTestFinished(async () => {
    await act(async () => root.unmount());
    page.remove();
  });
  await act(async () =>
    root.render(
      <MemoryRouter initialEntries={[options.address ?? "/"]}>
        <AuthContext value={signedIn(options)}>
          <ShopData>{screen}</ShopData>
        </AuthContext>
      </MemoryRouter>,
    ),
  );
  return { shop, page, notices, ...handsAndEyes() };
}

/** Popups lie beside the page, so that all of this looks at the whole document; of several, the last one counts. */
function handsAndEyes() {
  const named = (element: Element) => [
    element.getAttribute("aria-label"),
    element.textContent?.trim(),
    element.getAttribute("title"),
  ];
  const find = <Kind extends HTMLElement>(selector: string, name: string): Kind => {
    const all = [...document.querySelectorAll<Kind>(selector)];
    const found =
      all.findLast((each) => named(each).includes(name)) ?? all.findLast((each) => each.textContent?.includes(name));
    if (!found) throw new Error(`No ${selector} is called "${name}".`);
    return found;
  };
  const field = (label: string): HTMLInputElement => {
    const byName = document.querySelector<HTMLInputElement>(`[aria-label="${label}"]`);
    return byName ?? (document.getElementById(find<HTMLLabelElement>("label", label).htmlFor) as HTMLInputElement);
  };
  return {
    find,
    field,
    /** The texts of all elements that fit. */
    texts: (selector: string) => [...document.querySelectorAll(selector)].map(({ textContent }) => textContent ?? ""),
    press: (name: string, selector = "button, a, [role=tab], [role=menuitem]") =>
      act(async () => find(selector, name).click()),
    type: (label: string, text: string) =>
      act(async () => {
        const input = field(label);
        const kind = input.tagName === "TEXTAREA" ? HTMLTextAreaElement : HTMLInputElement;
        Object.getOwnPropertyDescriptor(kind.prototype, "value")?.set?.call(input, text);
        input.dispatchEvent(new Event("input", { bubbles: true }));
      }),
    choose: (label: string, value: string) =>
      act(async () => {
        const select = field(label) as unknown as HTMLSelectElement;
        select.value = value;
        select.dispatchEvent(new Event("change", { bubbles: true }));
      }),
    /** `at` is when it is pressed, in milliseconds: a busy PC is no scanner. */
    key: (
      key: string,
      target: Element = document.activeElement ?? document.body,
      { at, ...more }: KeyboardEventInit & { at?: number } = {},
    ) =>
      act(async () => {
        const event = new KeyboardEvent("keydown", { key, bubbles: true, cancelable: true, ...more });
        if (at !== undefined) Object.defineProperty(event, "timeStamp", { value: at });
        target.dispatchEvent(event);
      }),
    until,
  };
}
