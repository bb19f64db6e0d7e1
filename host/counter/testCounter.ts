import { mkdtempSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import type { CounterAnswer, CounterChannel } from "../../shared/bridge/counterChannel";
import type { PairingOperations } from "../../shared/bridge/pairingOperations";
import type { StoreOperations } from "../../shared/bridge/storeChannel";
import { calendarBusinessDay } from "../../shared/day/businessDay";
import { storeMethods } from "../bridge/store/storeChannel";
import type { HostContext } from "../context";
import { openShopDatabase } from "../database/open";
import { standInDesktop } from "../desktop/standIn";
import { TEST_PASSWORD, type TestServer } from "../shopServer/testServer";
import { sessionMethods } from "../signIn/session";
import { counterOf } from "./counter";
import { counterMethods } from "./counterMethods";

/** A PC with a shop of its own kind: empty, and in nobody's hands yet. */
export function openTestPc(folder = mkdtempSync(join(tmpdir(), "counter-")), clock: () => number = Date.now) {
  // The database and the context share one clock, so a test that passes its own moves both
  // together.
  const database = openShopDatabase(folder, { clock });
  const pushed: [string, unknown][] = [];
  const context: HostContext = {
    database,
    clock,
    dataFolder: folder,
    session: { user: null, pendingAccountId: null },
    desktop: standInDesktop(),
    mainWindow: { showDocument: async () => false, setTheme() {} },
    log: { info() {}, error: (message, cause) => console.error(message, cause) },
    // The returned `pushed` is this same array: it goes on growing, in the order of the pushes.
    push: (name, value) => pushed.push([name, value]),
  };
  const counter = counterOf(context);
  counter.open();
  return {
    context,
    database,
    folder,
    counter,
    pushed,

    async pairing<Op extends keyof PairingOperations>(op: Op, fields: PairingOperations[Op]["request"]) {
      const answer = await counterMethods.pairing(context, { op, ...fields } as never);
      return accepted(answer) as PairingOperations[Op]["data"];
    },

    /** Saves a patch as a screen does. */
    async patch(changes: StoreOperations["patch"]["request"]["changes"], sets: Record<string, string> = {}) {
      // Unlike the two helpers beside it, this throws a plain error without a code.
      const answer = await storeMethods.requestAsync(context, { op: "patch", changes, sets });
      if (!answer.ok) throw new Error(answer.error);
    },

    async ask(
      method: keyof CounterChannel & ("customer" | "purchase" | "stock" | "editCatalogue" | "salesReview"),
      input: object,
    ) {
      const work = counterMethods[method] as (context: HostContext, input: object) => Promise<CounterAnswer>;
      return accepted(await work(context, input)) as Record<string, unknown>;
    },

    /** Leaves as a killed program does: nothing is put in order. */
    async stop() {
      // The counter has finished closing before its database goes. The folder stays, so
      // openTestPc(folder) can start the same PC again with what it had stored.
      await counter.close();
      database.close();
    },
    remove: () => rmSync(folder, { recursive: true, force: true }),
  };
}

export type TestPc = ReturnType<typeof openTestPc>;

/**
 * The code stays on the error, so that a test can check it apart from the wording.
 */
function accepted<Data>(answer: CounterAnswer<Data>): Data {
  if (answer.ok) return answer.data;
  throw Object.assign(new Error(answer.error), { code: answer.code });
}

/**
 * Counter "C1" gives "cashier c1". pairPc compares this name exactly with the server's list, so
 * both must come from here.
 */
export const cashierOf = (counterId: string): string => `cashier ${counterId}`.toLowerCase();

/** The counter's cashier signs in anew, also without the server where she was before, and sells. */
export async function sellForCash(
  pc: TestPc,
  counterId: string,
  id: string,
  businessDate = calendarBusinessDay(Date.now()),
): Promise<void> {
  const cashier = { username: cashierOf(counterId), password: TEST_PASSWORD, role: "cashier" };
  await sessionMethods.login(pc.context, cashier);
  // Two at 12 make the 24 below; a change here has to be carried into subtotal and total by hand.
  const line = { cartId: "1-", productId: null, name: "Urea", sku: "U", barcode: "U", quantity: 2, price: 12 };
  // The time, and the day unless one is passed, come from the real clock and not from the PC's
  // own.
  const order = {
    ...{ id, cashier: "cashier", items: [line], subtotal: 24, discount: 0, tax: 0, total: 24, paymentMethod: "Cash" },
    ...{ status: "completed", checkoutFingerprint: id, time: new Date().toISOString(), businessDate },
  };
  await pc.patch({ pos_completed_orders: { upsert: [JSON.stringify(order)], front: true } });
}

/** Pairs a PC as its cashier and the administrator do, and makes an account for it. */
export async function pairPc(
  pc: TestPc,
  server: TestServer,
  counterId: string,
  url = server.url,
): Promise<{ username: string; password: string }> {
  const { counters, people } = server.shop;
  if (!(await counters.list()).some((counter) => counter.counterId === counterId)) await counters.add(counterId);
  // The first call has no code and brings one back; the second confirms the same address with it.
  const { code } = await pc.pairing("configure", { url });
  await pc.pairing("configure", { url, code });
  await pc.pairing("requestApproval", { counterId });
  const { again, ...view } = await pc.pairing("status", {});
  const { approvalCode = "" } = again ?? view;
  // The first request in the list is approved, so no other PC may be waiting at this server
  // meanwhile.
  const [request] = await counters.pending();
  await counters.approve(request?.requestId ?? "", approvalCode);
  await pc.pairing("checkApproval", {});
  await pc.pairing("begin", { counterId });
  const username = cashierOf(counterId);
  // A counter that is paired a second time keeps its account, as it keeps its place in the list of
  // counters.
  if (!(await people.list()).some((known) => known.username === username)) {
    await people.add(username, TEST_PASSWORD, { counter: counterId, isTemporary: false });
  }
  return { username, password: TEST_PASSWORD };
}
