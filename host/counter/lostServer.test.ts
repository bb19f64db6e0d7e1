/*
 * Takes one counter through the loss of its server: cut off, started again, set aside to begin
 * anew, and brought back. The steps share one data folder and one clock that only moves ahead, and
 * each builds on what the one before left, so their order matters. Requests go through
 * counterMethods, while finishChange carries out a prepared change between two starts. The network
 * search, the Windows question and the closing of the program are replaced by fakes.
 */
import { existsSync, mkdirSync, writeFileSync } from "node:fs";
import { afterAll, beforeAll, expect, onTestFinished, test, vi } from "vitest";
import type { LostServerOperations } from "../../shared/bridge/lostServerOperations";
import type { DiscoveredServer } from "../../shared/bridge/pairingOperations";
import { calendarBusinessDay } from "../../shared/day/businessDay";
import { temporaryFolder } from "../database/testShop";
import { finishChange, isToChange } from "../putAside";
import { SHOP_ID } from "../shopServer/copies/nameShop";
import { serverFolder } from "../shopServer/program/askProgram";
import { serviceMark } from "../shopServer/service/windowsService";
import { openTestServer, type TestServer } from "../shopServer/testServer";
import { sessionMethods } from "../signIn/session";
import { counterMethods } from "./counterMethods";
import { formerCounter } from "./lostServer";
import { openTestPc, pairPc } from "./testCounter";

vi.mock("../backup/runTask", () => import("../backup/testTasks"));
vi.mock("../closeShop", () => ({ closeShop: vi.fn() }));
/** What the person at the PC answers when Windows asks whether the service may go. */
let saysYes = false;
// Vitest lifts vi.mock above the imports, so saysYes may be read only when the fake is called.
// That also lets the test change the answer halfway.
vi.mock("../shopServer/service/setUpService", () => ({ setUpService: async () => saysYes }));

/** What is announced on the network. */
const servers: DiscoveredServer[] = [];
// The same array is handed out at each search, so a server pushed into it later is found by the
// next one.
vi.mock("./findServers", () => ({ findServers: async () => servers, announcedAddresses: async () => [] }));

const HOUR = 3_600_000;

let server: TestServer;
beforeAll(async () => {
  server = await openTestServer();
});
afterAll(() => server?.close());

const line = { cartId: "1-", productId: null, name: "Urea", sku: "U", barcode: "U", quantity: 2, price: 12 };
const bill = {
  ...{ id: "INV-2-1", cashier: "cashier", items: [line], subtotal: 24, discount: 0, tax: 0, total: 24 },
  ...{ paymentMethod: "Cash", status: "completed", time: new Date().toISOString(), checkoutFingerprint: "1" },
  businessDate: calendarBusinessDay(Date.now()),
};

test("a counter whose server is away for an hour begins anew as a server PC, and one press brings it back as it was", async () => {
  // The PC's clock adds this at each reading, so hours pass without waiting.
  let ahead = 0;
  const folder = temporaryFolder();
  const open = () => openTestPc(folder, () => Date.now() + ahead);
  let pc = open();
  onTestFinished(() => pc.stop());
  // A refusal comes back as an answer, not as an exception. Thrown here, its text can be checked
  // with rejects.toThrow.
  const ask = async <Op extends keyof LostServerOperations>(op: Op, more = {}) => {
    const answer = await counterMethods.lostServer(pc.context, { op, ...more } as never);
    if (!answer.ok) throw new Error(answer.error);
    return answer.data as LostServerOperations[Op]["data"];
  };
  // finishChange has its place between stop and open, while this PC isn't running on the folder.
  const startAgain = async (after = 0) => {
    await pc.stop();
    ahead += after;
    finishChange(folder);
    pc = open();
  };
  pc.database.setMany({ backup_path: temporaryFolder(), biz_name: "Karachi Corner Store" });
  const cashier = await pairPc(pc, server, "Counter 1");
  await sessionMethods.login(pc.context, { ...cashier, role: "cashier" });
  await server.door.close();
  await expect.poll(() => pc.counter.isCutOff, { timeout: 10_000 }).toBe(true);
  // Made while cut off, this bill waits for the server. It is the one that counts as waiting at
  // the end.
  await pc.patch({ pos_completed_orders: { upsert: [JSON.stringify(bill)], front: true } });
  // checkLost also refuses while somebody is signed in.
  await sessionMethods.setSession(pc.context, null);

  // It was switched off in the evening, a moment before this PC. Now it is morning.
  await startAgain(12 * HOUR);
  // The absence counts from this start, 12 hours ahead, and not from the evening. So checkLost
  // still finds it too short.
  await expect.poll(() => pc.counter.awaySince, { timeout: 10_000 }).toBeGreaterThan(Date.now() + 11 * HOUR);
  const { awaySince, pairing } = pc.counter;
  const before = { pairing: pairing.kept, bills: pc.database.get("pos_completed_orders"), awaySince };
  for (const op of ["save", "takePlace"] as const) await expect(ask(op)).rejects.toThrow("goes on with it");

  // Started anew, this PC still knows since when.
  await startAgain(HOUR);
  await expect.poll(() => pc.counter.awaySince, { timeout: 10_000 }).toBe(awaySince);
  // Also a cashier who stays signed in.
  expect(pc.counter.link.whyAway).toContain("sign-in page");
  // An hour has now passed since awaySince, enough for checkLost to let the same request through.
  expect(existsSync((await ask("save")).path)).toBe(true);

  // Another counter was quicker, or somebody says so.
  const other = await openTestServer();
  onTestFinished(() => other.close());
  const shop = pc.database.queries.counterWork.note("origin")?.shop ?? "";
  // Under this counter's own shop id, the other server counts as having the same shop.
  await other.store.change(async (turn) => turn.setValue(SHOP_ID, shop, "Main PC"));
  servers.push({ url: other.url, code: "" });
  await expect(ask("takePlace")).rejects.toThrow(`on another PC already (${other.url})`);

  // This PC was the server itself once, as a service of Windows.
  mkdirSync(serverFolder(pc.context), { recursive: true });
  // With this mark endService finds a service to remove. Confirmed skips the search for other
  // servers, which would refuse first.
  writeFileSync(serviceMark(serverFolder(pc.context)), "");
  await expect(ask("takePlace", { confirmed: true })).rejects.toThrow("say yes when Windows asks");
  // endService refuses before beginAnew is reached, so no change is prepared.
  expect(isToChange(folder)).toBe(false);
  saysYes = true;
  await ask("takePlace", { confirmed: true });
  expect(isToChange(folder)).toBe(true);
  await startAgain();
  expect(pc.counter.isPaired).toBe(false);
  expect(pc.database.get("pos_setup_complete")).not.toBe("true");
  const former = formerCounter(pc.context);
  expect(former).toMatchObject({ counterId: "Counter 1", profile: { biz_name: "Karachi Corner Store" } });
  expect(existsSync(former?.backup ?? "")).toBe(true);

  // The server PC was only late. What was sold meanwhile doesn't vanish unsaid.
  await pc.patch({ pos_completed_orders: { upsert: [JSON.stringify({ ...bill, id: "INV-1" })], front: true } });
  pc.database.set("pos_setup_complete", "true");
  // Set up and with a shop of its own, this PC needs an administrator for the way back, and nobody
  // is signed in.
  await expect(ask("comeBack", { confirmed: true })).rejects.toThrow("sign in");
  pc.database.remove("pos_setup_complete");
  // Past that check, INV-1 stops it: on an unpaired PC any completed bill counts as being nowhere
  // else.
  await expect(ask("comeBack")).rejects.toThrow("enter them again");
  expect(isToChange(folder)).toBe(false);
  await ask("comeBack", { confirmed: true });
  await startAgain();
  await expect.poll(() => pc.counter.isCutOff, { timeout: 10_000 }).toBe(true);
  const { counter, database } = pc;
  // INV-1 was made in between and must not be among the bills.
  expect({
    pairing: counter.pairing.kept,
    bills: database.get("pos_completed_orders"),
    awaySince: counter.awaySince,
  }).toEqual(before);
  expect(database.queries.counterWork.counts()).toEqual({ waiting: 1, refused: 0 });
  expect(formerCounter(pc.context)).toBe(undefined);
  await expect(ask("comeBack")).rejects.toThrow("can't be a counter again");
});
