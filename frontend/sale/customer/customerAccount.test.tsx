// @vitest-environment jsdom
import { act } from "react";
import { createRoot } from "react-dom/client";
import { MemoryRouter } from "react-router";
import { expect, onTestFinished, test, vi } from "vitest";
import { type Auth, AuthContext } from "../../core/auth";
import { LedgerProvider } from "../../core/providers/ledger";
import { showToast } from "../../core/showToast";
import { openRealShop } from "../../core/testing/realShop";
import "../../core/testing/renderHook";
import type { CustomerAccountDraft } from "../screen/saleDraft";
import { accountFigures } from "./accountFigures";
import { CustomerAccountPanel } from "./CustomerAccountPanel";

const ali = { customerId: "1", name: "Ali", phone: "03001234567", credit: true, paid: "", creditLimit: 0 };
const monthly = (months: string, markup: string) => ({ installment: { months, markup } });

test.each([
  [{ paid: "2500" }, 2000, 0, { onAccount: 0, balanceAfter: 0 }],
  [{ ...monthly("3", "10"), paid: "100" }, 1000, 0, { onAccount: 990, plan: { markup: 90, monthly: 330 } }],
  [{ ...monthly("3", "10"), paid: "1000" }, 1000, 0, { planProblem: "The advance must be less than the bill." }],
  [monthly("61", ""), 1000, 0, { planProblem: "Enter 1 to 60 installments." }],
  [{ creditLimit: 10_000 }, 3000, 8000, { limitProblem: expect.stringContaining("Rs. 2,000 more can go on account") }],
])("an account with %j, a bill of %d and dues of %d", (changes, bill, due, expected) => {
  expect(accountFigures({ ...ali, ...changes }, bill, due)).toMatchObject(expected);
});

async function openPanel(account: CustomerAccountDraft | null) {
  const shop = await openRealShop({
    pos_customers: [{ id: 1, name: "Ali", phone: "03001234567", status: "Active" }],
    pos_ledger_txns: [
      { id: "L", party: "customer", partyId: "1", date: "2026-01-02", type: "sale", debit: 900, credit: 0 },
    ],
  });
  const page = document.body.appendChild(document.createElement("div"));
  const root = createRoot(page);
  onTestFinished(async () => {
    await act(async () => root.unmount());
    page.remove();
  });
  const setAccount = vi.fn();
  const auth = { user: { role: "cashier" }, posPermissions: { canReceivePayment: true }, canFeature: () => true };
  await act(async () =>
    root.render(
      <MemoryRouter>
        <AuthContext value={auth as unknown as Auth}>
          <LedgerProvider>
            <CustomerAccountPanel account={account} setAccount={setAccount} bill={0} cashier="Sana" />
          </LedgerProvider>
        </AuthContext>
      </MemoryRouter>,
    ),
  );
  const button = (name: string) =>
    [...page.querySelectorAll("button")].find((each) => each.textContent?.includes(name)) as HTMLButtonElement;
  const type = (place: string, text: string) =>
    act(async () => {
      const field = page.querySelector<HTMLInputElement>(`input[placeholder="${place}"]`);
      Object.getOwnPropertyDescriptor(HTMLInputElement.prototype, "value")?.set?.call(field, text);
      field?.dispatchEvent(new Event("input", { bubbles: true }));
    });
  const settled = () => act(() => new Promise((resolve) => setTimeout(resolve, 30)));
  return { shop, page, setAccount, button, type, settled };
}

test("a payment is booked once, however often the button is pressed", async () => {
  const said = vi.spyOn(showToast, "success").mockImplementation(() => undefined);
  const { shop, page, button, type, settled } = await openPanel(ali);
  await type("Amount", "500");
  await act(async () => {
    button("Receive").click();
    button("Receive").click();
  });
  await settled();
  expect(shop.value("pos_ledger_txns")).toHaveLength(2);
  expect(shop.value("pos_cash_txns")).toMatchObject([{ amount: 500, direction: "in" }]);
  expect(said).toHaveBeenCalledExactlyOnceWith("Rs. 500 received from Ali");
  expect(page.textContent).toContain("owes Rs. 400");
  expect(button("Receive").disabled).toBe(true);
});

test("a new customer is on the bill once stored, and not at all when that fails", async () => {
  const refused = vi.spyOn(showToast, "error").mockImplementation(() => undefined);
  const { shop, button, type, setAccount, settled } = await openPanel(null);
  await act(async () => button("Walk-in customer").click());
  await type("Customer name or phone", " 0300 ");
  await act(async () => button('New customer "0300"').click());
  await act(async () => button("Add customer").click());
  await type("Name", "Bilal");
  await act(async () => button("Add customer").click());
  expect(refused.mock.calls).toEqual([["Customer name is required"], ["Enter a valid 10 or 11 digit phone number"]]);

  await type("Phone (03xx xxxxxxx)", "0300-7654321");
  shop.stopWrites();
  await act(async () => button("Add customer").click());
  await settled();
  expect(setAccount).not.toHaveBeenCalled();
  shop.stopWrites(false);
  await act(async () => button("Add customer").click());
  await settled();
  expect(setAccount).toHaveBeenCalledExactlyOnceWith({
    customerId: "2",
    name: "Bilal",
    phone: "03007654321",
    credit: false,
    paid: "",
    creditLimit: 0,
  });
});
