// @vitest-environment jsdom
import { act } from "react";
import { beforeEach, expect, onTestFinished, test, vi } from "vitest";
import { type Auth, AuthContext } from "../../core/auth";
import { CUSTOM_SHORTCUT_EVENT, DEFAULT_POS_SHORTCUTS } from "../../core/settings";
import { renderHook } from "../../core/testing/renderHook";
import { StandInStore } from "../../core/testing/standInStore";
import { saveCustomShortcuts, validateCustomShortcut } from "./customShortcuts";
import { assignSaleKey } from "./saleKeyGroups";
import { CUSTOM_SHORTCUT_ACTIONS, isSaleAction } from "./shortcutActions";
import { shortcutKeyProblem, shortcutKeys } from "./shortcutKeys";
import { useCustomShortcuts } from "./useCustomShortcuts";
import { usePageShortcuts } from "./usePageShortcuts";

const KEY = "pos_user_shortcuts_u-1";
/**
 * Addresses that were opened and ids of buttons that were pressed, in one list, so that a test can
 * check their order too.
 */
const pressed: string[] = [];

beforeEach(() => {
  // The test's page has no layout: everything in it counts as drawn.
  vi.spyOn(Element.prototype, "getClientRects").mockReturnValue([{}] as unknown as DOMRectList);
  // Both key layers ignore a press while the document lacks the focus.
  vi.spyOn(document, "hasFocus").mockReturnValue(true);
  // Emptied in place, since the handlers of the page write to this same array.
  pressed.length = 0;
});

/** Opens a page with the two key layers; its buttons note that they were pressed. */
async function openPage(html: string, { pathname = "/customers", features = true, shortcuts = [] as object[] } = {}) {
  await new StandInStore({ [KEY]: shortcuts }).open();
  document.body.innerHTML = html;
  // Only buttons in the page by now get a handler. One that a test inserts later needs its own, or
  // its press goes unnoticed.
  for (const button of document.querySelectorAll("button")) button.onclick = () => pressed.push(button.id);
  const auth = {
    user: { id: "u-1" },
    canAccessPage: () => true,
    canFeature: () => features,
    posPermissions: { canHoldOrder: true },
  } as unknown as Auth;
  const navigate = (address: string) => void pressed.push(address);
  // Both layers run together as they listen at different stages: the person's keys on the document
  // while the event goes down, the page keys on the window once it has come back up.
  await renderHook(
    () => {
      useCustomShortcuts(pathname, navigate);
      usePageShortcuts(pathname);
    },
    (screen) => <AuthContext value={auth}>{screen}</AuthContext>,
  );
}

/** Presses a key and answers whether the page took it from the browser. */
function press(key: string, more: KeyboardEventInit = {}): boolean {
  // The press starts at the field with the cursor, because the typing rule looks at the event's
  // target.
  const target = document.activeElement ?? document.body;
  // `dispatchEvent` answers false once a listener has called `preventDefault`, which works only on
  // a cancelable event; hence the negation.
  return !target.dispatchEvent(new KeyboardEvent("keydown", { key, bubbles: true, cancelable: true, ...more }));
}
const ctrl = { ctrlKey: true };

test("key presses become texts, and some combinations are kept from people", () => {
  const textOf = (key: string, init: KeyboardEventInit = {}) =>
    shortcutKeys(new KeyboardEvent("keydown", { key, ...init }));
  expect(textOf("h", { ctrlKey: true, shiftKey: true })).toBe("Ctrl+Shift+H");
  expect(textOf("F7")).toBe("F7");
  // In turn: Shift alone is no sufficient modifier, a digit is no letter, a function key must
  // stand alone, AltGr writes characters, and the letter is outside A to Z.
  expect([
    textOf("H", { shiftKey: true }),
    textOf("1", ctrl),
    textOf("F5", ctrl),
    textOf("e", { ctrlKey: true, altKey: true, modifierAltGraph: true }),
    textOf("ا", ctrl),
  ]).toEqual([undefined, undefined, undefined, undefined, undefined]);

  // Reserved combinations are compared as whole texts, so the added Shift makes the last one
  // differ from the reserved "Ctrl+Alt+Win+B". F3 passes here because the sale keys are checked
  // elsewhere, in `validateCustomShortcut`.
  const good = ["Win+J", "Ctrl+R", "F3", "Ctrl+Alt+Win+Shift+B"];
  expect(good.map(shortcutKeyProblem)).toEqual(good.map(() => undefined));
  // "Alt+Ctrl+H" fails by its order alone: the pattern wants Ctrl before Alt, as `shortcutKeys`
  // writes them.
  for (const malformed of ["H", "Shift+H", "Ctrl+F5", "Alt+Ctrl+H", ""]) {
    expect(shortcutKeyProblem(malformed)).toMatch(/^Use Ctrl, Alt/);
  }
  for (const reserved of ["Win+K", "Ctrl+S", "F12", "Ctrl+Alt+Win+B"]) {
    expect(shortcutKeyProblem(reserved)).toMatch(/is reserved/);
  }
  // Of these, 36 are written out in the lists of actions and 18 come from the navigation, so a
  // page added there changes the number as well. An id used twice would count once and hide an
  // action from the lookup by id.
  expect(new Set(CUSTOM_SHORTCUT_ACTIONS.map(({ id }) => id)).size).toBe(54);
});

test("a shortcut is refused when its keys or its feature are taken", async () => {
  const saved = [{ action: "products.add", keys: "Ctrl+H" }];
  const problem = (action: string, keys: string, replacing?: string) =>
    validateCustomShortcut({ action, keys }, saved, DEFAULT_POS_SHORTCUTS, replacing);
  // The order of the checks shows here: Ctrl+H is taken too, but the unknown feature is reported
  // first.
  expect(problem("nowhere", "Ctrl+H")).toBe("Choose a supported feature.");
  expect(problem("cash.in", "Ctrl+H")).toBe("Ctrl+H is already assigned to Add product.");
  expect(problem("products.add", "Ctrl+J")).toBe("This feature already has a custom shortcut. Edit it instead.");
  // With `replacing` the saved row is left out of the comparison, so a shortcut being edited may
  // keep its own keys.
  expect(problem("products.add", "Ctrl+H", "products.add")).toBeUndefined();
  expect(problem("cash.in", "F3")).toBe("F3 is already used by an existing shortcut. Choose another key.");

  const store = await new StandInStore({}).open();
  // Each row is checked against those before it, so the second copy meets the first. The refusal
  // comes before anything is written, which is why the store is still empty afterwards.
  await expect(saveCustomShortcuts("u-1", [...saved, ...saved])).rejects.toThrow("Ctrl+H is already assigned");
  expect(store.value(KEY)).toBeNull();
  await saveCustomShortcuts("u-1", saved);
  expect(store.value(KEY)).toEqual(saved);
});

test("a function key moves only within its screen", () => {
  const { keys, movedFrom } = assignSaleKey(DEFAULT_POS_SHORTCUTS, "heldPanel", "F2");
  expect([keys.heldPanel, keys.findCart, movedFrom]).toEqual(["F2", "", "findCart"]);
  // The same F2 is left with `findCart` here, since the two actions have different scopes.
  expect(assignSaleKey(DEFAULT_POS_SHORTCUTS, "ordersSearch", "F2").movedFrom).toBeUndefined();
});

test("a person's keys open pages and press controls, but wait while somebody types", async () => {
  const shortcuts = [
    { action: "nav:/products", keys: "Ctrl+H" },
    { action: "customers.add", keys: "Ctrl+J" },
    { action: "cash.add", keys: "Ctrl+K" },
    { action: "form.save", keys: "Ctrl+M" },
    // The sale screen has taken this key since.
    { action: "customers.list", keys: "F3" },
  ];
  await openPage(
    `<button id="add" data-shortcut-action="customers.add"></button>
     <button id="list" data-shortcut-action="customers.list"></button>
     <button id="cash" data-shortcut-action="cash.add"></button>
     <button id="page save" data-shortcut-action="form.save"></button><input>`,
    { shortcuts },
  );
  // The page is /customers, so Ctrl+K, bound to an action of /cash-book, is left to the browser
  // although its button is there.
  expect([press("h", ctrl), press("j", ctrl), press("k", ctrl), press("F3")]).toEqual([true, true, false, false]);
  // A held key is still taken from the browser but acts no second time: the list below has "add"
  // once.
  expect(press("j", { ...ctrl, repeat: true })).toBe(true);
  expect(pressed).toEqual(["/products", "add"]);

  document.querySelector("input")?.focus();
  // With the cursor in the input Ctrl+H is left to the field, while saving a form is allowed
  // during typing.
  expect([press("h", ctrl), press("m", ctrl)]).toEqual([false, true]);
  document.body.insertAdjacentHTML(
    "beforeend",
    `<div role="dialog"><button disabled data-shortcut-action="form.save"></button>
     <button id="popup save" data-shortcut-action="form.save"></button></div>`,
  );
  const save = document.getElementById("popup save") as HTMLButtonElement;
  save.onclick = () => pressed.push(save.id);
  // The popup is now searched in place of the page, and its disabled first button is skipped.
  press("m", ctrl);
  expect(pressed).toEqual(["/products", "add", "page save", "popup save"]);
});

test("whatever a shortcut presses stands on a screen", () => {
  // Read as plain text and without the tests, whose own markup would otherwise count as a screen.
  // The list of actions is a .ts file, so it can't vouch for itself either.
  const sources = import.meta.glob(["../../**/*.tsx", "!../../**/*.test.tsx"], {
    query: "?raw",
    import: "default",
    eager: true,
  });
  const screens = Object.values(sources).join();
  // Opening a page and telling the sale screen need no control. For the others the mark is the
  // attribute in the selector, such as `data-popup-close`, or else the id in quotes, such as
  // "customers.add".
  const marks = CUSTOM_SHORTCUT_ACTIONS.filter((action) => !(action.destination || isSaleAction(action))).map(
    ({ id, selector }) => selector?.match(/data-[^\]]+/)?.[0] ?? `"${id}"`,
  );
  // This proves that a mark occurs in some source, not that it is drawn on the action's own route.
  expect(marks.filter((mark) => !screens.includes(mark))).toEqual([]);
});

test("the sale screen is told what to do, and a role without the right has no shortcut", async () => {
  const heard = vi.fn();
  window.addEventListener(CUSTOM_SHORTCUT_EVENT, heard);
  onTestFinished(() => window.removeEventListener(CUSTOM_SHORTCUT_EVENT, heard));
  const shortcuts = [
    { action: "pos.hold", keys: "Ctrl+H" },
    { action: "pos.checkout", keys: "Ctrl+J" },
  ];
  await openPage("<input data-cursor-rests>", { pathname: "/pos", shortcuts });
  const search = document.querySelector("input") as HTMLInputElement;
  search.focus();
  // The empty search counts as resting, so Ctrl+H works in it. Ctrl+J fails for the role:
  // `openPage` grants `canHoldOrder` alone.
  expect([press("h", ctrl), press("j", ctrl)]).toEqual([true, false]);
  search.value = "tea";
  // Once the field has text, the same press counts as typing.
  expect(press("h", ctrl)).toBe(false);
  expect(heard.mock.calls.map(([event]) => event.detail)).toEqual([{ action: "hold", handled: false }]);

  await openPage('<button id="add" data-shortcut-action="customers.add"></button>', {
    features: false,
    shortcuts: [{ action: "customers.add", keys: "Ctrl+L" }],
  });
  expect(press("l", ctrl)).toBe(false);
});

test("F1, F9 and F12 find their field and their buttons", async () => {
  // The page is full of near misses: Print buttons in the navigation and in a table row, a number
  // field whose placeholder says "Search", and a listbox that must not pass for an open popup, or
  // the keys would look only inside it.
  const page = `<nav><button id="nav">Print</button></nav>
    <main><input data-number placeholder="Search amount"><input id="search" placeholder="Scan or type" value="abc">
    <table><tbody><tr><td><button id="row">Print</button></td></tr></tbody></table>
    <button id="print"> Print list</button><button id="save" data-shortcut-action="form.save"></button>
    <div role="listbox" data-in-page></div>
    <form><input id="own"><button id="percent" type="button">%</button>
    <button id="own save" type="button" data-shortcut-action="form.save"></button></form></main>`;
  await openPage(page);
  await act(async () => expect([press("F1"), press("F9"), press("F12")]).toEqual([true, true, true]));
  // F12 takes the cursor out of the search before it saves and then puts it back, so it is still
  // there after all three keys.
  expect(document.activeElement?.id).toBe("search");
  document.getElementById("own")?.focus();
  await act(async () => void press("F12"));
  // "own save" comes last because the form with the cursor goes before the first save button of
  // the page.
  expect(pressed).toEqual(["print", "save", "own save"]);
  // What is typed for all sizes counts once they are left, be it from the button for its percentage.
  const percent = document.getElementById("percent");
  const left = vi.fn();
  percent?.addEventListener("focusout", left);
  percent?.focus();
  await act(async () => void press("F12"));
  // The button was left once and has the cursor again.
  expect([left.mock.calls.length, document.activeElement]).toEqual([1, percent]);
  expect(press("F9", { shiftKey: true })).toBe(false);
});

test.each([
  ["/pos", "F1", false],
  ["/pos/orders", "F1", true],
  ["/pos/orders", "F9", false],
])("on %s the page key %s is taken: %s", async (pathname, key, isTaken) => {
  // The page is empty, so the F1 taken on /pos/orders also shows that the browser's help is held
  // back when there is no search field.
  await openPage("", { pathname });
  expect(press(key)).toBe(isTaken);
});
