// @vitest-environment jsdom
import { act } from "react";
import { expect, test } from "vitest";
import { stockOf } from "../../catalogue/testing/goods";
import { DraftStore, TabDrafts } from "../../core/posDrafts";
import { openScreen } from "../../core/testing/openScreen";
import { saleIn } from "../draft/saleDraft";
import { POSSales } from "../screen/POSSales";

const MAY = {
  canEditCart: true,
  canDeleteCartItem: true,
  canClearCart: true,
  canCompleteSale: true,
  canCreditSale: true,
};
const bilal = { customerId: "1", name: "Bilal", phone: "0300", credit: true, paid: "50", creditLimit: 0 };

test("a sale that was cleared by mistake comes back whole, until the next customer's begins", async () => {
  const { stored } = stockOf({ id: 1, name: "Urea" }, { id: 2, name: "Potash" });
  const drafts = new DraftStore();
  const sale = saleIn(drafts);
  const screen = (
    <TabDrafts value={drafts}>
      <POSSales />
    </TabDrafts>
  );
  const customers = [{ id: 1, name: "Bilal", phone: "0300" }];
  const till = await openScreen(screen, { stored: { ...stored, pos_customers: customers }, posPermissions: MAY });
  // Enters a code as a scan would: 1001 is Urea and 1002 Potash. The same code twice raises the
  // quantity of one line to 2.
  const add = async (code: string) => {
    await till.type("Search or scan a product", code);
    await till.key("Enter", till.field("Search or scan a product"));
  };
  // The amount paid is undefined when the sale has no account, which is how an empty sale reads
  // below.
  const onSale = () => [sale.get("cart").map(({ name, quantity }) => [name, quantity]), sale.get("account")?.paid];

  await add("1001");
  await add("1001");
  await add("1002");
  await act(async () => {
    sale.set("account", bilal);
    sale.set("discountInput", "20");
    // clearSale resets this field before it takes its snapshot, so after the undo it is empty
    // while the goods, the account and the discount are back.
    sale.set("addingCustomer", "a form");
  });
  await till.press("Clear");
  expect([onSale(), sale.get("discountInput")]).toEqual([[[], undefined], ""]);
  // Quantities are added up, not lines: 2 Urea and 1 Potash make 3 items.
  expect(till.texts("[role=status] .font-strong")).toEqual(["3 items"]);

  await till.press("Undo remove");
  const lines = [
    ["Urea", 2],
    ["Potash", 1],
  ];
  expect([onSale(), sale.get("discountInput"), sale.get("addingCustomer")]).toEqual([[lines, "50"], "20", ""]);
  expect(till.texts("[aria-label='Undo remove']")).toEqual([]);

  // Del after a double read: how many went is all that tells it from one.
  for (const [line, card] of [
    ["Remove Urea", "2 × Urea"],
    ["Remove Potash", "Potash"],
  ] as const) {
    await till.press(line);
    expect(till.texts("[role=status] .font-strong")).toEqual([card]);
    await till.press("Undo remove");
  }

  await till.press("Clear");
  // The first line of the next sale withdraws the offer.
  await add("1002");
  expect(till.texts("[aria-label='Undo remove']")).toEqual([]);
  // The key press bubbles from the body to the window, where the toast would listen. With the
  // toast gone nothing comes back, and the cart keeps its single Potash.
  await till.key("z", document.body, { ctrlKey: true });
  expect(onSale()).toEqual([[["Potash", 1]], undefined]);
});
