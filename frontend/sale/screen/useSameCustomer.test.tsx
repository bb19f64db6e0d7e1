// @vitest-environment jsdom
import { act } from "react";
import { expect, test, vi } from "vitest";
import type { SaleOrder } from "../../../shared/records/sale";
import { stockOf } from "../../catalogue/testing/goods";
import { DraftStore, TabDrafts } from "../../core/posDrafts";
import { openScreen } from "../../core/testing/openScreen";
import { saleIn } from "../draft/saleDraft";
import { POSSales } from "./POSSales";

// jsdom can't lay a receipt out.
vi.mock("../receipt/ReceiptDialogBody", () => ({ ReceiptDialogBody: () => null }));

const MAY = { canEditCart: true, canDeleteCartItem: true, canCompleteSale: true };

// Runs the whole sales screen three times through an emptied cart: the card is kept, the card is
// taken off, and a mere name raises no question.
test("after the cart was emptied line by line, somebody says whose the next goods are before a Kissan Card pays", async () => {
  const { stored } = stockOf({ id: 1, name: "Urea" }, { id: 2, name: "Potash" });
  const drafts = new DraftStore();
  const screen = (
    <TabDrafts value={drafts}>
      <POSSales />
    </TabDrafts>
  );
  const till = await openScreen(screen, {
    stored: {
      ...stored,
      pos_customers: [{ id: 1, name: "Bilal", phone: "0300" }],
      biz_type: "agri",
      agri_settings: { kissanCard: true },
    },
    posPermissions: MAY,
  });
  // Types a code as a cashier would and ends it with Enter. 1001 brings Urea and 1002 Potash.
  const add = async (code: string) => {
    await till.type("Search or scan a product", code);
    await till.key("Enter", till.field("Search or scan a product"));
  };
  // Nothing is stored before the first sale, hence the empty list.
  const soldBy = () =>
    ((till.shop.value("pos_completed_orders") ?? []) as SaleOrder[]).map((bill) => bill.paymentMethod);
  // Removing the only line empties the cart but leaves the card on the draft. The Potash that
  // follows then makes Complete Sale ask whose goods they are.
  const sellAfterEmptied = async (answer: string) => {
    await add("1001");
    await till.press("Kissan Card");
    await till.type("Farmer name", "Allah Ditta");
    await till.type("CNIC", "3520112345671");
    await till.press("Remove Urea");
    await add("1002");
    await till.press("Complete Sale");
    expect(till.texts("[role=dialog] li")).toEqual(["Kissan Card of Allah Ditta"]);
    await till.press(answer);
  };

  await sellAfterEmptied("Same customer");
  await till.until(() => expect(soldBy()).toEqual(["Kissan Card"]));
  await till.until(() => expect(till.texts("button").join()).not.toContain("Sale Complete!"));
  await till.key("Enter");

  await sellAfterEmptied("Next customer");
  // The answer takes the card off but completes nothing: there is still one bill, and the cashier
  // has to press Complete Sale again.
  expect([soldBy().length, till.texts("[aria-label='Kissan Card payment']")]).toEqual([1, []]);
  await till.press("Complete Sale");
  // Sorted, as the order in which bills are stored doesn't matter here.
  await till.until(() => expect(soldBy().sort()).toEqual(["Cash", "Kissan Card"]));
  await till.until(() => expect(till.texts("button").join()).not.toContain("Sale Complete!"));
  await till.key("Enter");

  // Who pays cash may have his name on the bill all the same.
  await add("1001");
  // Without credit the account costs nobody anything, so the list of costly things stays empty.
  const bilal = { customerId: "1", name: "Bilal", phone: "0300", credit: false, paid: "", creditLimit: 0 };
  act(() => saleIn(drafts).set("account", bilal));
  await till.press("Remove Urea");
  await add("1002");
  await till.press("Complete Sale");
  // The third bill is there after a single press, with no question answered.
  await till.until(() => expect(soldBy()).toHaveLength(3));
});
