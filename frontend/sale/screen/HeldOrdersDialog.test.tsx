// @vitest-environment jsdom
import { expect, test } from "vitest";
import type { HeldOrder } from "../../../shared/records/heldOrder";
import { openScreen } from "../../core/testing/openScreen";
import { HeldOrdersDialog } from "./HeldOrdersDialog";

test("a held order says whose it is, since when, what its goods cost, and which pack it has in it, without the batch", async () => {
  // Two lines of 2 × 500 make the “Rs. 2,000” that is expected below; the discount of 100 isn't
  // taken off.
  const rice = { cartId: "1", name: "Rice", sku: "R", quantity: 2, price: 500 };
  // Only `size` names the batch, so the expected “5 Kg / Red” proves that the card reads
  // `displayVariant`.
  const line = { ...rice, size: "5 Kg · Batch B7", displayVariant: "5 Kg", colors: [{ name: "Red", hex: "#f00" }] };
  const order = {
    id: "H",
    label: "Order 1",
    time: "2026-03-14T09:00:00Z",
    account: { name: "Hina" },
    discountInput: "100",
    items: [line, { ...rice, cartId: "2" }],
  } as unknown as HeldOrder;
  const nothing = () => undefined;
  const { texts, find } = await openScreen(
    <HeldOrdersDialog orders={[order]} onRestore={nothing} onCancel={nothing} onClose={nothing} />,
  );
  // Picks the text right after each name. The second line has no pack, so its quantity stands
  // alone.
  expect(texts("bdi + span")).toEqual(["5 Kg / Red × 2", "× 2"]);
  const card = find("button", "Order 1").textContent;
  for (const said of ["Order 1 · Hina", "14 Mar 2026", "Rs. 2,000"]) expect(card).toContain(said);
});
