// @vitest-environment jsdom
import { act } from "react";
import { createRoot } from "react-dom/client";
import { MemoryRouter } from "react-router";
import { expect, onTestFinished, test, vi } from "vitest";
import type { Variant } from "../../../shared/records/product";
import type { Purchase } from "../../../shared/records/purchase";
import { AttributesProvider, ProductsProvider } from "../../catalogue";
import { type Auth, AuthContext } from "../../core/auth";
import { showToast } from "../../core/showToast";
import { openRealShop } from "../../core/testing/realShop";
import "../../core/testing/renderHook";
import { usePurchaseWork } from "../usePurchaseWork";
import { PurchaseForm } from "./PurchaseForm";
import { newEntry, type PurchaseEntry } from "./purchaseEntry";

const refused = vi.spyOn(showToast, "error").mockImplementation(() => undefined);
vi.spyOn(showToast, "success").mockImplementation(() => undefined);
Element.prototype.scrollIntoView = () => undefined;

const line = (productId: number, qty: number) => ({ productId, name: "Panadol", sku: `P${productId}`, qty, cost: 30 });
const medicine = (id: number, attributes: Record<string, string>) => {
  return { id, productId: 1001, sku: `P${id}`, price: 35, cost: 28, stock: 5, status: "Active", attributes };
};

function Screen({ opened, onClose }: { opened: PurchaseEntry; onClose(): void }) {
  return <PurchaseForm opened={opened} isNew work={usePurchaseWork(onClose)} backLabel="Back" onClose={onClose} />;
}

test("a new batch and units that are typed but not added come with the purchase all the same", async () => {
  const shop = await openRealShop({
    biz_type: "pharmacy",
    pos_products: [{ id: 1001, name: "Panadol", status: "Active" }],
    pos_variants: [medicine(1, { batch_no: "B1", expiry_date: "2027-01-31" }), medicine(2, { serial_imei: "S0" })],
    pos_suppliers: [{ id: 7, name: "GSK" }],
  });
  const opened = {
    ...newEntry("2026-03-10", "1"),
    supplierId: 7,
    supplier: "GSK",
    items: [
      { ...line(1, 10), key: "a", batch: { batchNo: "B2", expiry: "" } },
      { ...line(2, 2), key: "b", serials: "S1 S2" },
    ],
  };
  const closed = vi.fn();
  const page = document.body.appendChild(document.createElement("div"));
  const root = createRoot(page);
  onTestFinished(() => act(async () => root.unmount()));
  await act(async () =>
    root.render(
      <MemoryRouter>
        <AuthContext value={{ user: { name: "Sana" }, canFeature: () => true } as unknown as Auth}>
          <AttributesProvider>
            <ProductsProvider>
              <Screen opened={opened} onClose={closed} />
            </ProductsProvider>
          </AttributesProvider>
        </AuthContext>
      </MemoryRouter>,
    ),
  );
  const until = (check: () => void) => vi.waitFor(() => act(async () => check()), { timeout: 5_000, interval: 10 });
  const save = () => act(async () => page.querySelector<HTMLElement>('[data-shortcut-action="form.save"]')?.click());
  await until(() => expect(page.querySelector('[name="batch"]')).not.toBeNull());

  await save();
  await until(() => expect(refused).toHaveBeenCalledExactlyOnceWith("Enter the batch no and expiry"));
  expect(document.activeElement).toBe(page.querySelector('[name="batch"]'));
  expect(shop.value("pos_purchases")).toBeNull();

  await act(async () => {
    const expiry = page.querySelector<HTMLInputElement>('form input[type="date"]');
    Object.getOwnPropertyDescriptor(HTMLInputElement.prototype, "value")?.set?.call(expiry, "2028-06-30");
    expiry?.dispatchEvent(new Event("input", { bubbles: true }));
  });
  await save();
  await until(() => expect(closed).toHaveBeenCalledOnce());
  const variants = shop.value("pos_variants") as Variant[];
  expect(variants.map(({ stock, attributes }) => [stock, attributes?.batch_no ?? attributes?.serial_imei])).toEqual([
    [5, "B1"],
    [5, "S0"],
    [10, "B2"],
    [1, "S1"],
    [1, "S2"],
  ]);
  expect((shop.value("pos_purchases") as Purchase[])[0]?.items).toEqual([
    { ...line(3, 10), sku: variants[2]?.sku },
    { ...line(4, 1), sku: "S1" },
    { ...line(5, 1), sku: "S2" },
  ]);
});
