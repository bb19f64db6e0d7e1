// @vitest-environment jsdom
import { expect, test, vi } from "vitest";
import type { CatalogueItem } from "../../catalogue";
import { openScreen } from "../../core/testing/openScreen";
import { QtyPrompt } from "./QtyPrompt";

// Covers the stock message and the mouse handling of the open dialog. Stock 48 is what can still
// be added and 2 are on the bill already, so 49 is refused although the message speaks of 50.
test("a weight is asked for with all that is in stock in view, and a press beside the fields leaves the keyboard where the weight is typed", async () => {
  const rice = { name: "Rice" } as CatalogueItem;
  const price = { unit: "Kg", rate: 320, costOf: (quantity: number) => 320 * quantity, stock: 48, onBill: 2 };
  const nothing = () => undefined;
  const { field, find, type } = await openScreen(
    <QtyPrompt product={rice} price={price} onAdd={nothing} onClose={nothing} onCheckout={nothing} />,
  );
  // dispatchEvent answers false once a handler has called preventDefault, which works only for a
  // cancelable event. False therefore means that the focus stays where it was.
  const press = (target: Element) =>
    target.dispatchEvent(new window.MouseEvent("mousedown", { bubbles: true, cancelable: true }));
  expect(press(find("[role=dialog]", "Quantity of Rice"))).toBe(false);
  expect(press(field("Amount (Rs.)"))).toBe(true);
  await type("Quantity (kg)", "49");
  expect(document.querySelector("[role=alert]")?.textContent).toBe("Only 50 kg in stock, 2 on this bill");
  await type("Quantity (kg)", "2 bori");
  expect(document.querySelector("[role=alert]")?.textContent).toBe("Write it as one number, in digits alone.");
});

// The quantity is focused and selected as a whole first, since the prompt empties itself for a
// letter only in that state. Enter then finds a quantity of 0, and onAdd is not called.
test("a word that is typed over the one kilo leaves nothing to sell", async () => {
  const rice = { name: "Rice" } as CatalogueItem;
  const price = { unit: "Kg", rate: 320, costOf: (quantity: number) => 320 * quantity, stock: 48, onBill: 0 };
  const onAdd = vi.fn();
  const { field, key } = await openScreen(
    <QtyPrompt product={rice} price={price} onAdd={onAdd} onClose={vi.fn()} onCheckout={vi.fn()} />,
  );
  const quantity = field("Quantity (kg)");
  quantity.focus();
  quantity.select();
  await key("h", quantity);
  await key("Enter", quantity);
  expect([quantity.value, onAdd.mock.calls]).toEqual(["", []]);
});
