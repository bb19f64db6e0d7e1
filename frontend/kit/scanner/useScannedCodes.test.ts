// @vitest-environment jsdom
import { act, type KeyboardEvent as ReactKeyboardEvent } from "react";
import { expect, onTestFinished, test, vi } from "vitest";
import { openRealShop } from "../../core/testing/realShop";
import { renderHook } from "../../core/testing/renderHook";
import { NO_SCANS, OTHER_CODES, SCAN_FIELD, useScannedCodes } from "./useScannedCodes";
import { useScansKeptOut } from "./useScansKeptOut";

const KNOWN = "89610037";

function fieldWith(attributes: Record<string, string>, element: "input" | "textarea" = "input") {
  const field = document.body.appendChild(document.createElement(element));
  onTestFinished(() => field.remove());
  for (const [name, value] of Object.entries(attributes)) field.setAttribute(name, value);
  // The 12 stands for what somebody had typed before the scan, so a scan that leaks shows up
  // behind it.
  field.value = "12";
  return field;
}

/** Types as a scanner does, one that presses Caps Lock around its codes; answers whether its last key was left to the field. */
function scanInto(field: HTMLInputElement | HTMLTextAreaElement, code: string, end = "Enter"): boolean {
  // `dispatchEvent` answers false once a listener has called `preventDefault` on a cancelable key,
  // which is how the last press tells who got it.
  const press = (key: string) =>
    field.dispatchEvent(new KeyboardEvent("keydown", { key, bubbles: true, cancelable: true }));
  press("CapsLock");
  for (const character of code) {
    press(character);
    // A dispatched key types nothing by itself, so the character is added here, and after the
    // press: the listeners read what the field held before it.
    field.value += character;
  }
  press("CapsLock");
  return press(end);
}

test.each([
  ["a quantity", {}, KNOWN, true],
  ["a quantity, a code that nobody knows", {}, "7777777", true],
  ["a search that takes scans", SCAN_FIELD, KNOWN, false],
  ["the number of a supplier's bill", OTHER_CODES, "7777777", false],
  ["that number, but the shop's own goods", OTHER_CODES, KNOWN, true],
] as const)("a scan into %s", async (_where, attributes, code, isTaken) => {
  const take = vi.fn();
  await renderHook(() => useScannedCodes(take, (text) => text === KNOWN));
  for (const end of ["Enter", "Tab"]) {
    take.mockClear();
    const field = fieldWith(attributes);
    const heard: string[] = [];
    // The hook listens on the window in the capture phase, so a key that it stops never gets as
    // far as this list.
    field.addEventListener("keydown", (event) => heard.push((event as KeyboardEvent).key));
    await act(async () => scanInto(field, code, end));
    expect([take.mock.calls, field.value]).toEqual(isTaken ? [[[code]], "12"] : [[], `12${code}`]);
    // What takes scans by itself does so on Enter.
    const last = isTaken ? "CapsLock" : attributes === SCAN_FIELD ? "Enter" : end;
    // A taken scan loses its end key, which leaves Caps Lock as the last one heard. A field that
    // takes scans by itself hears Enter even after Tab, because the hook stops the Tab and sends
    // an Enter in its place.
    expect(heard.at(-1)).toBe(last);
  }
});

test("a text of several lines keeps what is scanned into it, unless it says otherwise", async () => {
  const take = vi.fn();
  await renderHook(() => useScannedCodes(take));
  expect(scanInto(fieldWith({}, "textarea"), KNOWN)).toBe(true);
  expect(take).not.toHaveBeenCalled();
  // With this mark the text is treated like any other field: it gets its 12 back and the code goes
  // to `take`.
  const numbers = fieldWith(NO_SCANS, "textarea");
  expect(scanInto(numbers, KNOWN)).toBe(false);
  expect([numbers.value, take.mock.calls]).toEqual(["12", [[KNOWN]]]);
});

test("a payment of 12 doesn't become one of 12566 because the eggs' short label was scanned; 99 is nobody's label", async () => {
  await openRealShop({ pos_variants: [{ id: 1, productId: 1, sku: "566", barcode: "566", price: 30, stock: 1 }] });
  const { current: keepScansOut } = await renderHook(() => useScansKeptOut());
  const scans = ["566", "99"].flatMap((code) => [[code, "Enter"] as const, [code, "Tab"] as const]);
  const results = scans.map(([code, end]) => {
    const field = fieldWith({ "data-number": "true" }) as HTMLInputElement;
    field.addEventListener("keydown", (nativeEvent) => {
      const { key, target, timeStamp, repeat } = nativeEvent;
      // The hook wants React's event, so the native one is dressed up as such. `preventDefault` is
      // passed on, or `scanInto` could not see that Enter was refused. `shiftKey` is left out and
      // so counts as not held, which lets Tab end a scan.
      const stop = { preventDefault: () => nativeEvent.preventDefault(), stopPropagation: () => undefined };
      keepScansOut({ key, target, timeStamp, repeat, nativeEvent, ...stop } as unknown as ReactKeyboardEvent);
    });
    return [scanInto(field, code, end), field.value];
  });
  // 566 is in the shop's rows, so 12566 goes back to 12. No row has 99, so 1299 stays and the key
  // is left alone.
  expect(results).toEqual([
    [false, "12"],
    [false, "12"],
    [true, "1299"],
    [true, "1299"],
  ]);
});
