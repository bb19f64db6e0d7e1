/*
 * Checks how two states of a bill are turned into rows of changes, and how a chain of edits
 * becomes a history. Small builders make lines and bills with defaults, so each case names just
 * what matters to it. The rows are compared as joined texts, in order.
 */
import { expect, test } from "vitest";
import type { BillEditEntry, CartLine } from "../../../../shared/records/sale";
import { type BillEditChange, billEditChanges, billHistory } from "./billEditChanges";

/**
 * All lines share cartId and productId unless a case overrides them, so they count as the same
 * item.
 */
const line = (more: Partial<CartLine> = {}): CartLine => ({
  cartId: "1",
  productId: 1,
  name: "Shirt",
  sku: "S-1",
  quantity: 2,
  price: 900,
  ...more,
});
const bill = (items: CartLine[], discount = 0) => ({ items, discount });
/**
 * Leaves out a missing item or detail, so a change of the whole bill is its label alone.
 */
const told = ({ label, item, detail }: BillEditChange) => [label, item, detail].filter(Boolean).join(" | ");
const rice = { name: "Rice", unit: "Kg" };

// Each case gives its name, the lines before, the lines after and the expected rows. In the split
// case 3 pieces become 1 + 2, so no quantity row appears, just the offer on the new line.
test.each([
  ["nothing", [line()], [line({ price: 800 })], ["No item or discount changes"]],
  ["more by weight", [line({ ...rice, quantity: 1.5 })], [line(rice)], ["Quantity changed | Rice | 1.5 kg → 2 kg"]],
  [
    "another serial number",
    [line({ serial: "A", quantity: 1 })],
    [line({ serial: "B", quantity: 1, size: "M" })],
    ["Added | Shirt - M | 1", "Removed | Shirt | 1"],
  ],
  ["the same goods from the godown", [line()], [line(), line({ fromGodown: true })], ["Added | Shirt | 2"]],
  [
    "a new line that is cheaper in both ways",
    [],
    [line({ tradeDiscount: 10, discount: 30 })],
    ["Added | Shirt | 2", "Trade offer applied | Shirt", "Discount applied | Shirt"],
  ],
  [
    "an offer that became a percentage",
    [line({ tradeDiscount: 12.5, discount: 12.5 })],
    [line({ tradeDiscount: 12.5, discount: 12.5, tradeDiscountPercent: 10 })],
    ["Trade offer changed | Shirt"],
  ],
  ["a discount taken away", [line({ discount: 50 })], [line()], ["Discount removed | Shirt"]],
  [
    "a line that an edit split after a return",
    [line({ quantity: 3 })],
    [line({ quantity: 1 }), line({ cartId: "BE-1-0", quantity: 2, tradeDiscount: 5, discount: 5 })],
    ["Trade offer applied | Shirt"],
  ],
])("an edit tells of %s", (_what, before, after, rows) => {
  expect(billEditChanges(bill(before), bill(after)).map(told)).toEqual(rows);
});

test("the history begins with the newest edit, and each is compared with the next state", () => {
  const edit = (id: string, quantity: number, discount: number) =>
    ({ id, before: bill([line({ quantity })], discount) }) as BillEditEntry;
  // Edit 1 goes from 1 to 3 pieces, the state before edit 2; edit 2 goes from 3 to the 4 on the
  // bill now. The discount runs 0, 50, 0.
  const history = billHistory({ ...bill([line({ quantity: 4 })], 0), billEdits: [edit("1", 1, 0), edit("2", 3, 50)] });
  expect(history.map(({ id, changes }) => [id, ...changes.map(told)])).toEqual([
    ["2", "Quantity changed | Shirt | 3 → 4", "Bill discount removed"],
    ["1", "Quantity changed | Shirt | 1 → 3", "Bill discount applied"],
  ]);
});
