// @vitest-environment jsdom
import { expect, onTestFinished, test, vi } from "vitest";
import type { RecoveryRequestStatus } from "../../../shared/bridge/recoveryMethods";
import { openScreen } from "../../core/testing/openScreen";
import { ForgotPasswordScreen } from "./ForgotPasswordScreen";

// Each row gives the offline mark, the title expected in the dialog and a part of its text. The
// offline row makes sure that a request which is only saved is not called sent.
test.each([
  [true, "Request saved", "is saved, but not sent: this PC has no internet. It goes out while Kavro POS is open"],
  [false, "Request sent", "has been sent to our team."],
])("the notice of a new request says what is true of it (offline: %s)", async (offline, title, text) => {
  // The offline key is added only in the first row; in the second it is absent, not false.
  const status: RecoveryRequestStatus = {
    status: "waiting",
    requestNumber: "KR-260310-ABCDEF",
    machineId: "ABCDEF",
    nextRequestAt: "2026-03-31T19:00:00.000Z",
    ...(offline && { offline }),
  };
  const adminRecovery = {
    // No pending request, so the screen opens at the code view, which has the link to the "lost"
    // view.
    hasPendingSupport: async () => false,
    ownerUsername: async () => null,
    requestSupport: async () => undefined,
    supportStatus: async () => status,
  };
  vi.stubGlobal("posDesktop", { adminRecovery });
  // Takes the stubbed host away after each row, even a failed one.
  onTestFinished(() => void vi.unstubAllGlobals());
  const asked = { role: "admin", onBack: vi.fn(), onDone: vi.fn() };
  const { press, until } = await openScreen(<ForgotPasswordScreen {...asked} />);
  // The screen starts with a spinner, so the link has to be waited for before it can be pressed.
  await until(() => expect(document.body.textContent).toContain("I lost my recovery code"));
  await press("I lost my recovery code");
  await press("Send recovery request");
  await until(() => expect(document.querySelector("[role=dialog]")?.textContent).toContain(title));
  expect(document.querySelector("[role=dialog]")?.textContent).toContain(text);
});
