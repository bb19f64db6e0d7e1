// @vitest-environment jsdom
import { act } from "react";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import type { DailyEmailStatus, ReportMethods } from "../../../shared/bridge/reportMethods";
import { showToast } from "../../core/showToast";
import { renderHook } from "../../core/testing/renderHook";
import { useDayReports } from "./useDayReports";

/**
 * One recorder for the three kinds of toast, so a test can check their order as well as their
 * kind. It keeps the kind and the message; a duration passed as second argument is dropped.
 */
const said = vi.fn();
for (const kind of ["success", "warning", "error"] as const) {
  vi.spyOn(showToast, kind).mockImplementation((message: string) => said(`${kind}: ${message}`));
}
// `mockClear` returns the mock, and Vitest would call a function returned from `beforeEach` as a
// cleanup. `void` prevents that.
beforeEach(() => void said.mockClear());
afterEach(() => void delete window.posDesktop);

const CLOSE = { id: "7", date: "2025-03-14" };

/**
 * The bridge has to stand on `window` before the hook is rendered, because the channels are read
 * on mount. `desktop` is spread last, so a test replaces just the answers it names; otherwise
 * e-mail is on and ready, and there are two recipients.
 */
async function openReports(desktop: Partial<ReportMethods>, isShared = false) {
  window.posDesktop = {
    dailyEmailStatus: async () => ({ enabled: true, ready: true }) as DailyEmailStatus,
    whatsappReportRecipients: async () => [{ name: "Ali" }, { name: "Sara" }],
    sendDailyReport: vi.fn(async () => ({ sent: true, recipients: ["a@x.pk", "b@x.pk"] })),
    sendWhatsAppDayReport: vi.fn(async () => ({ ok: true, name: "Ali", remaining: 1 })),
    ...desktop,
  };
  return renderHook(() => useDayReports(isShared));
}

test("after a close the report goes out by e-mail, and WhatsApp opens for the first recipient", async () => {
  const reports = await openReports({});
  expect(reports.current.channels).toMatchObject({ isEmailOn: true, emailProblem: "" });
  await act(async () => reports.current.sendAfterClose(CLOSE));
  expect(window.posDesktop?.sendDailyReport).toHaveBeenCalledWith({ date: "2025-03-14", closeId: "7" });
  // Only the e-mail has been announced at this point: WhatsApp waits 600 ms, which the polling
  // below outlasts.
  expect(said.mock.calls).toEqual([["success: Daily report emailed to a@x.pk, b@x.pk."]]);
  await act(() => expect.poll(() => said).toHaveBeenCalledTimes(2));
  const report = { date: "2025-03-14", closeId: "7", index: 0 };
  expect(window.posDesktop?.sendWhatsAppDayReport).toHaveBeenCalledWith(report);
  // The mock answers `remaining: 1`, and that adds the sentence about the next number; with 0 it
  // would be left out.
  expect(said).toHaveBeenLastCalledWith(expect.stringContaining("Then send it to the next number from Day Close."));
});

test("where nothing is set up, a close says nothing, and a press says what to do", async () => {
  const reports = await openReports({
    dailyEmailStatus: () => Promise.reject(new Error("No answer")),
    whatsappReportRecipients: async () => [],
  });
  // The rejected status is read as undefined, so e-mail counts as off. The automatic send keeps
  // that to itself, and with no recipients no WhatsApp timer is started.
  await act(async () => reports.current.sendAfterClose(CLOSE));
  expect(said).not.toHaveBeenCalled();
  // The same call without `isAutomatic` shows the problem as an error.
  await act(() => reports.current.emailReport(CLOSE));
  expect(said).toHaveBeenLastCalledWith("error: Turn on daily email reports in Settings → Day Close Reports first.");
  expect(reports.current.channels?.emailProblem).toContain("Email reports are OFF");
});

test("on an account of the shop server a report goes by its date; what fails is said and can be sent again", async () => {
  const reports = await openReports(
    {
      sendDailyReport: vi.fn(async () => ({ sent: false, recipients: [], reason: "No internet." })),
      sendWhatsAppDayReport: () => Promise.reject(new TypeError("Failed to fetch")),
    },
    true,
  );
  // `isAutomatic` silences only a missing setup. Once a send was tried, its outcome is shown, as
  // the warning below proves. The close has the id "7", yet no `closeId` goes along, since the
  // hook runs as shared.
  await act(() => reports.current.emailReport(CLOSE, true));
  expect(window.posDesktop?.sendDailyReport).toHaveBeenCalledWith({ date: "2025-03-14" });
  expect(said).toHaveBeenLastCalledWith("warning: Daily report not sent yet: No internet.");
  // The second count of a day has those bills that are dated tomorrow already.
  await act(() => reports.current.emailReport({ ...CLOSE, nextBusinessDate: "2025-03-15", leavesDayOpen: true }));
  expect(window.posDesktop?.sendDailyReport).toHaveBeenLastCalledWith({ date: "2025-03-15" });
  // The bridge rejects here, and the user reads the hook's own sentence instead of "Failed to
  // fetch".
  await act(() => reports.current.whatsappReport(CLOSE, 1));
  expect(said).toHaveBeenLastCalledWith("error: WhatsApp report could not be prepared. Retry from Day Close.");
  // Both busy marks are taken back after a failure too; otherwise the report would look as if it
  // were still being sent.
  expect(reports.current).toMatchObject({ isEmailing: false, openingFor: null });
});

test("at a till the report is left to the server PC, except on WhatsApp", async () => {
  const problem = "The server PC sends the report, if that is set up there.";
  const status = { enabled: false, ready: false, isSentByServer: true, problem } as DailyEmailStatus;
  const reports = await openReports({ dailyEmailStatus: async () => status }, true);
  // The problem that the status brings along takes precedence over the hook's own text about
  // reports being off.
  expect(reports.current.channels).toMatchObject({ isSentByServer: true, isEmailOn: false, emailProblem: problem });
  await act(async () => reports.current.sendAfterClose(CLOSE));
  // The single toast is the one from WhatsApp: the e-mail stopped without a word at `enabled:
  // false`.
  await act(() => expect.poll(() => said).toHaveBeenCalledTimes(1));
  expect(window.posDesktop?.sendDailyReport).not.toHaveBeenCalled();
  expect(window.posDesktop?.sendWhatsAppDayReport).toHaveBeenCalledWith({ date: "2025-03-14", index: 0 });
});
