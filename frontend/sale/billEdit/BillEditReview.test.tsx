// @vitest-environment jsdom
import { expect, test } from "vitest";
import { openScreen } from "../../core/testing/openScreen";
import { BillEditReview } from "./BillEditReview";
import type { BillEditPreview } from "./previewBillEdit";

// Each row gives the change in the payable, the order's discount and whether the note is expected.
// Only a smaller bill that has a discount shows it.
test.each([
  ["gets smaller", -1_800, 95, true],
  ["gets larger", 150, 95, false],
  ["had no discount", -1_800, 0, false],
])(
  "a bill that %s says whether a discount stays that was given for more goods",
  async (_what, difference, discount, isSaid) => {
    const order = { id: "INV-1", paymentMethod: "Cash", discount };
    // The new payable follows from the difference: 0 for the smaller bill, 1,950 for the larger
    // one.
    const audit = { oldNet: 1_800, net: 1_800 + difference, difference, reason: "Too many" };
    const review = { order, audit, remaining: [] } as unknown as BillEditPreview;
    const nothing = () => undefined;
    await openScreen(<BillEditReview review={review} onBack={nothing} onConfirm={nothing} />);
    // Searches the whole document, so it doesn't matter where in the page the card is placed.
    expect(document.body.textContent?.includes("The order discount of Rs. 95 stays")).toBe(isSaid);
  },
);
