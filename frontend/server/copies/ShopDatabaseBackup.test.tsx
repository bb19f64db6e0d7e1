// @vitest-environment jsdom
import { expect, onTestFinished, test, vi } from "vitest";
import type { ServerStatus } from "../../../shared/bridge/serverOperations";
import type { PcRole } from "../../../shared/bridge/shopPcMethods";
import { openScreen } from "../../core/testing/openScreen";
import { ShopDatabaseBackup } from "./ShopDatabaseBackup";

/**
 * The base for the rows below, which change only what their case is about.
 */
const STOPPED: ServerStatus = { phase: "stopped", configured: true, autoStart: false };
/**
 * Must match the label in the card word for word, since the tests find the field by it.
 */
const LABEL = "Backup password (at least 6 characters)";

/**
 * The bridges are stubbed before the screen opens, because the card looks for `window.posCounter`
 * as it renders. The fake server answers "status" with the given state and any other operation
 * with a saved file.
 */
async function openCard(status: ServerStatus, role: PcRole = "server", userRole: "admin" | "manager" = "admin") {
  const server = vi.fn(async ({ op }: { op: string }) => ({
    ok: true,
    data: op === "status" ? status : { backedUp: true, filePath: "E:\\shop.kvrodb" },
  }));
  vi.stubGlobal("posCounter", { server });
  vi.stubGlobal("posDesktop", { setupRole: async () => ({ role }) });
  onTestFinished(() => void vi.unstubAllGlobals());
  return { server, ...(await openScreen(<ShopDatabaseBackup />, { user: { role: userRole } })) };
}

// The columns are name, server status, password, whether saving is enabled and whether restoring
// is. "secret" has exactly the 6 characters needed, "short" has 5. No row allows both actions, as
// one needs a running server and the other a resting one.
test.each<[string, ServerStatus, string, boolean, boolean]>([
  ["running", { ...STOPPED, phase: "running", autoStart: true }, "secret", true, false],
  ["running, short password", { ...STOPPED, phase: "running", autoStart: true }, "short", false, false],
  ["stopped", STOPPED, "secret", false, true],
  ["failed", { ...STOPPED, phase: "failed" }, "secret", false, true],
  ["stopped, starts by itself", { ...STOPPED, autoStart: true }, "secret", false, false],
  ["not set up", { phase: "stopped" }, "secret", false, false],
])("the shared database is saved while the server runs, and restored while it rests: %s", async (...given) => {
  const [, status, password, canSave, canRestore] = given;
  const { type, find, until } = await openCard(status);
  // The role of the PC comes from an asynchronous call, and the card is empty until then.
  await until(() => find("button", "Refresh server status"));
  await type(LABEL, password);
  const isEnabled = (name: string) => !find<HTMLButtonElement>("button", name).disabled;
  expect([isEnabled("Save shared database"), isEnabled("Restore to empty database")]).toEqual([canSave, canRestore]);
});

test("the password is sent once, and only the administrator of the server PC sees the card", async () => {
  const { server, type, press, field, texts } = await openCard({ ...STOPPED, phase: "running" });
  await type(LABEL, "secret");
  // A refresh must keep the typed password. Only saving or restoring empties the field.
  await press("Refresh server status");
  expect(field(LABEL).value).toBe("secret");
  await press("Save shared database");
  expect(server).toHaveBeenCalledWith({ op: "backup", password: "secret" });
  expect(field(LABEL).value).toBe("");
  expect(texts('[role="status"]')).toContain("Encrypted shared database saved: E:\\shop.kvrodb");

  // Each pair breaks one of the conditions: the first two have the wrong PC, the last one the
  // wrong user.
  for (const [role, user] of [
    ["single", "admin"],
    ["counter", "admin"],
    ["server", "manager"],
  ] as const) {
    const { page } = await openCard(STOPPED, role, user);
    expect(page.textContent).toBe("");
  }
});
