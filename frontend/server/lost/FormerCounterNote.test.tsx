// @vitest-environment jsdom
import { expect, onTestFinished, test, vi } from "vitest";
import { SOLD_SINCE } from "../../../shared/bridge/lostServerOperations";
import { openScreen } from "../../core/testing/openScreen";
import { FormerCounterNote } from "./FormerCounterNote";

test("a PC is its old counter again only once somebody has read which bills stay behind", async () => {
  const why = "“Counter 1” doesn't have the bills that were made on this PC since.";
  const lostServer = vi.fn(async ({ confirmed }: { confirmed?: true }) =>
    confirmed ? { ok: true, data: {} } : { ok: false, error: why, code: SOLD_SINCE },
  );
  vi.stubGlobal("posCounter", { lostServer });
  onTestFinished(() => void vi.unstubAllGlobals());
  const former = { counterId: "Counter 1", backup: "shop.json", savedAt: "2026-03-10T09:00:00.000Z", profile: {} };
  const { press } = await openScreen(<FormerCounterNote former={former} />);
  await press("Bring “Counter 1” back");
  expect(document.querySelector("[role=dialog], [role=alertdialog]")?.textContent).toContain(why);
  await press("Cancel");
  expect(lostServer).not.toHaveBeenCalledWith(expect.objectContaining({ confirmed: true }));
  await press("Bring “Counter 1” back");
  await press("Bring the counter back");
  expect(lostServer).toHaveBeenLastCalledWith({ op: "comeBack", confirmed: true });
});
