// @vitest-environment jsdom
import { expect, onTestFinished, test, vi } from "vitest";
import type { CounterAnswer, CounterStatus } from "../../../shared/bridge/counterChannel";
import { openScreen } from "../../core/testing/openScreen";
import { LoginScreen } from "./LoginScreen";

test("nobody types before it is known whether this PC is a counter, so that nothing typed is lost", async () => {
  // Holds the resolver of the pending status, so that the test decides when the answer comes. It
  // does nothing until status is called for the first time.
  let say = (_answer: CounterAnswer<CounterStatus>): void => undefined;
  const status = () => new Promise<CounterAnswer<CounterStatus>>((answer) => (say = answer));
  vi.stubGlobal("posCounter", { status });
  onTestFinished(() => void vi.unstubAllGlobals());
  const { texts, type, field, until } = await openScreen(<LoginScreen />);
  // Without an answer LoginPanel isn't mounted, so the page has no field and no label.
  expect(texts("label")).toEqual([]);

  const [signedIn, isAdmin, mustChangePassword] = [false, false, false];
  say({ ok: true, data: { configured: true, isServerPc: false, signedIn, isAdmin, mustChangePassword } });
  await until(() => expect(texts("section")).toContainEqual(expect.stringContaining("Cashier")));
  await type("Username", "sana");
  expect(field("Username").value).toBe("sana");
});

// The rows stand on either side of the point where isLongAway changes its answer: 59 minutes still
// gives the short note with its one button, 61 gives LostServer.
test.each([
  [59, ["Connect again"]],
  [61, ["Save all that this counter has", "Connect again", "Use this PC in its place"]],
])("a counter whose server is away for %i minutes offers %j", async (minutes, offered) => {
  const [signedIn, isAdmin, mustChangePassword] = [false, false, false];
  const status: CounterStatus = { configured: true, isServerPc: false, signedIn, isAdmin, mustChangePassword };
  const data = { ...status, isCutOff: true, awaySince: Date.now() - minutes * 60_000 };
  vi.stubGlobal("posCounter", { status: async () => ({ ok: true, data }) });
  onTestFinished(() => void vi.unstubAllGlobals());
  const { texts, until } = await openScreen(<LoginScreen />);
  // Compares only as many buttons from the end as the row names, because those of the sign-in
  // panel come before them.
  await until(() => expect(texts("button").slice(-offered.length)).toEqual(offered));
});

// Both rows carry a former counter and differ only in configured, without which LoginScreen leaves
// the note out.
test.each([
  ["another shop's counter", true, 1],
  ["a shop of its own, whose administrator finds it in the settings", false, 0],
])("a PC becomes the counter again that it was from its sign-in page if it is %s", async (_, configured, offered) => {
  const [signedIn, isAdmin, mustChangePassword] = [false, false, false];
  const former = { counterId: "Counter 2", backup: "", savedAt: "2026-03-10T09:00:00.000Z", profile: {} };
  const data: CounterStatus = { configured, isServerPc: false, signedIn, isAdmin, mustChangePassword, former };
  vi.stubGlobal("posCounter", { status: async () => ({ ok: true, data }) });
  onTestFinished(() => void vi.unstubAllGlobals());
  const { texts, until } = await openScreen(<LoginScreen />);
  // Waits for the panel first: otherwise the row that expects no button would pass before the
  // status had even arrived.
  await until(() => expect(texts("section").join()).toMatch(/Cashier|Administrator/));
  await until(() => expect(texts("button").filter((text) => text === "Bring “Counter 2” back")).toHaveLength(offered));
});
