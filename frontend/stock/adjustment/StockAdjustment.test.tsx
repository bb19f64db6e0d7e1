// @vitest-environment jsdom
import { act } from "react";
import { expect, test } from "vitest";
import type { Variant } from "../../../shared/records/product";
import { openScreen } from "../../core/testing/openScreen";
import { typeInto } from "../../kit";
import { StockAdjustment } from "./StockAdjustment";

const SOAP = "8961000000006";
const RICE = "8961000000013";
const variant = (id: number, sku: string) => ({
  id,
  productId: id,
  sku,
  barcode: sku,
  price: 100,
  cost: 80,
  stock: 10,
});

test("a scanned code chooses its item and is never a quantity, nor does a quantity go to another item", async () => {
  const stored = {
    pos_products: [
      { id: 1, name: "Soap", status: "Active" },
      { id: 2, name: "Rice", status: "Active" },
    ],
    pos_variants: [variant(1, SOAP), variant(2, RICE)],
  };
  const screen = await openScreen(<StockAdjustment />, { stored });
  const { shop, page, field, type, press, until, notices } = screen;
  /** Into whatever has the cursor. */
  const scan = (code: string) =>
    act(async () => {
      const key = (name: string) =>
        document.activeElement?.dispatchEvent(
          new KeyboardEvent("keydown", { key: name, bubbles: true, cancelable: true }),
        );
      for (const character of code) {
        key(character);
        const input = document.activeElement;
        if (input instanceof HTMLInputElement) typeInto(input, input.value + character);
      }
      key("Enter");
    });

  await until(() => field("Select Product *"));
  await scan(SOAP);
  expect(document.activeElement).toBe(field("Quantity *"));
  await type("Quantity", "5");
  await scan(RICE);
  expect(notices).toEqual(["Save the 5 of Soap first, or empty the quantity. Then scan again."]);
  expect(field("Quantity *").value).toBe("5");

  await press("Add 5 Units");
  await until(() => expect(page.textContent).toContain("New stock: 15"));
  await scan(RICE);
  expect([field("Select Product *").value, field("Quantity *").value]).toEqual([
    `Rice — ${RICE} (Current: 10 units)`,
    "",
  ]);
  expect((shop.value("pos_variants") as Variant[]).map(({ stock }) => stock)).toEqual([15, 10]);
});
