// @vitest-environment jsdom
import { expect, onTestFinished, test } from "vitest";
import { watchNumberFields } from "./numberFields";

test("a key that no number begins with doesn't take the place of one; behind a digit each is written", () => {
  onTestFinished(watchNumberFields());
  document.body.innerHTML = '<input data-number value="20" /><input />';
  const [number, text] = [...document.querySelectorAll("input")] as [HTMLInputElement, HTMLInputElement];
  // dispatchEvent answers false once a listener has called preventDefault, which needs a
  // cancelable event. An event made by a script writes nothing, so the field keeps its 20
  // throughout.
  const isWritten = (field: Element, data: string, inputType = "insertText") =>
    field.dispatchEvent(new InputEvent("beforeinput", { data, inputType, bubbles: true, cancelable: true }));
  const keys = ["7", "۷", ".", "،", "-", "%", "*", "e", "x", "/", "ک", "+", " "];
  // Marking everything puts the start of the selection at 0: no digit stands before it, and the
  // keys are judged as the first of a number.
  number.select();
  expect(keys.filter((key) => isWritten(number, key))).toEqual(["7", "۷", ".", "،", "-", "%", "*", "/"]);
  // The point is refused only because the refused key before it was an s; alone, as above, it
  // passes.
  expect([..."Rs. 50"].filter((key) => isWritten(number, key))).toEqual(["5", "0"]);
  // The cursor now stands behind the 2, so even letters pass.
  number.setSelectionRange(1, 1);
  expect(keys.filter((key) => isWritten(number, key))).toEqual(keys);
  expect([isWritten(text, "e"), isWritten(number, "Rs. 1,250", "insertFromPaste")]).toEqual([true, true]);
});

test("the wheel takes the cursor out of a number, and leaves it in a text", () => {
  onTestFinished(watchNumberFields());
  document.body.innerHTML = "<input data-number /><input />";
  // The wheel event has to bubble, since the listener sits on the document.
  const keepsFocus = [...document.querySelectorAll("input")].map((field) => {
    field.focus();
    field.dispatchEvent(new WheelEvent("wheel", { bubbles: true }));
    return document.activeElement === field;
  });
  expect(keepsFocus).toEqual([false, true]);
});
