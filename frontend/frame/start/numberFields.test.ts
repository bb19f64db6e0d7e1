// @vitest-environment jsdom
import { expect, onTestFinished, test } from "vitest";
import { watchNumberFields } from "./numberFields";

test("a key that no number has in it doesn't get into one", () => {
  onTestFinished(watchNumberFields());
  document.body.innerHTML =
    "<input data-number /><input /><input data-number data-percent /><input data-number data-amount />";
  const isWritten = (field: Element, data: string, inputType = "insertText") =>
    field.dispatchEvent(new InputEvent("beforeinput", { data, inputType, bubbles: true, cancelable: true }));
  const [number, text, percentage, amount] = [...document.querySelectorAll("input")] as [
    Element,
    Element,
    Element,
    HTMLInputElement,
  ];
  const keys = ["7", "۷", ".", "،", "-", "%", "*", "e", "x", "/", "ک", " "];
  expect(keys.filter((key) => isWritten(number, key))).toEqual(["7", "۷", ".", "،", "-", "%", "*", "/"]);
  expect(keys.filter((key) => isWritten(percentage, key))).toEqual(["7", "۷", ".", "،", "-", "*", "/"]);
  expect([isWritten(text, "e"), isWritten(number, "Rs. 1,250", "insertFromPaste")]).toEqual([true, true]);
  // A letter that took the place of the marked quantity would leave the next digit behind it.
  expect(isWritten(amount, "g")).toBe(false);
  amount.value = "250";
  expect(isWritten(amount, "g")).toBe(true);
});

test("the wheel takes the cursor out of a number, and leaves it in a text", () => {
  onTestFinished(watchNumberFields());
  document.body.innerHTML = "<input data-number /><input />";
  const keepsFocus = [...document.querySelectorAll("input")].map((field) => {
    field.focus();
    field.dispatchEvent(new WheelEvent("wheel", { bubbles: true }));
    return document.activeElement === field;
  });
  expect(keepsFocus).toEqual([false, true]);
});
