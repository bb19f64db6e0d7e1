// @vitest-environment jsdom
import { expect, onTestFinished, test, vi } from "vitest";
import { SOLD_SINCE } from "../../../shared/bridge/lostServerOperations";
import { openScreen } from "../../core/testing/openScreen";
import { ShopServerPanels } from "../ShopServerPanels";
import { FormerCounterNote } from "./FormerCounterNote";

/**
 * The profile is left without a business name, so the note falls back to "the shop".
 */
const former = { counterId: "Counter 1", backup: "shop.json", savedAt: "2026-03-10T09:00:00.000Z", profile: {} };

test("a PC is its old counter again only once somebody has read which bills stay behind", async () => {
  const why = "“Counter 1” doesn't have the bills that were made on this PC since.";
  // Plays a server that refuses until the call carries the confirmation. The code SOLD_SINCE marks
  // the refusal as one that a person may overrule.
  const lostServer = vi.fn(async ({ confirmed }: { confirmed?: true }) =>
    confirmed ? { ok: true, data: {} } : { ok: false, error: why, code: SOLD_SINCE },
  );
  vi.stubGlobal("posCounter", { lostServer });
  // Registered before the first step, so the stub is removed even when an expectation fails.
  onTestFinished(() => void vi.unstubAllGlobals());
  const { press } = await openScreen(<FormerCounterNote former={former} />);
  await press("Bring “Counter 1” back");
  expect(document.querySelector("[role=dialog], [role=alertdialog]")?.textContent).toContain(why);
  await press("Cancel");
  // Cancelling must not count as consent: up to here, just unconfirmed calls may have gone out.
  expect(lostServer).not.toHaveBeenCalledWith(expect.objectContaining({ confirmed: true }));
  // The second round starts from the beginning, which shows that cancelling leaves the way open.
  await press("Bring “Counter 1” back");
  await press("Bring the counter back");
  expect(lostServer).toHaveBeenLastCalledWith({ op: "comeBack", confirmed: true });
});

test.each([["admin", 1] as const, ["manager", 0] as const])(
  "the settings of a single PC offer it to the %s: %i",
  async (role, offered) => {
    // Wraps data as a successful answer of the bridge. With the same PC state in both cases, the
    // role alone makes the difference between one button and none.
    const answer = (data: object) => async () => ({ ok: true, data });
    vi.stubGlobal("posCounter", { status: answer({ former }), upgrade: answer({ available: true, stage: "idle" }) });
    vi.stubGlobal("posDesktop", { setupRole: async () => ({ role: "single" }) });
    onTestFinished(() => void vi.unstubAllGlobals());
    const { texts, until } = await openScreen(<ShopServerPanels />, { user: { role } });
    await until(() => expect(texts("button").filter((text) => text.startsWith("Bring "))).toHaveLength(offered));
  },
);
