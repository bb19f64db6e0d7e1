// @vitest-environment jsdom
import { expect, test } from "vitest";
import { openScreen } from "../../core/testing/openScreen";
import { AddProduct } from "./AddProduct";

test("a pack that is scanned into its name or its stock has its code under Barcode", async () => {
  const { field, type, key, until } = await openScreen(<AddProduct />, { stored: { biz_type: "grocery" } });
  await until(() => expect(field("Stock, row 1")).toBeTruthy());
  // Key times are set by hand: characters 5 ms apart read as a scanner, and 5 seconds between
  // scans keep them separate.
  let at = 1_000;
  const scan = async (label: string, code: string) => {
    at += 5_000;
    for (const [place, character] of [...code].entries()) {
      await key(character, field(label), { at: at + 5 * place });
      // The key event alone doesn't fill the field, so each character is typed as well.
      await type(label, field(label).value + character);
    }
    await key("Enter", field(label), { at: at + 5 * code.length });
  };
  const values = () => ["Product Name", "Barcode, row 1", "Stock, row 1"].map((label) => field(label).value);

  await type("Stock, row 1", "24");
  await scan("Stock, row 1", "8961014000516");
  expect(values()).toEqual(["", "8961014000516", "24"]);
  // Barcode is taken by now: the code leaves the name but doesn't replace the first one.
  await scan("Product Name", "8964000330015");
  expect(values()).toEqual(["", "8961014000516", "24"]);

  // Once Barcode is empty, the same scan is put there.
  await type("Barcode, row 1", "");
  await scan("Product Name", "8964000330015");
  expect(values()).toEqual(["", "8964000330015", "24"]);
});
