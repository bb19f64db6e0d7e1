// @vitest-environment jsdom
import { act } from "react";
import { createRoot } from "react-dom/client";
import { expect, onTestFinished, test } from "vitest";
import type { CartLine } from "../../../shared/records/sale";
import { typeInto } from "../../kit";
import { RxPanel } from "./RxPanel";

(globalThis as { IS_REACT_ACT_ENVIRONMENT?: boolean }).IS_REACT_ACT_ENVIRONMENT = true;

test.each([
  ["Dr. Imran", "Imran"],
  ["dr Drabu", "Drabu"],
  ["Drabu", "Drabu"],
])("the doctor %j has one title wherever the name is shown", async (typed, doctor) => {
  let cart: readonly CartLine[] = [
    { cartId: "1", productId: 1, name: "Xanax", sku: "1", quantity: 1, price: 12, rx: true },
  ];
  const panel = document.body.appendChild(document.createElement("div"));
  const root = createRoot(panel);
  onTestFinished(() => act(() => root.unmount()));
  await act(async () =>
    root.render(
      <RxPanel
        cart={cart}
        setCart={(next) => {
          cart = next;
        }}
        customerName="Nadia"
        focusSearch={() => undefined}
      />,
    ),
  );
  const field = panel.querySelector<HTMLInputElement>("[placeholder='Doctor name']");
  await act(async () => field && typeInto(field, typed));
  await act(async () => panel.querySelector("button")?.click());
  expect(cart[0]?.rxInfo).toEqual({ patient: "Nadia", doctor, ref: "" });
});
