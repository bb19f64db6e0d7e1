// @vitest-environment jsdom
import { act } from "react";
import { createRoot } from "react-dom/client";
import { MemoryRouter } from "react-router";
import { afterEach, beforeEach, expect, onTestFinished, test, vi } from "vitest";
import type { ShopStockRequest } from "../../../shared/bridge/stockCommands";
import { localDay } from "../../../shared/day/businessDay";
import { AttributesProvider, ProductsProvider } from "../../catalogue";
import { type Auth, AuthContext } from "../../core/auth";
import { OrdersProvider } from "../../core/providers/orders";
import { showToast } from "../../core/showToast";
import { openRealShop } from "../../core/testing/realShop";
import "../../core/testing/renderHook";
import { applyStockChanges } from "../rules/stockChanges";
import { Inventory } from "./Inventory";

vi.stubGlobal("requestIdleCallback", () => 0);
vi.stubGlobal("cancelIdleCallback", () => undefined);
vi.stubGlobal(
  "ResizeObserver",
  class {
    observe = () => undefined;
    disconnect = () => undefined;
  },
);
const said = {
  success: vi.spyOn(showToast, "success").mockImplementation(() => undefined),
  todo: vi.spyOn(showToast, "todo").mockImplementation(() => undefined),
  error: vi.spyOn(showToast, "error").mockImplementation(() => undefined),
};
beforeEach(() => vi.clearAllMocks());
afterEach(() => {
  delete window.posCounter;
});

const variant = (id: number, more: object) => ({
  ...{ id, productId: 1, sku: `S${id}`, barcode: `S${id}`, price: 100, cost: 12.4, discount: 0, lowStockLimit: 0 },
  ...{ stock: 10, externalId: `mc:v${id}`, ...more },
});
const yesterday = localDay(Date.now() - 86_400_000);

async function openInventory(address: string, { multiCounter = false, mayEdit = true } = {}) {
  const shop = await openRealShop({
    biz_type: "pharmacy",
    godown_settings: { enabled: true, name: "Shop" },
    pos_suppliers: [{ id: 7, name: "Metro" }],
    pos_products: [{ id: 1, name: "Syrup", supplierId: 7, status: "Active", attributes: {} }],
    pos_variants: [
      variant(1, { godownStock: 8, attributes: { batch_no: "B1", expiry_date: yesterday } }),
      variant(2, { stock: 3, attributes: { batch_no: "B2", expiry_date: yesterday } }),
    ],
  });
  const page = document.body.appendChild(document.createElement("div"));
  const root = createRoot(page);
  onTestFinished(async () => {
    await act(async () => root.unmount());
    page.remove();
  });
  const auth = { user: { name: "Sana", multiCounter }, canFeature: () => mayEdit } as unknown as Auth;
  await act(async () =>
    root.render(
      <MemoryRouter initialEntries={[address]}>
        <AuthContext value={auth}>
          <AttributesProvider>
            <OrdersProvider>
              <ProductsProvider>
                <Inventory />
              </ProductsProvider>
            </OrdersProvider>
          </AttributesProvider>
        </AuthContext>
      </MemoryRouter>,
    ),
  );
  const settled = () => act(() => new Promise((resolve) => setTimeout(resolve, 50)));
  await settled();
  const find = (selector: string, text: string) => {
    const found = [...document.querySelectorAll<HTMLElement>(selector)].find((each) =>
      each.textContent?.includes(text),
    );
    if (!found) throw new Error(`There is no ${selector} with ${text}.`);
    return found;
  };
  const field = (label: string) =>
    document.getElementById((find("label", label) as HTMLLabelElement).htmlFor) as HTMLInputElement;
  const press = (text: string, selector = "button") => act(async () => find(selector, text).click());
  return {
    shop,
    page,
    settled,
    press,
    variants: () => shop.value("pos_variants"),
    moves: () => shop.value("pos_stock_moves"),
    openDialog: async (name: string) => {
      const menu = find("header button", "Actions");
      await act(async () => void menu.dispatchEvent(new KeyboardEvent("keydown", { key: "Enter", bubbles: true })));
      await press(name, '[role="menuitem"]');
      await settled();
    },
    chooseItem: async (text: string) => {
      await act(async () => field("Product *").click());
      await act(
        async () => void find('[role="option"]', text).dispatchEvent(new MouseEvent("mousedown", { bubbles: true })),
      );
    },
    type: (label: string, text: string) =>
      act(async () => {
        const element = field(label);
        const { set } = Object.getOwnPropertyDescriptor(Object.getPrototypeOf(element), "value") ?? {};
        set?.call(element, text);
        element.dispatchEvent(new Event(element.tagName === "SELECT" ? "change" : "input", { bubbles: true }));
      }),
    /** Enter, twice. */
    send: async () => {
      await act(async () => {
        document.querySelector("form")?.requestSubmit();
        document.querySelector("form")?.requestSubmit();
      });
      await settled();
    },
  };
}

test("goods are carried once, also out of a godown that is called like the shop", async () => {
  const { openDialog, chooseItem, type, send, shop, variants, page } = await openInventory("/inventory");
  await openDialog("Transfer Stock");
  await chooseItem("Shop: 2, Shop: 8");
  await type("Quantity", "1.5");
  await send();
  expect(said.error).toHaveBeenCalledExactlyOnceWith("Enter a whole quantity for this unit.");

  await type("Quantity", "3");
  await send();
  expect(variants()).toMatchObject([{ stock: 10, godownStock: 5 }, {}]);
  expect(shop.value("pos_godown_moves")).toMatchObject([{ qty: 3, to: "dukaan", reason: "To shop", user: "Sana" }]);
  expect(said.todo).toHaveBeenCalledOnce();
  expect(page.textContent).toContain("Recent ActivityTransferSyrup+3Shop → Shop");
});

test("damage leaves the stock once, first what stands in the shop", async () => {
  const { openDialog, chooseItem, type, send, variants, moves } = await openInventory("/inventory?search=syrup");
  await openDialog("Report Damage");
  await chooseItem("Shop: 2, Shop: 8");
  await type("Damaged Quantity", "3");
  await type("Damage Reason", "Water damage");
  await send();
  expect(variants()).toMatchObject([{ stock: 7, godownStock: 7 }, {}]);
  expect(moves()).toMatchObject([{ qty: -3, reason: "Damage", note: "Water damage", type: "adjustment" }]);
  expect(document.querySelector('[role="dialog"]')?.textContent).toContain("Damage Reported");
  await act(async () => document.querySelector<HTMLElement>('[role="dialog"] header button')?.click());
  expect(document.activeElement?.textContent).toBe("Actions");
});

test("what has expired is written off as it was shown, all of it or none", async () => {
  const { press, settled, variants, moves, page } = await openInventory("/inventory?view=expiry");
  expect(page.textContent).toContain("2 expired · Rs. 161");
  await press("Write off expired");
  // Something is sold in the same moment.
  void applyStockChanges([{ productId: 2, delta: -2, type: "sale", reason: "Sale", user: "Omar" }]);
  await press("Write off");
  await settled();
  expect(said.error).toHaveBeenCalledExactlyOnceWith("Not enough stock: 1 on hand cannot go to -2.");
  expect(variants()).toMatchObject([{ stock: 10 }, { stock: 1 }]);

  await press("Write off expired");
  await press("Write off");
  await settled();
  expect(variants()).toMatchObject([{ stock: 0 }, { stock: 0 }]);
  expect(moves()).toMatchObject([
    { qty: -10, reason: "Expired" },
    { qty: -1, note: expect.stringMatching(/^Batch B2 · Exp/) },
    {},
  ]);
});

test("a batch that goes back is the supplier's debt", async () => {
  const { shop, press, settled, moves } = await openInventory("/inventory?view=expiry");
  await press("Return");
  await press("Return Rs. 124");
  await settled();
  const [move] = moves() as { externalId: string }[];
  expect(move).toMatchObject({ qty: -10, reason: "Returned to supplier" });
  const claim = { id: move?.externalId, party: "supplier", partyId: "7", type: "return", debit: 124, credit: 0 };
  expect(shop.value("pos_ledger_txns")).toMatchObject([{ ...claim, documentId: claim.id, refNo: claim.id }]);
});

test("with a shop server the stock leaves there, and a claim that failed is said", async () => {
  const asked: unknown[] = [];
  const stock = async (request: ShopStockRequest) => {
    if (request.op === "submit") asked.push(request.command);
    return { ok: true, data: { changes: [{ afterMilli: 0 }] } };
  };
  const purchase = async (request: object) => {
    asked.push(request);
    return { ok: false, error: "The supplier was changed elsewhere." };
  };
  window.posCounter = { stock, purchase } as unknown as typeof window.posCounter;
  const { shop, press, settled, moves } = await openInventory("/inventory?view=expiry", { multiCounter: true });
  await press("Return");
  await press("Return Rs. 124");
  await settled();
  expect(asked).toMatchObject([
    { type: "adjustment", lines: [{ variantId: "v1", quantityMilli: -10_000, reason: "Returned to supplier" }] },
    { op: "supplier", action: { kind: "entry", localId: 7, type: "return", side: "debit", amount: 124 } },
  ]);
  expect([moves(), shop.value("pos_ledger_txns")]).toEqual([null, null]);
  expect(said.error).toHaveBeenCalledExactlyOnceWith(expect.stringContaining("Rs. 124 were not claimed from Metro"));
});

test("without the right to it nothing changes", async () => {
  const { press, settled, moves } = await openInventory("/inventory?view=expiry", { mayEdit: false });
  await press("Write off expired");
  await press("Write off");
  await press("Return");
  await press("Return Rs. 124");
  await settled();
  expect(said.error).toHaveBeenCalledTimes(2);
  expect(moves()).toBeNull();
});
