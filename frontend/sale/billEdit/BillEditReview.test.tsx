// @vitest-environment jsdom
import { expect, test } from "vitest";
import type { SaleOrder } from "../../../shared/records/sale";
import { openScreen } from "../../core/testing/openScreen";
import { BillEditBar } from "./BillEditBar";
import { BillEditReview } from "./BillEditReview";
import type { BillEditPreview } from "./previewBillEdit";

test.each([
  ["gets smaller", -1_800, 95, true],
  ["gets larger", 150, 95, false],
  ["had no discount", -1_800, 0, false],
])(
  "a bill that %s says whether a discount stays that was given for more goods",
  async (_what, difference, discount, isSaid) => {
    const order = { id: "INV-1", paymentMethod: "Cash", discount };
    const audit = { oldNet: 1_800, net: 1_800 + difference, difference, reason: "Too many" };
    const review = { order, audit, remaining: [] } as unknown as BillEditPreview;
    const nothing = () => undefined;
    await openScreen(<BillEditReview review={review} busy={false} onBack={nothing} onConfirm={nothing} />);
    expect(document.body.textContent?.includes("The order discount of Rs. 95 stays")).toBe(isSaid);
  },
);

test("who edits a cash bill that was bought on credit reads how it comes on the account", async () => {
  const nothing = () => undefined;
  for (const paymentMethod of ["Cash", "Credit"] as const) {
    const order = { id: "INV-1", paymentMethod } as SaleOrder;
    const { page } = await openScreen(
      <BillEditBar order={order} reason="" setReason={nothing} busy={false} onCancel={nothing} />,
    );
    expect(page.textContent?.includes("“Payment not received”")).toBe(paymentMethod === "Cash");
  }
});
