/*
 * Drives the move of the shop server between a child process of the host and a Windows service,
 * with Windows played by the object `windows`. The mocks lead starting, installing and removing
 * into that object, while the built program really runs as a process of its own. So the tests see
 * what becomes of its data and its phase when it changes hands. Each test gets a new server PC,
 * and its service is removed at the end, since `windows` is shared by both tests.
 */
import { type ChildProcess, spawn } from "node:child_process";
import { once } from "node:events";
import { writeFileSync } from "node:fs";
import { join } from "node:path";
import { beforeEach, expect, onTestFinished, test, vi } from "vitest";
import { keepShopServerGoing } from "../../serverPc/keepShopServerGoing";
import { programProcess } from "../program/askProgram";
import { openServerPc } from "../testServerPc";
import { NO_SUCH_SERVICE, serviceMark } from "./windowsService";

const ACCOUNT = "S-1-5-21-1-2-3-1001";

/** Windows, as far as it matters here: its service is the built program as a process that is no child of the host. */
const windows = {
  program: "",
  folder: undefined as string | undefined,
  running: undefined as ChildProcess | undefined,
  agrees: true,

  // Answers with a code as sc does: without an installed folder there is no service, and a second
  // start of a running one is 0 without another process. `signalCode` stays null until a signal
  // has ended the child, so a killed one is spawned anew.
  start(): number {
    if (!this.folder) return NO_SUCH_SERVICE;
    if (!this.running || this.running.signalCode) {
      this.running = spawn(process.execPath, [this.program, this.folder], { stdio: "ignore" });
    }
    return 0;
  },
  async remove(): Promise<void> {
    this.folder = undefined;
    // `kill` answers false when the process has already gone. No exit event would follow then, and
    // waiting for one would never end.
    if (this.running?.kill()) await once(this.running, "exit");
    this.running = undefined;
  },
};

// Only the question about the platform is replaced, so the mark file and the start of the service
// go through the real code on any system.
vi.mock("./windowsService", async (actual) => ({ ...(await actual<object>()), hasServices: () => true }));
vi.mock("../../desktop/windows/dataProtection", () => {
  const none = { available: () => false };
  return { dataProtection: none, dataProtectionOfPc: none };
});
// Serves two callers that differ in their first parameter: `startService` passes "start" and gets
// the code, `ownAccount` passes "/user" and picks the account out of the output.
vi.mock("../../desktop/programs", async (actual) => ({
  ...(await actual<object>()),
  runProgram: async (_program: string, [task]: string[]) => ({
    code: task === "start" ? windows.start() : 0,
    output: `"shop\\owner","${ACCOUNT}"`,
  }),
}));
vi.mock("./runAsAdministrator", () => ({
  // Takes the parameters in the order in which `setUpService` passes them. Like the real set-up it
  // removes an earlier service before it installs one.
  async runAsAdministrator(_node: string, [, task, folder, account]: string[]) {
    if (!windows.agrees) return undefined;
    await windows.remove();
    if (task === "install") windows.folder = folder;
    // Any other account ends in a refusal, so an install only succeeds when the account was read
    // from the output and passed on.
    return account === ACCOUNT ? 0 : 5;
  },
}));

let pc: Awaited<ReturnType<typeof openServerPc>>;
const status = () => pc.ask("server", { op: "status" });

beforeEach(async () => {
  pc = await openServerPc();
  windows.program = pc.context.program;
  windows.agrees = true;
  onTestFinished(() => windows.remove());
});

test("the set-up server goes on as a service without the shop, and comes back from it with everything", async () => {
  await pc.setUpServer();
  const { comparisonCode } = await pc.ask("serverTls", { op: "status" });
  await pc.ask("server", { op: "start" });
  await expect(pc.ask("server", { op: "serviceInstall" })).rejects.toThrow("Stop the shop server first.");
  await pc.ask("server", { op: "stop" });
  await pc.ask("server", { op: "serviceInstall" });
  expect(await status()).toMatchObject({ windowsService: "installed", configured: true, phase: "stopped" });
  // The host has no child any more: the program that answers belongs to `windows`.
  expect(programProcess(pc.context)).toBeUndefined();
  expect(await pc.ask("serverTls", { op: "status" })).toMatchObject({ comparisonCode });

  await pc.ask("server", { op: "start" });
  const shop = keepShopServerGoing(pc.context);
  expect(await shop.connectedCounters()).toBe(0);
  await shop.close();
  expect(await status()).toMatchObject({ phase: "running" });

  // Ends the process as a crash would. Its exit is awaited first, or the poll could still hear the
  // dying one.
  windows.running?.kill("SIGKILL");
  await once(windows.running as ChildProcess, "exit");
  await expect.poll(status, { timeout: 30_000 }).toMatchObject({ windowsService: "installed", phase: "running" });

  await pc.ask("server", { op: "serviceRemove" });
  // The server was running as a service, so it has to be running again as the shop's own child
  // without another start.
  await expect.poll(status, { timeout: 30_000 }).toMatchObject({ windowsService: "absent", phase: "running" });
  expect(programProcess(pc.context)).toBeDefined();
});

test("without the administrator's consent, or on another PC than before, the server stays with the shop", async () => {
  windows.agrees = false;
  expect(await pc.ask("server", { op: "serviceInstall" })).toEqual({ cancelled: true });
  expect(await status()).toMatchObject({ windowsService: "absent", phase: "stopped" });

  programProcess(pc.context)?.kill("SIGKILL");
  await once(programProcess(pc.context) as ChildProcess, "exit");
  // A mark without a service is what a data folder copied from another PC looks like. The start
  // answers that there is no such service, `startService` deletes the mark, and the status says
  // absent.
  writeFileSync(serviceMark(join(pc.context.dataFolder, "shop-server")), "");
  expect(await status()).toMatchObject({ windowsService: "absent", phase: "stopped" });
});
