/*
 * Plays one business day of a shop with a server PC and two tills, and reads the emails that reach
 * the owner. Sales and closes are handed in with each PC's own context, while keepReportsGoing
 * runs on the server PC and mails to a mail server on this machine. The test asks for the first
 * report itself; the later three follow from the tills' closes. The steps build on each other, so
 * each expected sum and mail count depends on what was sold and closed before.
 */
import { expect, onTestFinished, test } from "vitest";
import { calendarBusinessDay } from "../../shared/day/businessDay";
import { businessDays } from "../../shared/day/businessDays";
import { ofCounter, openPeriod, periodTotals } from "../../shared/day/openPeriod";
import { withTimes } from "../../shared/day/recordTime";
import type { SaleOrder } from "../../shared/records/sale";
import { storeMethods } from "../bridge/store/storeChannel";
import type { HostContext } from "../context";
import { counterMethods } from "../counter/counterMethods";
import { openTestPc } from "../counter/testCounter";
import { openServerPc } from "../shopServer/testServerPc";
import { sessionMethods } from "../signIn/session";
import { createReportMethods } from "./reportMethods";
import { keepReportsGoing } from "./sendReports";
import { openMailServer } from "./testMailServer";

const TODAY = calendarBusinessDay(Date.now());
const SLOWLY = { timeout: 30_000 };

/**
 * A refused action throws its error here, so the test stops at the step that failed and not at a
 * later mail that never comes.
 */
async function submit(context: HostContext, action: object) {
  const answer = await counterMethods.customer(context, { op: "submit", action } as never);
  if (!answer.ok) throw new Error(answer.error);
}

const stored = ({ database }: HostContext, key: "pos_completed_orders" | "pos_day_closes" | "pos_business_day") =>
  JSON.parse(database.get(key) ?? "null");
/** Of a PC whose day was closed already, that is tomorrow. */
const daysOf = (context: HostContext) => {
  const closes = stored(context, "pos_day_closes") ?? [];
  return businessDays({ openDay: stored(context, "pos_business_day"), closes }, Date.now());
};

/**
 * Counted across all PCs, so two bills never share an id, even where both fall back to the prefix
 * INV-.
 */
let number = 0;
async function sell(context: HostContext, total: number): Promise<void> {
  number += 1;
  const id = `${context.database.get<string>("invoice_prefix") ?? "INV-"}${number}`;
  const items = [{ cartId: "1-", productId: null, name: "Tea", sku: "", quantity: 1, price: total, cost: 1 }];
  const bill = { id, items, subtotal: total, discount: 0, tax: 0, total, cashier: "Sana", paymentMethod: "Cash" };
  // The date comes from the PC's own closes: what a till sells after its count belongs to the next
  // date, though the clock still says today.
  const made = {
    time: new Date().toISOString(),
    businessDate: daysOf(context).today,
    status: "completed",
    checkoutFingerprint: id,
  };
  const changes = { pos_completed_orders: { upsert: [JSON.stringify({ ...bill, ...made })], front: true } };
  expect(await storeMethods.requestAsync(context, { op: "patch", changes, sets: {} })).toMatchObject({ ok: true });
}

/** Counts the drawer and closes the day, as the screen does; `missing` is not there. */
async function closeDay(context: HostContext, counterId: string, missing = 0): Promise<void> {
  const sales = withTimes<SaleOrder>(stored(context, "pos_completed_orders") ?? []);
  const records = ofCounter({ sales, returns: [], cash: [], expenses: [] } as never, counterId);
  // The period starts after the closes this PC already has, so the second count of Counter 1
  // expects 80 and not 380.
  const period = openPeriod(daysOf(context), stored(context, "pos_day_closes") ?? []);
  const totals = periodTotals(period, 0, records);
  const counted = totals.expected - missing;
  await submit(context, { kind: "dayClose", date: TODAY, opening: 0, counted, totals, takesOffCounted: true });
}

test("after each PC's close the owner gets the whole day, with the drawers of all", async () => {
  const { context, time, ask, ...steps } = await openServerPc();
  time.now = Date.now();
  const mail = await openMailServer();
  const methods = createReportMethods(mail.address);
  await steps.setUpServer();
  await steps.pairOwnCounter();
  // The owner is the only address, so each report is one mail and the mail counts below count
  // reports. The password must be the one the mail server knows, or the login is refused.
  await methods.saveDailyEmail(context, {
    ...{ enabled: true, sender: "shop@gmail.com", password: mail.faults.password, recipientAccess: [], recipients: [] },
    owner: { name: "Owner", email: "owner@example.com", sections: { bills: false } },
  });
  // The tills sign in as cashiers, so selling and closing the day are allowed to them before they
  // open.
  const cashierFeatures = { "Day Close:create": true };
  const settings = { cashierSidebar: { "POS Sales": true, "Day Close": true }, cashierFeatures };
  await submit(context, { kind: "shopSettings", expectedRevision: null, settings });
  await submit(context, { kind: "cashierPolicy", expectedRevision: null, permissions: { canCompleteSale: true } });
  // Starts the sending right away and leaves its stop function for the end of the test, where it
  // clears the timers.
  onTestFinished(keepReportsGoing(context, mail.address));

  const openTill = async (counterId: string) => {
    const pc = openTestPc();
    onTestFinished(async () => {
      await pc.stop();
      pc.remove();
    });
    // The username comes back in the drawer rows in lower case: "at Counter 1" is expected there
    // as "at counter 1".
    const account = { username: `at ${counterId}`, password: "temporary-1" };
    await ask("server", { op: "counterCreate", name: counterId });
    await ask("users", { op: "userCreate", ...account, counterId });
    await steps.pair(pc, counterId);
    await sessionMethods.login(pc.context, { ...account, role: "cashier" });
    await sessionMethods.completePasswordChange(pc.context, { password: "till-2026" });
    return pc.context;
  };
  const [first, second] = [await openTill("Counter 1"), await openTill("Counter 2")];
  expect(await methods.dailyEmailStatus(first)).toMatchObject({ enabled: false, isSentByServer: true });

  // Waits until exactly that many mails have come, then gives the one at that place, by default
  // the newest. The source is as it travelled, so soft line breaks are joined and the encoded
  // middle dot is put back before texts are compared.
  const letter = async (count: number, place = count - 1): Promise<string> => {
    await expect.poll(() => mail.mails.length, SLOWLY).toBe(count);
    return (mail.mails[place]?.source ?? "").replace(/=\n/g, "").replaceAll("=C2=B7", "·");
  };
  await sell(context, 540);
  await sell(first, 300);
  await sell(second, 5_000);
  const salesHere = () => JSON.parse(context.database.get("pos_completed_orders") ?? "[]").length;
  // The tills' sales reach the server PC with a delay. Without this wait the first report could be
  // written before the 300 and the 5,000 are there.
  await expect.poll(salesHere, SLOWLY).toBe(3);
  await closeDay(context, "Main PC");
  expect(await methods.sendDailyReport(context, { date: TODAY })).toMatchObject({ sent: true });
  /** Where a drawer was counted before, its row says since when. */
  const drawersIn = (text: string) =>
    text.match(/^- .*Expected.*$/gm)?.map((row) => row.replace(/\d+ \w+, \d+:\d+ [ap]m/g, "TIME"));
  const early = await letter(1);
  expect(drawersIn(early)).toEqual(["- Main PC · owner, TIME: Expected Rs. 540, Counted Rs. 540, Difference Rs. 0"]);
  expect(early).toContain("Not closed yet: Counter 1, Counter 2.");

  await closeDay(first, "Counter 1");
  // Nobody asks for this one: the server PC hears of the till's close, waits a few seconds for
  // others and sends the report itself.
  expect(await letter(2)).toContain("Not closed yet: Counter 2.");
  // A second count, and the last first one: together they end two dates.
  await sell(first, 80);
  await closeDay(first, "Counter 1");
  await sell(second, 620);
  // Counter 2 should hold 5,000 + 620 = 5,620. With all of it missing, 0 is counted, and the row
  // must show the full difference below zero.
  await closeDay(second, "Counter 2", 5_620);
  // Both calls wait for four mails. The third is the report of the day that has now ended, the
  // fourth that of the date which holds only the 80.
  const [last, coming] = [await letter(4, 2), await letter(4)];
  expect(coming).toContain("Total sale: Rs. 80");
  expect(coming).toContain("Sold after the day was counted, so it counts for ");
  expect(drawersIn(coming)).toEqual([
    "- Counter 1 · at counter 1, TIME to TIME: Expected Rs. 80, Counted Rs. 80, Difference Rs. 0",
  ]);
  // 540 + 300 + 5,000 + 620 = 6,460. The first three were in the first letter already, so only 620
  // is new; the 80 counts for the next date.
  expect(last).toContain("Total sale: Rs. 6,460\nNot in earlier reports: Rs. 620\n");
  expect(drawersIn(last)).toEqual([
    "- Main PC · owner, TIME: Expected Rs. 540, Counted Rs. 540, Difference Rs. 0",
    "- Counter 1 · at counter 1, TIME: Expected Rs. 300, Counted Rs. 300, Difference Rs. 0",
    "- Counter 2 · at counter 2, TIME: Expected Rs. 5,620, Counted Rs. 0, Difference -Rs. 5,620",
  ]);
  expect(last).not.toContain("Not closed yet");
});
