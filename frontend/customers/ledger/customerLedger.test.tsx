// @vitest-environment jsdom
import { act } from "react";
import { Route, Routes } from "react-router";
import { beforeEach, expect, test, vi } from "vitest";
import { openScreen } from "../../core/testing/openScreen";
import { CustomerLedger } from "./CustomerLedger";

/**
 * The stored instalments, the business day and the typed dates below are all chosen around this
 * day.
 */
const TODAY = "2026-03-10";

beforeEach(() => {
  // The text has no zone, so it is noon local time and the local day is TODAY wherever the test
  // runs. Just Date is faked: real timers keep running for whatever waits on them.
  vi.useFakeTimers({ now: new Date(`${TODAY}T12:00:00`), toFake: ["Date"] });
  // Vitest runs a function returned from beforeEach as the cleanup after each test.
  return () => vi.useRealTimers();
});

/**
 * The document is the id's part before the first colon: "INV-1:khata:sale" belongs to "INV-1", the
 * id of the instalment sale below.
 */
const row = (id: string, type: string, debit: number, credit = 0) => ({
  ...{ id, type, debit, credit, party: "customer", partyId: "5", date: "2026-01-10", refNo: id, description: "" },
  ...{ documentId: id.split(":")[0], createdAt: "2026-01-10T07:00:00Z" },
});
/**
 * Of the three instalments of 3,000, those due on 10 February and 1 March are past on 10 March,
 * and the one of 10 April isn't. So 6,000 is overdue out of 9,000.
 */
const phone = {
  ...{ id: "INV-1", customerId: "5", customerName: "Bilal", items: [], total: 9_000, paymentMethod: "Credit" },
  ...{ status: "completed", time: "2026-01-10T07:00:00Z", businessDate: "2026-01-10" },
  installment: {
    ...{ months: 3, markupPercent: 0, markup: 0, advance: 0, financed: 9_000, monthly: 3_000 },
    schedule: ["2026-02-10", "2026-03-01", "2026-04-10"].map((due, place) => ({ no: place + 1, due, amount: 3_000 })),
  },
};

test("a customer is reminded of what is late and of what is owed in all, as it stands when WhatsApp opens", async () => {
  const openWhatsApp = vi.fn().mockResolvedValue({ ok: true });
  const { shop, texts, press, until, notices } = await openScreen(
    <Routes>
      <Route path="/customers/:id" element={<CustomerLedger />} />
    </Routes>,
    {
      address: "/customers/5",
      stored: {
        biz_name: "Corner Store",
        pos_customers: [{ id: 5, name: "Bilal", phone: "03001234567", status: "Active" }],
        pos_completed_orders: [phone],
        pos_ledger_txns: [row("INV-1:khata:sale", "sale", 9_000), row("INV-2:khata:sale", "sale", 500)],
      },
    },
  );
  // Spreading the old value keeps the other members of the bridge; only the opening of WhatsApp is
  // replaced.
  window.posDesktop = { ...window.posDesktop, openWhatsApp } as unknown as typeof window.posDesktop;
  // Reads the newest call each time it is asked, so it can be used again after another message.
  const sent = () => openWhatsApp.mock.calls.at(-1)?.[0].text;

  await until(() =>
    expect(texts("span")).toEqual(expect.arrayContaining(["Remaining Rs. 9,000", "Overdue Rs. 6,000"])),
  );
  await press("Send Reminder");
  // The total takes in the plain credit sale as well: 9,000 + 500 = 9,500.
  expect(sent()).toContain("installment payment of Rs. 6,000 is overdue.\nTotal balance: Rs. 9,500");

  await press("WhatsApp Reminder");
  // INV-2 goes while the reminder is already open, so the text on the screen still names 9,500.
  await act(async () => shop.changeOutside({ pos_ledger_txns: [row("INV-1:khata:sale", "sale", 9_000)] }));
  await press("Open WhatsApp");
  // The one call is that of "Send Reminder"; the press on the outdated text has opened nothing.
  expect(openWhatsApp).toHaveBeenCalledTimes(1);
  expect(notices).toEqual(["The balance changed. Review the updated reminder before continuing."]);
  await press("Open WhatsApp");
  expect(sent()).toContain("outstanding balance is Rs. 9,000.");
});

test("cash that an earlier drawer has is said to be expected in today's, wherever it is entered", async () => {
  const { press, type, choose, until, field } = await openScreen(
    <Routes>
      <Route path="/customers/:id" element={<CustomerLedger />} />
    </Routes>,
    {
      address: "/customers/5",
      stored: { pos_business_day: TODAY, pos_customers: [{ id: 5, name: "Bilal", status: "Active" }] },
    },
  );
  const notice =
    "Today's drawer will expect Rs. 5,000 more. If an earlier drawer has the money, enter that as Cash Out in the Cash Book.";
  const isSaid = () => document.body.textContent?.includes(notice);

  await press("Receive Payment");
  await type("Amount received", "5000");
  // Kept as the field itself writes it, to be typed back into the other form at the end.
  const today = field("Payment date").value;
  expect(isSaid()).toBe(false);
  // Day comes first: this is 9 March, one day before the stored business day.
  await type("Payment date", "09/03/2026");
  expect(isSaid()).toBe(true);
  // A bank payment puts nothing into a drawer, so the earlier date no longer matters.
  await choose("Payment method", "bank");
  expect(isSaid()).toBe(false);
  await press("Cancel");
  await until(() => expect(document.querySelector("form")).toBeNull());

  await press("Add Transaction");
  await type("Amount", "5000");
  await type("Date", "09/03/2026");
  expect(isSaid()).toBe(true);
  expect(field("Type").parentElement?.parentElement?.textContent).toContain("The drawer counts it.");
  // An adjustment moves no cash, though date and amount are still those that brought up the
  // notice.
  await choose("Type", "adjustment");
  expect(isSaid()).toBe(false);
  // Who lets a customer off a part knows debit and credit by nothing else.
  await press("Debit (Sale)");
  expect(document.body.textContent).toContain("Raises what the customer owes.");
  await choose("Type", "receipt");
  // The type is one that counts as cash again, so it is the date alone that keeps the notice away.
  await type("Date", today);
  expect(isSaid()).toBe(false);
});
