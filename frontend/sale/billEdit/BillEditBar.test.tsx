// @vitest-environment jsdom
import { expect, test, vi } from "vitest";
import type { SaleOrder } from "../../../shared/records/sale";
import { stockOf } from "../../catalogue/testing/goods";
import { DraftStore, TabDrafts } from "../../core/posDrafts";
import { openScreen } from "../../core/testing/openScreen";
import { addLine } from "../cart/lines";
import { POSSales } from "../screen/POSSales";
import { BillEditBar } from "./BillEditBar";

// jsdom can't lay a receipt out.
vi.mock("../receipt/ReceiptDialogBody", () => ({ ReceiptDialogBody: () => null }));

/**
 * The goods and the stored rows come from one call, so the bill's line and the shop's stock speak
 * of the same product.
 */
const { stored, products } = stockOf({ name: "Lawn" });
const [lawn] = products as [(typeof products)[0]];

const nothing = () => undefined;

test("what an edited bill comes to follows a quantity while it is typed", async () => {
  // One Lawn for Rs. 100, paid in cash, without discount or tax, so what the edited bill comes to
  // is quantity × price.
  const bill = {
    ...{ id: "INV-1", cashier: "Sana", items: addLine([], lawn) ?? [], subtotal: 100, discount: 0, tax: 0, total: 100 },
    ...{ paymentMethod: "Cash", time: new Date().toISOString(), status: "completed" },
  };
  const screen = (
    <TabDrafts value={new DraftStore()}>
      <POSSales />
    </TabDrafts>
  );
  // The edit parameter in the address is what opens the stored bill for editing.
  const { page, until, type } = await openScreen(screen, {
    stored: { ...stored, pos_completed_orders: [bill], pos_tax_enabled: false },
    posPermissions: { canEditCart: true, canCompleteSale: true, canDeleteCartItem: true, canProcessReturn: true },
    address: "/pos?edit=INV-1",
  });
  // Nothing has changed yet: 100 − 100 = 0, and a difference of zero reads as "Receive", not
  // "Refund".
  await until(() => expect(page.textContent).toContain("Updated payable: Rs. 100Receive: Rs. 0"));
  // Three at 100 come to 300, of which 100 was paid, so 200 is still to be received.
  await type("Quantity of Lawn", "3");
  await until(() => expect(page.textContent).toContain("Updated payable: Rs. 300Receive: Rs. 200"));
});

// The first two rows have no role and run as admin. The last one is a manager, who is sent to the
// administrator instead of to Orders.
test.each([
  ["Cash", undefined, "Bought on credit, not for cash? In Orders, press “Cancel bills”"],
  ["Credit", "Aslam", "On Aslam's account by mistake? In Orders, press “Cancel bills”"],
  ["Cash", undefined, "Bought on credit, not for cash? Ask the administrator to cancel the bill", "manager"],
] as const)(
  "who edits a bill that was paid by the wrong way or person reads how to sell it again: %s",
  async (...bill) => {
    const [paymentMethod, customerName, advice, role = "admin"] = bill;
    // The order holds just what the advice is made from. The advice doesn't depend on the quote,
    // so it shows even where these bare values can't be priced.
    const editing = {
      order: { id: "INV-1", paymentMethod, customerName } as SaleOrder,
      returned: new Map(),
      snapshot: "",
    };
    const { page } = await openScreen(
      <BillEditBar {...{ editing, shown: [], reason: "", setReason: nothing, busy: false, onCancel: nothing }} />,
      { user: { role } },
    );
    expect(page.textContent).toContain(advice);
  },
);
