// @vitest-environment jsdom
import { act } from "react";
import { createRoot } from "react-dom/client";
import { MemoryRouter } from "react-router";
import { expect, onTestFinished, test, vi } from "vitest";
import { localDay } from "../../../shared/day/businessDay";
import type { SessionUser } from "../../../shared/records/account";
import { type Auth, AuthContext } from "../../core/auth";
import { receiveCustomerPayment } from "../../core/providers/customerPayments";
import { LedgerProvider } from "../../core/providers/ledger";
import { OrdersProvider } from "../../core/providers/orders";
import { showToast } from "../../core/showToast";
import { openRealShop } from "../../core/testing/realShop";
import "../../core/testing/renderHook";
import { Customers } from "./Customers";

const ali = { id: 1, name: "Ali", phone: "03001234567", status: "Active", customerCode: "c007", cnic: "kept" };
const sale = { id: "L", party: "customer", partyId: "1", date: "2026-01-02", type: "sale", debit: 900, credit: 0 };

vi.stubGlobal("requestIdleCallback", () => 0);
vi.stubGlobal("cancelIdleCallback", () => undefined);
Element.prototype.scrollIntoView = () => undefined;
const said = {
  success: vi.spyOn(showToast, "success").mockImplementation(() => undefined),
  error: vi.spyOn(showToast, "error").mockImplementation(() => undefined),
};

async function openCustomers({
  user = {},
  canFeature = () => true,
}: {
  user?: Partial<SessionUser>;
  canFeature?: Auth["canFeature"];
} = {}) {
  const shop = await openRealShop({ pos_customers: [ali], pos_ledger_txns: [sale] });
  const page = document.body.appendChild(document.createElement("div"));
  const root = createRoot(page);
  onTestFinished(async () => {
    await act(async () => root.unmount());
    page.remove();
  });
  const auth = { user: { role: "manager", name: "Sana", ...user }, posPermissions: {}, canFeature } as unknown as Auth;
  await act(async () =>
    root.render(
      <MemoryRouter>
        <AuthContext value={auth}>
          <OrdersProvider>
            <LedgerProvider>
              <Customers />
            </LedgerProvider>
          </OrdersProvider>
        </AuthContext>
      </MemoryRouter>,
    ),
  );
  /** Waits until it is so. */
  const until = async (check: () => void) => {
    const start = Date.now();
    for (;;) {
      await act(() => new Promise((resolve) => setTimeout(resolve, 10)));
      try {
        return check();
      } catch (failure) {
        if (Date.now() - start > 5_000) throw failure;
      }
    }
  };
  const find = <Kind extends HTMLElement>(selector: string, text = "") =>
    [...page.querySelectorAll<Kind>(selector)].find((each) => each.textContent?.includes(text)) as Kind;
  const field = (label: string) => {
    const { htmlFor } = find<HTMLLabelElement>("label", label);
    return document.getElementById(htmlFor) as HTMLInputElement;
  };
  return {
    shop,
    page,
    until,
    press: (text: string, selector = "button") => act(async () => find(selector, text).click()),
    type: (label: string, text: string) =>
      act(async () => {
        Object.getOwnPropertyDescriptor(HTMLInputElement.prototype, "value")?.set?.call(field(label), text);
        field(label).dispatchEvent(new Event("input", { bubbles: true }));
      }),
    /** In the open form. */
    enterTwice: () =>
      act(async () => {
        page.querySelector("form")?.requestSubmit();
        page.querySelector("form")?.requestSubmit();
      }),
    key: (label: string, key: string) =>
      act(async () => void field(label).dispatchEvent(new KeyboardEvent("keydown", { key, bubbles: true }))),
  };
}

test("a payment is booked once, and every screen shows the balance that it leaves", async () => {
  const { shop, page, until, type, enterTwice, key } = await openCustomers();
  const list = () => page.querySelector("tbody")?.textContent;
  await key("Search customers", "Enter");
  await until(() => expect(page.textContent).toContain("OutstandingRs. 900"));
  await type("Amount received", "1000.5");
  expect(page.textContent).toContain("Advance credit: Rs. 100.5");

  // Somebody else takes money from the same customer meanwhile.
  await act(async () => void (await receiveCustomerPayment({ customerId: "1", amount: 300, userName: "Omar" })));
  await until(() => expect(page.textContent).toContain("OutstandingRs. 600"));
  expect(list()).toContain("Rs. 600");

  await enterTwice();
  await until(() => expect(page.querySelector("form")).toBeNull());
  await until(() => expect(list()).toContain("Advance Rs. 400.5"));
  expect(shop.value("pos_ledger_txns")).toMatchObject([{ id: "L" }, { credit: 300 }, { credit: 1000.5, partyId: "1" }]);
  expect(shop.value("pos_cash_txns")).toHaveLength(2);
  expect(said.success).toHaveBeenCalledExactlyOnceWith("Rs. 1,000.5 received from Ali");
});

test("a payment of a closed day stays as it is", async () => {
  const { shop, until, press, type, page } = await openCustomers();
  const date = localDay(new Date());
  await act(async () => void (await receiveCustomerPayment({ customerId: "1", amount: 300, date, userName: "Sana" })));
  shop.changeOutside({ pos_day_closes: [{ id: "D", date, closedAt: new Date().toISOString() }] });
  await press("Collection", '[role="tab"]');
  await until(() => expect(page.textContent).toContain("Received payments (1)"));
  await press("Edit");
  await type("Edit amount", "1");
  await press("Save");
  await until(() =>
    expect(said.error).toHaveBeenLastCalledWith("This day is already closed; the payment cannot be changed."),
  );
  await press("Close");
  await press("Cancel");
  await press("Yes, cancel");
  await until(() =>
    expect(said.error).toHaveBeenLastCalledWith("This day is already closed; the payment cannot be cancelled."),
  );
  expect(shop.value("pos_ledger_txns")).toMatchObject([{ id: "L" }, { credit: 300 }]);
});

test("customers are added, changed and removed, and nothing of them is lost", async () => {
  const { shop, page, until, press, type, enterTwice } = await openCustomers({
    canFeature: (_page, action) => action !== "account",
  });
  const formIsClosed = () => until(() => expect(page.querySelector("form")).toBeNull());
  await until(() => expect(shop.value("pos_customers")).toMatchObject([{ customerCode: "C007" }]));
  await press("Add Customer");
  await type("Name", "Bilal");
  await type("Phone", "0300-7654321");
  await type("Amount (Rs.)", "500");
  await enterTwice();
  expect(said.error).toHaveBeenLastCalledWith(expect.stringContaining("Your role cannot account on Customers."));
  await type("Amount (Rs.)", "");
  await enterTwice();
  await formIsClosed();

  await press("", '[aria-label="Edit"]');
  await type("Name", "Ali Raza");
  await enterTwice();
  await formIsClosed();
  await press("", '[aria-label="Delete"]');
  await act(async () => document.querySelector<HTMLElement>('[aria-label="Confirm deletion"]')?.click());
  await until(() => expect(page.querySelector("tbody")?.textContent).not.toContain("Ali"));
  expect(shop.value("pos_customers")).toMatchObject([
    { id: 1, name: "Ali Raza", phone: ali.phone, cnic: "kept", deletedAt: expect.any(String) },
    { id: 2, name: "Bilal", phone: "03007654321", customerCode: "C001" },
  ]);
  expect(shop.value("pos_ledger_txns")).toHaveLength(1);
});

test("where a shop server keeps the customers, it is asked for every change, and nothing is written here", async () => {
  const asked: { op: string; action?: object }[] = [];
  const customer = async (input: { op: string; action?: object }) => {
    asked.push(input);
    return { ok: true, data: {} };
  };
  vi.stubGlobal("posCounter", { customer });
  onTestFinished(() => void vi.stubGlobal("posCounter", undefined));
  const { shop, page, until, press, type, enterTwice } = await openCustomers({ user: { multiCounter: true } });
  const isFree = () => until(() => expect(page.querySelector("[inert]")).toBeNull());
  const changes = () => asked.filter(({ op }) => op === "submit").map(({ action }) => action);

  await isFree();
  await press("", '[aria-label="Edit"]');
  await type("Name", " Ali Raza ");
  await enterTwice();
  await until(() => expect(page.querySelector("form")).toBeNull());
  await isFree();
  expect(changes()).toMatchObject([
    { kind: "profile", localId: 1, expectedRevision: null, profile: { name: "Ali Raza" }, opening: { amount: 0 } },
  ]);

  await press("Receive Payment");
  await type("Amount received", "50");
  await until(() => expect(page.querySelector<HTMLButtonElement>('[type="submit"]')?.disabled).toBe(false));
  await enterTwice();
  await until(() => expect(page.textContent).toContain("Receiving khata payments is turned off for cashiers."));
  expect(changes()).toHaveLength(1);
  expect(shop.value("pos_customers")).toMatchObject([{ name: "Ali", customerCode: "c007" }]);
});
