// @vitest-environment jsdom
import { beforeEach, expect, test, vi } from "vitest";
import { openScreen } from "../../core/testing/openScreen";
import { mailedDay } from "../testing/mailedDay";
import { DayClose } from "./DayClose";

const TODAY = "2026-03-10";

beforeEach(() => {
  // The time carries no zone, so it is noon of TODAY wherever the test runs. Only Date is faked,
  // which leaves the timers real for the screen.
  vi.useFakeTimers({ now: new Date(`${TODAY}T12:00:00`), toFake: ["Date"] });
  // Vitest runs a function returned from beforeEach as the cleanup after each test.
  return () => vi.useRealTimers();
});

/**
 * The given fields come last and replace the cashRefund of 0. A return with none of them, like the
 * last one below, lands among the other refunds.
 */
const back = (id: string, refundTotal: number, fields: object) => ({
  ...{ id, originalOrderId: id, type: "full", items: [], reason: "Torn", time: `${TODAY}T05:00:00Z` },
  ...{ businessDate: TODAY, refundTotal, cashRefund: 0, ...fields },
});

test("what came back stands in the day close and in the owner's mail by the way that its money went", async () => {
  const { shop, texts, until } = await openScreen(<DayClose />, {
    stored: {
      pos_business_day: TODAY,
      pos_returns: [
        back("paid out", 100, { cashRefund: 100 }),
        back("owed", 200, { khataRefund: 200 }),
        back("exchanged", 300, { exchangeCredit: 300 }),
        back("never paid", 400, { cashCorrection: 400 }),
        back("to the card", 500, {}),
      ],
    },
  });
  const ways = ["Paid back in cash", "Taken off customer accounts", "Given as exchange credit", "Cancelled unpaid"];
  const shown = [...ways, "Other refunds"].map((way, place) => `${way}−Rs. ${place + 1}00`);
  // Other amount lines may stand on the screen too, in any order.
  await until(() => expect(texts(".amount-line")).toEqual(expect.arrayContaining(shown)));

  const mailed = [...ways, "Paid back in other ways"].map((way, place) => `${way}: Rs. ${place + 1}00`);
  // Joined by line breaks, the five must follow each other in the mail in just this order.
  expect(mailedDay(shop, TODAY)).toContain(mailed.join("\n"));
});
