// @vitest-environment jsdom
import { expect, test } from "vitest";
import { useOrders } from "../../core/providers/orders";
import { openScreen } from "../../core/testing/openScreen";
import { ReturnModal } from "./ReturnModal";

const shirt = { cartId: "1-M", productId: 1, name: "Shirt", sku: "S-1", quantity: 3, price: 900 };
const stored = {
  pos_completed_orders: [
    {
      id: "INV-1",
      items: [shirt],
      subtotal: 2_700,
      total: 2_700,
      paymentMethod: "Cash",
      status: "completed",
      time: new Date().toISOString(),
    },
  ],
  pos_variants: [{ id: 1, productId: 1, sku: "S-1", price: 900, cost: 1, stock: 5 }],
};

function Returns() {
  const { completedOrders, returns } = useOrders();
  const [bill] = completedOrders;
  if (!bill) return null;
  const data = { initialOrder: bill, completedOrders, returns, products: [] };
  return <ReturnModal {...data} userName="Ali" onClose={() => undefined} />;
}

test("a return that may have been saved is not followed by a second one", async () => {
  const { shop, press, type, field, until, notices, texts } = await openScreen(<Returns />, { stored });
  const giveBack = async () => {
    await press("Review Return");
    await press("Confirm return");
  };
  await type("Return quantity for Shirt", "2");

  const posData = window.posData as NonNullable<typeof window.posData>;
  const { requestAsync } = posData;
  let isDown = false;
  posData.requestAsync = async (input) => {
    const answer = isDown || (await requestAsync(input));
    isDown ||= input.op === "patch";
    if (isDown) throw new Error("The connection was closed.");
    return answer as Awaited<ReturnType<typeof requestAsync>>;
  };
  await giveBack();
  await until(() => expect(notices.at(-1)).toContain("This may have been saved"));
  posData.requestAsync = requestAsync;
  shop.changeOutside({
    pos_completed_orders: shop.value("pos_completed_orders"),
    pos_returns: shop.value("pos_returns"),
  });
  // The screen offers only what is left by now.
  await until(() => expect(field("Return quantity for Shirt").value).toBe("1"));
  await giveBack();
  await until(() => expect(texts("[role=dialog]").join()).toContain("Return value: Rs. 1,800"));
  expect(shop.value("pos_returns")).toMatchObject([{ refundTotal: 1_800 }]);
  expect(shop.value("pos_variants")).toMatchObject([{ stock: 7 }]);
});
