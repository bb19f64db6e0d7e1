// @vitest-environment jsdom
import { act } from "react";
import { expect, onTestFinished, test, vi } from "vitest";
import { localDay } from "../../../shared/day/businessDay";
import { newPaymentId, receivePayment } from "../../../shared/events/customerPayment";
import type { SessionUser } from "../../../shared/records/account";
import type { Auth } from "../../core/auth";
import { performEvent } from "../../core/store/performEvent";
import { openScreen } from "../../core/testing/openScreen";
import { Customers } from "./Customers";

/**
 * The lower-case code differs from the "C007" that the list shows, so opening the screen has
 * something to store. The text in `cnic` is there to be found again after edits and deletion.
 */
const ali = { id: 1, name: "Ali", phone: "03001234567", status: "Active", customerCode: "c007", cnic: "kept" };
/**
 * Leaves Ali owing Rs. 900, the balance that the amounts in the tests below start from.
 */
const sale = { id: "L", party: "customer", partyId: "1", date: "2026-01-02", type: "sale", debit: 900, credit: 0 };
const TODAY = localDay(new Date());

interface Opened {
  user?: Partial<SessionUser>;
  may?: Auth["canFeature"];
  stored?: object;
}

/**
 * Opens the screen for a manager unless told otherwise. A key given in `stored` replaces the whole
 * default list under that key and is not merged with it.
 */
async function openCustomers({ user, may, stored }: Opened = {}) {
  const screen = await openScreen(<Customers />, {
    stored: { pos_customers: [ali], pos_ledger_txns: [sale], ...stored },
    user: { role: "manager", name: "Sana", ...user },
    may,
  });
  /** In the open form. */
  const enterTwice = () =>
    act(async () => {
      // Both submits fall into one `act`, so the second comes before the screen has settled after
      // the first, like a doubled press of Enter. Whatever is saved this way must still be saved
      // once.
      document.querySelector("form")?.requestSubmit();
      document.querySelector("form")?.requestSubmit();
    });
  return { ...screen, enterTwice };
}

/**
 * Books Rs. 300 from Ali past the screen, as if taken elsewhere. Each call makes a new payment id,
 * so repeated calls are separate payments.
 */
const receive = (userName: string) =>
  act(async () => {
    const payment = { id: newPaymentId(), customerId: "1", amount: 300, date: TODAY, userName };
    await performEvent(receivePayment, payment);
  });

test("a payment is booked once, and every screen shows the balance that it leaves", async () => {
  const { shop, page, until, type, enterTwice, key, field, notices } = await openCustomers();
  const list = () => page.querySelector("tbody")?.textContent;
  // Enter in the search field opens the payment of the customer found, without a click on a row.
  await key("Enter", field("Search customers"));
  await until(() => expect(document.body.textContent).toContain("OutstandingRs. 900"));
  await type("Amount received", "1000.5");
  // 1000.5 against a debt of 900 leaves 100.5 in the customer's favour.
  expect(document.body.textContent).toContain("Advance credit: Rs. 100.5");

  // Somebody else takes money from the same customer meanwhile.
  await receive("Omar");
  // The open form has to follow the new balance, 900 - 300 = 600, and not keep the one it was
  // opened with.
  await until(() => expect(document.body.textContent).toContain("OutstandingRs. 600"));
  expect(list()).toContain("Rs. 600");

  await enterTwice();
  await until(() => expect(document.querySelector("form")).toBeNull());
  // 600 - 1000.5 = -400.5, shown as an advance.
  await until(() => expect(list()).toContain("Advance Rs. 400.5"));
  // The match also fixes the length: one sale and two receipts, so the second submit has booked
  // nothing.
  expect(shop.value("pos_ledger_txns")).toMatchObject([{ id: "L" }, { credit: 300 }, { credit: 1000.5, partyId: "1" }]);
  expect(shop.value("pos_cash_txns")).toHaveLength(2);
  expect(notices).toEqual(["Rs. 1,000.5 received from Ali"]);
});

test("a payment of a closed day stays as it is", async () => {
  const { shop, until, press, type, page, notices } = await openCustomers();
  await receive("Sana");
  // The day is closed only after the payment was booked and the screen opened, so the refusal has
  // to come when the change is tried.
  shop.changeOutside({ pos_day_closes: [{ id: "D", date: TODAY, closedAt: new Date().toISOString() }] });
  await press("Collection", '[role="tab"]');
  await type("Collection date", TODAY);
  await until(() => expect(page.textContent).toContain("Received payments (1)"));
  await press("Edit");
  await type("Edit amount", "1");
  await press("Save");
  await until(() => expect(notices.at(-1)).toContain("the payment cannot be changed. A manager or"));
  await press("Close");
  await press("Cancel");
  await press("Yes, cancel");
  await until(() => expect(notices.at(-1)).toContain("the payment cannot be cancelled. A manager or"));
  // The credit is still 300 and no further entry stands beside it, so neither the edit nor the
  // cancelling has left a trace.
  expect(shop.value("pos_ledger_txns")).toMatchObject([{ id: "L" }, { credit: 300 }]);
});

test("after midnight the new day's payments are listed, though the day before is still open", async () => {
  // Only `Date` is faked. Real timers keep running, so code that waits on them still moves on.
  vi.useFakeTimers({ now: new Date(`${TODAY}T01:00:00`), toFake: ["Date"] });
  onTestFinished(() => void vi.useRealTimers());
  // The business day is still yesterday's while the clock says one in the morning of `TODAY`.
  const { until, press, type, page } = await openCustomers({
    stored: { pos_business_day: localDay(Date.now() - 86_400_000) },
  });
  await receive("Sana");
  await press("Collection", '[role="tab"]');
  // The tab opens on the business day, where nothing was received; the payment carries `TODAY` and
  // appears once that date is chosen.
  await until(() => expect(page.textContent).toContain("Received payments (0)"));
  await type("Collection date", TODAY);
  await until(() => expect(page.textContent).toContain("Received payments (1)"));
});

test("customers are added, changed and removed, and nothing of them is lost", async () => {
  const { shop, page, until, press, type, enterTwice, notices } = await openCustomers({
    // Everything is allowed but "account", so a customer can be added while an opening amount is
    // refused.
    may: (_page, action) => action !== "account",
  });
  const formIsClosed = () => until(() => expect(document.querySelector("form")).toBeNull());
  // Opening the screen is enough to have the code stored in the form that the list shows.
  await until(() => expect(shop.value("pos_customers")).toMatchObject([{ customerCode: "C007" }]));
  await press("Add Customer");
  await type("Name", "Bilal");
  await type("Phone", "0300-7654321");
  await type("Amount (Rs.)", "500");
  await enterTwice();
  expect(notices.at(-1)).toContain("Your role cannot account on Customers.");
  // Without an opening amount the same form needs no right to the account and is saved.
  await type("Amount (Rs.)", "");
  await enterTwice();
  await formIsClosed();

  const pressFirst = (name: string) =>
    act(async () => page.querySelector<HTMLElement>(`[aria-label^="${name}"]`)?.click());
  await pressFirst("Edit");
  await type("Name", "Ali Raza");
  await enterTwice();
  await formIsClosed();
  await pressFirst("Delete");
  expect(document.querySelector("[role=dialog]")?.textContent).toContain(
    "Ali Raza still owes the shop Rs. 900. Only the administrator can delete this customer.",
  );
  await press("OK, Got It");
  // Three payments of 300 settle the 900, after which a manager may delete the customer.
  for (let paid = 0; paid < 900; paid += 300) await receive("Omar");
  await pressFirst("Delete");
  await press("Confirm deletion");
  await until(() => expect(page.querySelector("tbody")?.textContent).not.toContain("Ali"));
  // Deleting only sets `deletedAt`: the record stays, with its CNIC. Bilal is there once despite
  // two submits, and his number is stored without the dash.
  expect(shop.value("pos_customers")).toMatchObject([
    { id: 1, name: "Ali Raza", phone: ali.phone, cnic: "kept", deletedAt: expect.any(String) },
    { id: 2, name: "Bilal", phone: "03007654321", customerCode: "C001" },
  ]);
  // The sale and the three payments outlive the deleted customer.
  expect(shop.value("pos_ledger_txns")).toHaveLength(4);
});

test("whoever has no phone is saved by one press, once the form has asked for it", async () => {
  const { shop, press, type, enterTwice, until } = await openCustomers();
  await press("Add Customer");
  await type("Name", "Saleem, rickshaw");
  await enterTwice();
  // Without a phone the form saves nobody yet; it has only asked for the number.
  expect(shop.value("pos_customers")).toHaveLength(1);
  // This button saves as well, so no further submit follows.
  await press("Has no phone");
  await until(() =>
    expect(shop.value("pos_customers")).toMatchObject([{ id: 1 }, { name: "Saleem, rickshaw", phone: "" }]),
  );
});

test("a cashier gives no new customer an advance, and writes down what one owes", async () => {
  const { shop, press, type, choose, enterTwice, notices, until } = await openCustomers({
    user: { role: "cashier" },
  });
  await press("Add Customer");
  await type("Name", "Bilal");
  await type("Phone", "0300-7654321");
  await type("Amount (Rs.)", "2000");
  await choose("Opening balance type", "advance");
  await enterTwice();
  // Exactly one notice, though the form was submitted twice.
  await until(() => expect(notices).toEqual(["Only a manager or the administrator can lower a debt without money."]));
  await choose("Opening balance type", "due");
  await enterTwice();
  // The same amount as a debt is accepted from a cashier and becomes a debit of 2,000.
  await until(() => expect(shop.value("pos_ledger_txns")).toMatchObject([{ id: "L" }, { debit: 2_000, credit: 0 }]));
});

test("the administrator is asked before an open account is deleted, and can put it back in the list", async () => {
  const { shop, page, until, press, type } = await openCustomers({ user: { role: "admin" } });
  await act(async () => page.querySelector<HTMLElement>('[aria-label^="Delete"]')?.click());
  expect(document.querySelector("[role=dialog]")?.textContent).toContain("Deleting takes the account out of all lists");
  await press("Confirm deletion");
  await until(() => expect(shop.value("pos_customers")).toMatchObject([{ deletedAt: expect.any(String) }]));

  await press("Add Customer");
  // The number of the deleted customer, typed with a dash, is what brings up the offer to put him
  // back.
  await type("Phone", "0300-1234567");
  await press("Put back in the list");
  await until(() => expect(page.querySelector("tbody")?.textContent).toContain("Ali03001234567Rs. 0Rs. 900"));
  // It is the old record again, with its id, CNIC and code, and not a new customer with the same
  // number.
  expect(shop.value("pos_customers")).toMatchObject([{ id: 1, cnic: "kept", customerCode: "C007" }]);
});

// The cashier at Till 1 may cancel only the payment whose cash lies in Till 1, and none without
// the permission; the administrator may cancel both.
test.each([
  ["cashier", true, ["Cancel Rs. 100 from Ali"], "Till 2"],
  ["cashier", false, [], "Till 1"],
  ["admin", false, ["Cancel Rs. 100 from Ali", "Cancel Rs. 200 from Ali"], "Ali"],
] as const)(
  "at a counter, a payment is changed where its money lies (%s, may receive: %s)",
  async (role, canReceivePayment, buttons, shown) => {
    const customer = async () => ({ ok: true, data: { pending: null } });
    vi.stubGlobal("posCounter", { customer });
    onTestFinished(() => void vi.stubGlobal("posCounter", undefined));
    // A receipt and its cash entry share an id, and the counter stands on the cash entry alone.
    const receipt = { party: "customer", partyId: "1", type: "receipt", date: TODAY };
    const entry = { direction: "in", method: "cash", date: TODAY };
    const { press, until, page } = await openScreen(<Customers />, {
      stored: {
        pos_customers: [ali],
        pos_ledger_txns: [
          { ...receipt, id: "RCV-1", credit: 100 },
          { ...receipt, id: "RCV-2", credit: 200 },
        ],
        pos_cash_txns: [
          { ...entry, id: "RCV-1", counterId: "Till 1" },
          { ...entry, id: "RCV-2", counterId: "Till 2" },
        ],
      },
      user: { role, multiCounter: true, counterId: "Till 1" },
      posPermissions: { canReceivePayment },
    });
    await press("Collection", '[role="tab"]');
    await until(() => {
      const found = Array.from(page.querySelectorAll('tbody [aria-label^="Cancel"]'), (button) => button.ariaLabel);
      // Sorted, because the test is about which buttons there are and not about the order of the
      // rows.
      expect(found.sort()).toEqual(buttons);
      expect(page.querySelector("tbody")?.textContent).toContain(shown);
    });
  },
);

test("where a shop server keeps the customers, it is asked for every change, and nothing is written here", async () => {
  // Keeps every request in order, so the test can tell which of them were changes.
  const asked: { op: string; action?: object }[] = [];
  const customer = async (input: { op: string; action?: object }) => {
    asked.push(input);
    return { ok: true, data: {} };
  };
  vi.stubGlobal("posCounter", { customer });
  onTestFinished(() => void vi.stubGlobal("posCounter", undefined));
  const { shop, page, until, press, type, enterTwice } = await openCustomers({ user: { multiCounter: true } });
  // The lists are inert while the shop is blocked, so each step on them waits for that to end.
  const isFree = () => until(() => expect(page.querySelector("[inert]")).toBeNull());
  const changes = () => asked.filter(({ op }) => op === "submit").map(({ action }) => action);

  await isFree();
  await press("Edit");
  await type("Name", " Ali Raza ");
  await enterTwice();
  await until(() => expect(document.querySelector("form")).toBeNull());
  await isFree();
  // One change for two submits, with the spaces around the name gone.
  expect(changes()).toMatchObject([
    { kind: "profile", localId: 1, expectedRevision: null, profile: { name: "Ali Raza" }, opening: { amount: 0 } },
  ]);

  await press("Receive Payment");
  await type("Amount received", "50");
  // The submit button has to be enabled first, or the test would submit before the form is ready.
  await until(() => expect(document.querySelector<HTMLButtonElement>('[type="submit"]')?.disabled).toBe(false));
  await enterTwice();
  await until(() =>
    expect(document.body.textContent).toContain("Receiving khata payments is turned off for cashiers."),
  );
  // The refused payment was never sent: the edit is still the only change.
  expect(changes()).toHaveLength(1);
  // The old name and the lower-case code show that neither the edit nor the storing of codes has
  // touched the local records.
  expect(shop.value("pos_customers")).toMatchObject([{ name: "Ali", customerCode: "c007" }]);
});
