// @vitest-environment jsdom
import { act, type ReactNode } from "react";
import { createRoot } from "react-dom/client";
import { MemoryRouter, Route, Routes } from "react-router";
import { beforeEach, expect, onTestFinished, test, vi } from "vitest";
import type { ShopPurchaseRequest } from "../../../shared/bridge/purchaseCommands";
import type { Purchase } from "../../../shared/records/purchase";
import { type Auth, AuthContext } from "../../core/auth";
import { LedgerProvider } from "../../core/providers/ledger";
import { showToast } from "../../core/showToast";
import { refreshDataKeys } from "../../core/store/storeClient";
import { openRealShop, type StoredForTest } from "../../core/testing/realShop";
import "../../core/testing/renderHook";
import { savePurchase } from "../rules/savePurchase";
import { SupplierLedger } from "./SupplierLedger";
import { Suppliers } from "./Suppliers";

const said = {
  error: vi.spyOn(showToast, "error").mockImplementation(() => undefined),
  warning: vi.spyOn(showToast, "warning").mockImplementation(() => undefined),
};
beforeEach(() => void vi.clearAllMocks());

const madina = { id: 1, name: "Madina Traders", phone: "03001234567", status: "Active", externalId: "kept" };
const gone = { id: 5, name: "Gone", phone: "", deletedAt: "2025-01-01" };

async function openScreen(
  address: string,
  { stored = {}, isShared = false }: { stored?: StoredForTest; isShared?: boolean } = {},
) {
  const shop = await openRealShop({ pos_suppliers: [madina, gone], ...stored });
  const page = document.body.appendChild(document.createElement("div"));
  const root = createRoot(page);
  onTestFinished(async () => {
    await act(async () => root.unmount());
    page.remove();
  });
  const auth = { user: { role: "admin", name: "Sana", multiCounter: isShared }, canFeature: () => true };
  const around = (screens: ReactNode) => (
    <AuthContext value={auth as unknown as Auth}>
      <LedgerProvider>{screens}</LedgerProvider>
    </AuthContext>
  );
  await act(async () =>
    root.render(
      <MemoryRouter initialEntries={[address]}>
        {around(
          <Routes>
            <Route path="/suppliers" element={<Suppliers />} />
            <Route path="/suppliers/:id/ledger" element={<SupplierLedger />} />
          </Routes>,
        )}
      </MemoryRouter>,
    ),
  );
  const until = (check: () => void) => vi.waitFor(() => act(async () => check()), { timeout: 5_000, interval: 10 });
  const find = <Kind extends HTMLElement>(selector: string, text = "") =>
    [...page.querySelectorAll<Kind>(selector)].find((each) => each.textContent?.includes(text)) as Kind;
  const set = (field: HTMLInputElement | HTMLSelectElement, text: string) =>
    act(async () => {
      Object.getOwnPropertyDescriptor(Object.getPrototypeOf(field), "value")?.set?.call(field, text);
      field.dispatchEvent(new Event(field instanceof HTMLSelectElement ? "change" : "input", { bubbles: true }));
    });
  return {
    shop,
    page,
    until,
    press: (text: string, selector = "button, a") => act(async () => find(selector, text).click()),
    type: (label: string, text: string) =>
      set(document.getElementById(find<HTMLLabelElement>("label", label).htmlFor) as HTMLInputElement, text),
    /** In the open form. */
    enterTwice: () =>
      act(async () => {
        page.querySelector("form")?.requestSubmit();
        page.querySelector("form")?.requestSubmit();
      }),
    formIsClosed: () => until(() => expect(page.querySelector("form")).toBeNull()),
  };
}

const purchase = (id: string, cost: number, changes: Partial<Purchase> = {}): Purchase => ({
  id,
  supplierId: 1,
  supplier: madina.name,
  invoice: id,
  supplierInvoice: "",
  date: "2025-03-10",
  paymentMode: "Credit",
  status: "Received",
  items: [{ productId: 1, name: "Soap", sku: "A", qty: 1, cost }],
  totalCost: cost,
  ...changes,
});

test("a payment is booked once, and the balance agrees everywhere to the paisa", async () => {
  const catalogue = {
    pos_products: [{ id: 1001, name: "Soap" }],
    pos_variants: [{ id: 1, productId: 1001, stock: 0 }],
  };
  const { shop, page, until, press, type, enterTwice, formIsClosed } = await openScreen("/suppliers", {
    stored: catalogue,
  });
  await act(async () => {
    await savePurchase(purchase("1", 1250.1), "save");
    await savePurchase(purchase("2", 2399.2), "save");
    await savePurchase(purchase("3", 77.77), "save");
    await savePurchase(purchase("3", 77.77), "return");
    await savePurchase(purchase("4", 9_999, { status: "Pending" }), "save");
    await savePurchase(purchase("5", 0.35, { paymentMode: "Cash" }), "save");
  });
  const balance = () => (shop.value("pos_suppliers") as { balance: number }[])[0]?.balance;
  await until(() => expect(page.querySelector("tbody")?.textContent).toContain("Rs. 3,649.3Rs. 3,649.65"));
  expect(page.textContent).toContain("Rs. 3,649.3Total Payables");
  expect(balance()).toBe(3649.3);

  await press("Ledger");
  expect(page.textContent).toContain("Rs. 3,649.3 DRClosing Balance");
  await press("Add Transaction");
  await type("Description", "Cheque 17");
  await type("Amount", "3649.3");

  // The host stores the payment, and its answer is lost.
  const { requestAsync } = window.posData as NonNullable<typeof window.posData>;
  Object.assign(window.posData ?? {}, {
    requestAsync: async (...request: Parameters<typeof requestAsync>) => {
      await requestAsync(...request);
      Object.assign(window.posData ?? {}, { requestAsync });
      throw new Error("The connection was lost.");
    },
  });
  await enterTwice();
  await until(() => expect(said.error).toHaveBeenCalledExactlyOnceWith("The connection was lost."));
  // As the page does once it has found the host again.
  await act(() => refreshDataKeys(["pos_ledger_txns", "pos_cash_txns"]));
  await enterTwice();
  await formIsClosed();
  await until(() => expect(page.textContent).toContain("Rs. 0Closing Balance"));
  expect(said.warning).not.toHaveBeenCalled();
  expect(balance()).toBe(0);
  const cash = shop.value("pos_cash_txns") as { description: string; amount: number }[];
  expect(cash.filter(({ description }) => description === "Cheque 17")).toMatchObject([{ amount: 3649.3 }]);
});

test("suppliers are added, changed and archived, and nothing of them is lost", async () => {
  const { shop, page, press, type, enterTwice, formIsClosed, until } = await openScreen("/suppliers");
  await press("Add Supplier");
  await type("Phone", "0300-12345");
  await type("Email", "ali@traders");
  await enterTwice();
  for (const problem of ["Name is required", "Enter a valid 10 or 11 digit number", "Enter a valid email address"]) {
    expect(page.textContent).toContain(problem);
  }
  await type("Name", "Ali Traders");
  await type("Phone", "0300-123456789");
  await type("Email", "");
  await enterTwice();
  await formIsClosed();

  await press("", '[aria-label="Edit"]');
  await type("City", "Lahore");
  await enterTwice();
  await formIsClosed();
  await press("", '[aria-label="Delete"]');
  await act(async () => document.querySelector<HTMLElement>('[aria-label="Confirm deletion"]')?.click());
  await until(() => expect(page.querySelector("tbody")?.textContent).not.toContain("Madina"));
  expect(shop.value("pos_suppliers")).toMatchObject([
    { ...madina, city: "Lahore", deletedAt: expect.any(String) },
    gone,
    { id: 6, name: "Ali Traders", phone: "03001234567", status: "Active" },
  ]);
});

test("where a shop server keeps the suppliers, it is asked for every change, and nothing is written here", async () => {
  const asked: ShopPurchaseRequest[] = [];
  const answer = async (request: ShopPurchaseRequest) => {
    asked.push(request);
    return { ok: true, data: request.op === "supplier" ? { balancePaisa: -12_050 } : {} };
  };
  vi.stubGlobal("posCounter", { purchase: answer });
  onTestFinished(() => void vi.stubGlobal("posCounter", undefined));
  const { shop, page, press, type, enterTwice, formIsClosed, until } = await openScreen("/suppliers", {
    isShared: true,
  });
  const isFree = () => until(() => expect(page.querySelector("[inert]")).toBeNull());
  const actions = () => asked.flatMap((request) => (request.op === "supplier" ? [request.action] : []));

  await isFree();
  await press("", '[aria-label="Edit"]');
  await type("Name", " Madina ");
  await enterTwice();
  await formIsClosed();
  await isFree();
  await press("Ledger");
  await isFree();
  await press("Add Transaction");
  expect(page.textContent).toContain("Refund received");
  expect(page.textContent).not.toContain("Debit (Payment)Credit");
  await type("Description", "Paid");
  await type("Amount", "500.5");
  await enterTwice();
  await formIsClosed();

  expect(actions()).toMatchObject([
    { kind: "profile", localId: 1, expectedRevision: null, profile: { name: "Madina", phone: madina.phone } },
    { kind: "payment", localId: 1, direction: "pay", amount: 500.5, refNo: "", description: "Paid" },
  ]);
  expect(said.warning).toHaveBeenCalledExactlyOnceWith("Payment recorded. Supplier credit is Rs. 120.5.");
  expect(shop.value("pos_suppliers")).toMatchObject([madina, gone]);
  expect(shop.value("pos_ledger_txns")).toBeNull();
});
