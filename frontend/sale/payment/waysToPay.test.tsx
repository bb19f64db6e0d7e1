// @vitest-environment jsdom
import { act } from "react";
import { beforeEach, expect, test, vi } from "vitest";
import type { LedgerEntry } from "../../../shared/records/ledger";
import { DayClose } from "../../cash/dayClose/DayClose";
import { mailedDay } from "../../cash/testing/mailedDay";
import { stockOf } from "../../catalogue/testing/goods";
import { openScreen } from "../../core/testing/openScreen";
import { orderReceiptHtml } from "../../printing/runtime/receiptPages";
import { pageOf, printedRows } from "../../printing/testing/addsUp";
import { addLine } from "../cart/lines";
import { completeSale } from "../checkout/completeSale";
import { cashSale } from "../testing/cashSale";

/**
 * One fixed day serves as the stored business day, the faked clock and the day whose closing and
 * mail are looked up.
 */
const TODAY = "2026-03-10";
/**
 * The price is what the sums are taken from: 10,000 less 800, 400, 200 and 100 leaves 8,500 owed.
 */
const { stored: goods, products } = stockOf({ name: "Phone", price: 10_000 });

beforeEach(() => {
  // Only Date is faked, so the timers that the waits below depend on still run. A time without a
  // zone is read as local, so the day is the same in any time zone.
  vi.useFakeTimers({ now: new Date(`${TODAY}T12:00:00`), toFake: ["Date"] });
  return () => vi.useRealTimers();
});

/** What a receipt, a screen or a letter says of each way to pay. */
function waysIn(lines: readonly string[]): Record<string, string> {
  // The two wordings for credit match without filling the name group. Between name and sum there
  // may be a colon, a percentage or nothing, since the text of a screen line runs together.
  const way = /^(?:(Cash|Card|Bank|EasyPaisa)|On account|Credit \(customer accounts\))(?:: |\d+%)?(Rs\. [\d,]+)$/i;
  return Object.fromEntries(
    lines.flatMap((line) => {
      // A line that doesn't match gives no sum and is dropped. If a way occurs twice, the later
      // line wins.
      const [, name = "account", sum] = way.exec(line) ?? [];
      return sum ? [[name.toLowerCase(), sum]] : [];
    }),
  );
}

test("an advance in all four ways stands as it was paid on the account, the receipt, the day close and in the owner's mail", async () => {
  const customer = { id: 5, name: "Bilal", phone: "", creditLimit: 0 };
  const { shop, texts, type, press, until } = await openScreen(<DayClose />, {
    stored: { ...goods, pos_customers: [customer], pos_business_day: TODAY },
  });
  // Cash is the 800 paid on the account; the other three ways come from the split amounts.
  const bill = await act(() =>
    completeSale(
      cashSale(addLine([], products[0] as (typeof products)[0]) ?? [], products, {
        ...{ showSplit: true, splitAmounts: { card: "400", bank: "200", easypaisa: "100" } },
        account: { customerId: "5", name: "Bilal", phone: "", credit: true, paid: "800", creditLimit: 0 },
      }),
      { cashier: "Ali", canCreditSale: true },
    ),
  );
  const paid = { cash: "Rs. 800", card: "Rs. 400", bank: "Rs. 200", easypaisa: "Rs. 100", account: "Rs. 8,500" };

  const account = shop.value("pos_ledger_txns") as LedgerEntry[];
  expect(account.reduce((owed, { debit, credit }) => owed + debit - credit, 0)).toBe(8_500);
  const receipt = printedRows(pageOf(await orderReceiptHtml(bill)));
  expect(waysIn(receipt.map(({ label, text }) => `${label}: ${text}`))).toEqual(paid);

  await until(() => expect(waysIn(texts(".amount-line"))).toEqual(paid));
  // This wording is outside the pattern of waysIn, so it is checked by itself.
  expect(texts(".amount-line")).toContain("On customer accountsRs. 8,500");
  await type("Counted cash", "800");
  await press("Close day");
  await until(() => expect(shop.value("pos_day_closes")).toHaveLength(1));
  await press(`View day close ${TODAY}`);
  await until(() => expect(waysIn(texts("[role=dialog] .amount-line"))).toEqual(paid));

  const mail = mailedDay(shop, TODAY);
  expect(waysIn(mail.split("\n"))).toEqual(paid);
  expect(mail).toContain("Received from customers: Rs. 0\nOwed by 1 customer now: Rs. 8,500");
});
