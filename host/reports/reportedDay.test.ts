import { expect, test } from "vitest";
import type { ReportSection } from "../../shared/reports/reportSections";
import { openTestShop } from "../database/testShop";
import { reportBlocks } from "./reportBlocks";
import { readReportedDay } from "./reportedDay";

const DAY = "2026-03-10";
const clock = () => Date.parse(`${DAY}T20:00:00+05:00`);

/** What the day's report says under these headings, in a shop with these lists. */
function reported(lists: object, ...sections: ReportSection[]) {
  const database = openTestShop({ clock });
  database.setMany(Object.fromEntries(Object.entries(lists).map(([key, rows]) => [key, JSON.stringify(rows)])));
  const asked = Object.fromEntries(sections.map((section) => [section, true])) as Record<ReportSection, boolean>;
  return reportBlocks(readReportedDay({ database, clock }, { date: DAY }), asked);
}

test("the credit in the report is that of Collection: without down payments, and without deleted customers", () => {
  const row = (id: string, partyId: string, type: string, amounts: object) => ({
    ...{ id, partyId, type, party: "customer", date: DAY, debit: 0, credit: 0, ...amounts },
  });
  const [credit] = reported(
    {
      pos_customers: [
        { id: 1, name: "Aslam" },
        { id: 2, name: "Gone", deletedAt: DAY },
        { id: 3, name: "Sana" },
      ],
      pos_ledger_txns: [
        row("INV-1:khata:sale", "1", "sale", { debit: 1_000 }),
        row("INV-1:khata:paid", "1", "receipt", { credit: 300 }),
        row("RCV-1", "1", "receipt", { credit: 50 }),
        row("RCV-0", "1", "receipt", { credit: 7, date: "2026-03-09" }),
        row("old-1", "2", "opening", { debit: 900 }),
        row("old-2", "3", "opening", { credit: 80 }),
      ],
    },
    "credit",
  );
  expect(credit?.lines).toEqual([
    ["Sold on credit", "Rs. 0"],
    ["Received from customers", "Rs. 50"],
    ["Owed by 1 customer now", "Rs. 643"],
  ]);
});

test("a cashier's withdrawn bill stands in the report as sold and as returned", () => {
  const bill = (id: string, cashier: string, total: number) => ({
    ...{ id, cashier, total, subtotal: total, items: [], paymentMethod: "Cash", status: "completed" },
    ...{ businessDate: DAY, time: `${DAY}T08:00:00.000Z` },
  });
  const back = { id: "RTN-1", originalOrderId: "INV-2", type: "full", refundTotal: 5_000, items: [] };
  const [cashiers] = reported(
    {
      pos_completed_orders: [bill("INV-1", "Bilal", 200), bill("INV-2", "Bilal", 5_000), bill("INV-3", "Sana", 700)],
      pos_returns: [{ ...back, businessDate: DAY, time: `${DAY}T09:00:00.000Z` }],
    },
    "cashiers",
  );
  expect(cashiers?.table?.rows).toEqual([
    ["Bilal", "2", "Rs. 5,200", "-Rs. 5,000"],
    ["Sana", "1", "Rs. 700", "Rs. 0"],
  ]);
});
