// @vitest-environment jsdom
import { act } from "react";
import { expect, onTestFinished, test } from "vitest";
import type { UpdateState } from "../../../shared/bridge/updateMethods";
import { clockQuestion, confirmClock, latestBillTime, noteLatestBill } from "../../core/clock";
import { renderHook } from "../../core/testing/renderHook";
import { formatUpdateSize, useAppUpdate } from "../../core/useAppUpdate";

const MINUTE = 60_000;

test("a sale with a clock that is behind asks until somebody has sold all the same, and again once it was right", () => {
  const bill = Date.parse("2026-03-14T12:00:00+05:00");
  // Entries with an unreadable or missing time are passed over. Of the other two the later one
  // counts, whether it comes as a Date or as a number.
  noteLatestBill(latestBillTime([{ time: "no date" }, { time: new Date(bill) }, { time: bill - 1 }, {}]));
  const behind = bill - 20 * MINUTE;
  const ask = (...times: number[]) => times.map((now) => clockQuestion(now));
  // Nine minutes behind is let pass; ten minutes and a second is not, and the question then
  // carries the time of the newest bill.
  expect(ask(bill - 9 * MINUTE, bill - 10 * MINUTE - 1_000, behind)).toEqual([undefined, bill, bill]);
  confirmClock();
  // The order matters here: the confirmation holds while the clock stays behind, but is used up
  // once the clock has reached the bill. The same lag then asks again.
  expect(ask(behind, behind + 5 * MINUTE, bill, behind)).toEqual([undefined, undefined, undefined, bill]);
});

test("what the host says of an update counts by its age, and a refusal keeps it", async () => {
  const state = (status: UpdateState["status"]) => ({ status, message: "" }) as UpdateState;
  // These two let the test choose when the host reports a state and when it answers the first
  // request.
  let push: (state: UpdateState) => void = () => undefined;
  let answer: (state: UpdateState) => void = () => undefined;
  window.posDesktop = {
    updateStatus: () => new Promise((resolve) => (answer = resolve)),
    onUpdateState: (callback) => {
      push = callback;
      return () => undefined;
    },
    installUpdate: () => Promise.reject(new Error("Only the administrator can do this.")),
    downloadUpdate: async () => state("downloading"),
  };
  // The bridge sits on the window, which the tests of this file share.
  onTestFinished(() => {
    window.posDesktop = undefined;
  });

  const update = await renderHook(useAppUpdate);
  await act(async () => push(state("ready")));
  // This answer belongs to a request made before the push, so it is the older news and must not
  // replace "ready".
  await act(async () => answer(state("idle")));
  expect(update.current.state.status).toBe("ready");
  await act(() => update.current.install());
  // A refused install changes the message alone; the status stays, so the update can still be
  // installed.
  expect(update.current.state).toMatchObject({
    status: "ready",
    message: "Could not perform this action. Sign in as an administrator and try again.",
  });
  await act(() => update.current.download());
  expect(update.current.state.status).toBe("downloading");
  expect([52_400_000, 0, undefined].map(formatUpdateSize)).toEqual(["52.4 MB", "", ""]);
});
