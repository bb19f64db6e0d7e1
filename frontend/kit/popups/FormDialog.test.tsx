// @vitest-environment jsdom
import { User } from "lucide-react";
import { act } from "react";
import { createRoot } from "react-dom/client";
import { expect, onTestFinished, test, vi } from "vitest";
import { Refusal } from "../../../shared/refusal";
import "../../core/testing/renderHook";
import { useAction } from "../behaviour/useAction";
import { useForm } from "../behaviour/useForm";
import { NumberField } from "../fields/NumberField";
import { TextField } from "../fields/TextField";
import { FormDialog } from "./FormDialog";

/**
 * Shared by both dialogs below: NameDialog passes the name alone, PaymentDialog the word "payment"
 * and then the amount.
 */
const save = vi.fn<(name: string, amount?: string) => Promise<void>>();
const close = vi.fn();

/**
 * The check trims first, so a name of spaces counts as missing; false means nothing is wrong.
 */
function NameDialog() {
  const form = useForm({ name: "" }, ({ name }) => ({ name: !name.trim() && "Name is required" }));
  const action = useAction("The name could not be saved.");
  return (
    <FormDialog
      title="Name"
      icon={User}
      form={form}
      action={action}
      submitLabel="Save"
      onSave={() => action.run(() => save(form.values.name))}
      onClose={close}
    >
      <TextField label="Name" {...form.field("name")} />
    </FormDialog>
  );
}

/**
 * Clearing forgets earlier calls but keeps what a spy returns, so a test may set up its spies
 * before it opens the dialog. The unmount afterwards matters because the field is looked up in the
 * whole document.
 */
async function openDialog(Dialog = NameDialog) {
  vi.clearAllMocks();
  const root = createRoot(document.body.appendChild(document.createElement("div")));
  onTestFinished(() => act(() => root.unmount()));
  await act(async () => root.render(<Dialog />));
  const field = document.querySelector("input") as HTMLInputElement;
  return {
    field,
    type: (text: string) =>
      act(async () => {
        // React remembers the value set through the element's own property and would ignore the
        // event as no change. The prototype's setter goes round that memory.
        Object.getOwnPropertyDescriptor(HTMLInputElement.prototype, "value")?.set?.call(field, text);
        field.dispatchEvent(new Event("input", { bubbles: true }));
      }),
  };
}

const press = (name: string) =>
  act(async () => {
    const buttons = [...document.querySelectorAll("button")];
    // The last match wins, so a popup rendered later goes before the one under it. A name that no
    // button has presses nothing and raises no error.
    buttons.findLast((button) => [button.ariaLabel, button.textContent].includes(name))?.click();
  });
const said = () => [...document.querySelectorAll('[role="alert"]')].map(({ textContent }) => textContent);

test("nothing is saved while a check finds something wrong", async () => {
  const { field, type } = await openDialog();
  // The dialog opens with the focus in this field. Without the blur, the check below would pass
  // even if a failed save didn't bring the focus back.
  field.blur();
  await press("Save");
  expect([said(), document.activeElement, save.mock.calls.length]).toEqual([["Name is required"], field, 0]);
  await type("Amina");
  expect(said()).toEqual([]);
  await press("Save");
  expect(save).toHaveBeenCalledExactlyOnceWith("Amina");
});

test("a refusal is shown in its own words, a fault in the dialog's, and one saving goes on at a time", async () => {
  const log = vi.spyOn(console, "error").mockReturnValue();
  const { type } = await openDialog();
  await type("Amina");
  save.mockRejectedValueOnce(new Refusal("The name is taken."));
  await press("Save");
  expect([said(), log.mock.calls.length]).toEqual([["The name is taken."], 0]);
  save.mockRejectedValueOnce(new TypeError("x is undefined"));
  await press("Save");
  expect([said(), log.mock.calls.length]).toEqual([["The name could not be saved."], 1]);

  let finish = () => {};
  // This promise stays pending until finish is called, which holds the dialog busy while the next
  // presses try to save again and to close.
  save.mockReturnValueOnce(new Promise((resolve) => (finish = resolve)));
  await press("Save");
  await press("Saving…");
  await press("Close");
  // Three saves are the two rejected ones and the pending one; the press on "Saving…" added none.
  expect([save.mock.calls.length, close.mock.calls.length]).toEqual([3, 0]);
  await act(async () => finish());
});

test("the cross asks only when something was typed", async () => {
  const { type } = await openDialog();
  // close is a mock, so the dialog stays rendered after it and the test can go on with the same
  // one.
  await press("Close");
  expect(close).toHaveBeenCalledOnce();
  await type("Amina");
  await press("Close");
  await press("Cancel and stay on this page");
  await press("Close");
  expect(close).toHaveBeenCalledOnce();
  await press("Save changes and continue");
  expect(save).toHaveBeenCalledExactlyOnceWith("Amina");
  await press("Close");
  await press("Discard changes and leave");
  expect(close).toHaveBeenCalledTimes(2);
});

test("the keyboard stays in the dialog when the page under it is ready later and wants it", async () => {
  // jsdom has no layout and reports no rectangles, which FormPopup takes for a hidden popup and
  // then leaves the focus alone. One rectangle makes it count as shown.
  vi.spyOn(Element.prototype, "getClientRects").mockReturnValue([new DOMRect()] as unknown as DOMRectList);
  onTestFinished(() => void vi.restoreAllMocks());
  const { field } = await openDialog();
  const search = document.body.appendChild(document.createElement("input"));
  onTestFinished(() => search.remove());
  search.focus();
  expect(document.activeElement).toBe(field);
});

/**
 * Its check finds nothing wrong, so only what happens to Enter decides whether an amount is saved.
 */
function PaymentDialog() {
  const form = useForm({ amount: "" }, () => ({}));
  const action = useAction("The payment could not be saved.");
  return (
    <FormDialog
      title="Payment"
      icon={User}
      form={form}
      action={action}
      submitLabel="Save"
      onSave={() => action.run(() => save("payment", form.values.amount))}
      onClose={close}
    >
      <NumberField label="Amount" {...form.field("amount")} />
    </FormDialog>
  );
}

/** Milliseconds from character to character of a key that is held down. */
const HELD = 30;

// Each run is a text, the milliseconds between its characters and the pause before its first one.
// Then come the amount that must be saved, if any, and what must be left in the field.
test.each([
  ["a scan", [["4512", 5, 120]], undefined, ""],
  [
    "a scan behind an amount",
    [
      ["50", 120, 120],
      ["4512", 5, 300],
    ],
    undefined,
    "50",
  ],
  ["a person", [["4512", 120, 120]], "4512", "4512"],
  [
    "a key for two noughts",
    [
      ["1", 120, 120],
      ["00", 1, 150],
      ["00", 1, 150],
    ],
    "10000",
    "10000",
  ],
  [
    "a nought that is held down",
    [
      ["70", 120, 120],
      ["0000", HELD, 500],
    ],
    "700000",
    "700000",
  ],
] satisfies [string, [string, number, number][], string | undefined, string][])(
  "%s in an amount, and Enter",
  async (_who, typed, saved, left) => {
    const { field, type } = await openDialog(PaymentDialog);
    const press = (key: string, at: number, repeat = false) => {
      const event = new KeyboardEvent("keydown", { key, repeat, bubbles: true, cancelable: true });
      // An event's own timeStamp is read-only and tells the real time; defining it on the instance
      // sets the rhythm without waiting.
      Object.defineProperty(event, "timeStamp", { value: at });
      return act(async () => field.dispatchEvent(event));
    };
    let at = 1_000;
    for (const [text, gap, pause] of typed) {
      // The inner loop adds the gap before each character, the first too, so it is taken off here.
      // For the scan behind "50", whose last key is at 1240, 295 and then 5 are added: "4" comes
      // at 1540, 300 after the nought.
      at += pause - gap;
      for (const key of text) {
        at += gap;
        await press(key, at, gap === HELD);
        // A made-up keydown writes no text, so the character is added by hand, to whatever the
        // field holds after the key was handled.
        await type(field.value + key);
      }
    }
    // Enter keeps the rhythm of a scan or a held key, 5 or 30 ms after the last character;
    // otherwise it comes after 150, as with the two noughts sent 1 ms apart.
    const lastGap = typed.at(-1)?.[1] ?? 0;
    const isLeft = await press("Enter", at + ([5, HELD].includes(lastGap) ? lastGap : 150));
    // dispatchEvent gives false when a handler prevented the key. Only an Enter that got through
    // submits, which a browser would do by itself.
    if (isLeft) await act(async () => field.form?.requestSubmit());
    expect(save.mock.calls).toEqual(saved ? [["payment", saved]] : []);
    expect(field.value).toBe(left);
  },
);
