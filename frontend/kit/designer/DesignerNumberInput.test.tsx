// @vitest-environment jsdom
import { act, useState } from "react";
import { createRoot } from "react-dom/client";
import { expect, onTestFinished, test } from "vitest";
import "../../core/testing/renderHook";
import { DesignerNumberInput } from "./DesignerNumberInput";

/**
 * React keeps its own setter on each input to remember the last value it saw. Writing through the
 * prototype's setter goes past it, so the input event counts as a change; with a plain assignment
 * React would drop the event and onChange would not run.
 */
const writeValue = Object.getOwnPropertyDescriptor(HTMLInputElement.prototype, "value")?.set;

interface Drawn {
  allowEmpty: boolean;
  told: (number | undefined)[];
  set(value: number | undefined): void;
}

/** Holds 12 at first, and lists everything that it is told. */
function Owner({ drawn }: { drawn: Drawn }) {
  const [value, setValue] = useState<number | undefined>(12);
  drawn.set = setValue;
  // The number goes back in as the value, as with a real owner, so what the box shows after it is
  // left is what was told last.
  const tell = (number: number | undefined) => {
    drawn.told.push(number);
    setValue(number);
  };
  const { allowEmpty } = drawn;
  const measure = { value, min: 6, max: 48, allowEmpty, onValueChange: tell, resolveEmptyOnFocus: () => 18 };
  return <DesignerNumberInput {...measure} />;
}

async function drawBox(allowEmpty: boolean) {
  const drawn: Drawn = { allowEmpty, told: [], set: () => {} };
  const page = document.body.appendChild(document.createElement("div"));
  const root = createRoot(page);
  onTestFinished(() => act(() => root.unmount()));
  await act(async () => root.render(<Owner drawn={drawn} />));
  const box = page.querySelector("input") as HTMLInputElement;
  const type = (text: string) =>
    act(async () => {
      // Focus comes first, as for a person: it fills the draft from the owner's value, and the
      // text then replaces that.
      box.focus();
      writeValue?.call(box, text);
      box.dispatchEvent(new Event("input", { bubbles: true }));
    });
  // The list is shared with the owner, so numbers told later show up in it. The setter is looked
  // up at the call, since the owner puts it in place only when it is drawn.
  return { ...drawn, set: (value: number | undefined) => act(async () => drawn.set(value)), box, type };
}

// The bounds are 6 and 48, so 5 and 49 are marked, tell nothing and give way to 12 when the box is
// left. An empty text is never marked; it reaches the owner, as undefined, only where empty is
// allowed.
test.each([
  { text: "7.5", told: [7.5], isMarked: false, left: "7.5" },
  { text: "5", told: [], isMarked: true, left: "12" },
  { text: "49", told: [], isMarked: true, left: "12" },
  { text: "", told: [], isMarked: false, left: "12" },
  { text: "", allowEmpty: true, told: [undefined], isMarked: false, left: "" },
])("$text tells the owner $told and leaves $left behind", async ({ text, allowEmpty = false, ...expected }) => {
  const { box, type, told } = await drawBox(allowEmpty);
  expect(box.title).toBe(allowEmpty ? "6 to 48; blank = Auto" : "6 to 48");
  await type(text);
  expect({ told, isMarked: box.ariaInvalid === "true" }).toEqual({ told: expected.told, isMarked: expected.isMarked });
  await act(async () => box.blur());
  expect([box.value, box.ariaInvalid]).toEqual([expected.left, null]);
});

test("what is typed stays while the owner changes, and Escape gives it up without closing what is around", async () => {
  const { box, type, set, told } = await drawBox(true);
  await type("3");
  // 3 is below the minimum and was not handed on, so only the draft holds it while the owner moves
  // to 20.
  await set(20);
  expect(box.value).toBe("3");
  let heard = 0;
  const hear = () => {
    heard += 1;
  };
  // The box listens on the window, which the capture phase reaches before the document, so even a
  // capturing listener here hears nothing.
  document.addEventListener("keydown", hear, { capture: true });
  onTestFinished(() => document.removeEventListener("keydown", hear, { capture: true }));
  await act(async () => box.dispatchEvent(new KeyboardEvent("keydown", { key: "Escape", bubbles: true })));
  expect([box.value, heard, document.activeElement === box]).toEqual(["20", 0, true]);

  await act(async () => box.blur());
  await set(undefined);
  // Somebody who enters the empty box starts from what is drawn, and has changed nothing yet.
  await act(async () => box.focus());
  // The 18 is only a draft from resolveEmptyOnFocus. The list is empty because 3 was refused and
  // the outside changes don't pass through tell.
  expect([box.value, told]).toEqual(["18", []]);
});
