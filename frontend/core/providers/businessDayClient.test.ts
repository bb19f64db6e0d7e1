// @vitest-environment jsdom
import { act } from "react";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { openFirstBusinessDay } from "../../../shared/events/firstBusinessDay";
import type { DayCloseRecord } from "../../../shared/records/dayClose";
import { showToast } from "../showToast";
import { performEvent } from "../store/performEvent";
import { openRealShop } from "../testing/realShop";
import { renderHook } from "../testing/renderHook";
import { currentBusinessDay, openBusinessDay, pendingDayClose, useBusinessDay } from "./businessDayClient";

beforeEach(() => void vi.useFakeTimers({ now: new Date("2025-03-10T02:00:00+05:00") }));

afterEach(() => void vi.useRealTimers());

const close = (date: string, closedAt: string, nextBusinessDate?: string): DayCloseRecord =>
  ({ id: date, date, closedAt, nextBusinessDate }) as DayCloseRecord;

test.each<[string, unknown, DayCloseRecord[], string]>([
  ["nothing stored: today, also before four in the morning", undefined, [], "2025-03-10"],
  ["a stored day", "2025-03-08", [close("2025-03-09", "2025-03-09T20:00:00Z", "2025-03-10")], "2025-03-08"],
  [
    "the day that the last close opened",
    undefined,
    [close("2025-03-08", "2025-03-08T20:00:00Z", "2025-03-11")],
    "2025-03-11",
  ],
  ["the day after an older close", undefined, [close("2025-03-08", "2025-03-08T20:00:00Z")], "2025-03-09"],
])("the open day, %s", async (_, stored, closes, day) => {
  await openRealShop({ ...(stored !== undefined && { pos_business_day: stored }), pos_day_closes: closes });
  expect(openBusinessDay()).toBe(day);
});

test("the first day is stored once", async () => {
  const store = await openRealShop();
  const open = () => performEvent(openFirstBusinessDay, undefined);
  await Promise.all([open(), open()]);
  expect(store.text("pos_business_day")).toBe('"2025-03-10"');
  vi.setSystemTime(new Date("2025-03-12T12:00:00+05:00"));
  await open();
  expect(store.text("pos_business_day")).toBe('"2025-03-10"');
});

test("a broken date stops bills and is reported, but the screens still draw", async () => {
  const toast = vi.spyOn(showToast, "error").mockImplementation(() => undefined);
  await openRealShop({ pos_business_day: "2025-02-30" });
  expect(currentBusinessDay).toThrow("Business date is invalid.");
  const screen = await renderHook(useBusinessDay);
  expect(screen.current).toBe("2025-03-09");
  await vi.advanceTimersByTimeAsync(1);
  expect(toast).toHaveBeenCalledWith(expect.stringContaining("Restore the day-close records"));
});

test("screens follow the change of the day within a minute, and a day close at once", async () => {
  const store = await openRealShop({ pos_business_day: "2025-03-09" });
  const screen = await renderHook(useBusinessDay);
  expect(screen.current).toBe("2025-03-09");
  vi.setSystemTime(new Date("2025-03-10T04:00:30+05:00"));
  await act(() => vi.advanceTimersByTimeAsync(60_000));
  expect(screen.current).toBe("2025-03-10");
  store.changeOutside({ pos_business_day: "2025-03-11" });
  await act(() => vi.advanceTimersByTimeAsync(1));
  expect(screen.current).toBe("2025-03-11");
});

const sale = (businessDate: string) => ({ businessDate, time: new Date(0) });

test.each([
  ["sales of an earlier day wait for their close", "2025-03-07", "2025-03-10", "2025-03-10", "2025-03-08"],
  ["nothing was sold before today", "2025-03-09", "2025-03-10", "2025-03-10", null],
  ["the open day is today", "2025-03-10", "2025-03-10", "2025-03-10", null],
])("a pending close: %s", (_, open, today, calendarDay, day) => {
  const others = { ...sale("2025-03-07"), mirrored: true };
  const sales = [sale("2025-03-10"), sale("2025-03-08"), others, sale("2025-03-01")];
  expect(pendingDayClose(sales, open, today, calendarDay)).toEqual(day && { day, newBills: today, isStuck: false });
});

test("a date that stands still is told before the next bill gets it", () => {
  const pending = { day: "2025-03-10", newBills: "2025-03-15", isStuck: true };
  expect(pendingDayClose([], "2025-03-10", "2025-03-15", "2025-04-20")).toEqual(pending);
});
