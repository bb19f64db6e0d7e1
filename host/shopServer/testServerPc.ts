import { rmSync } from "node:fs";
import { dirname, join, resolve } from "node:path";
import { onTestFinished, vi } from "vitest";
import type { CounterAnswer, CounterChannel } from "../../shared/bridge/counterChannel";
import type { AccountTransfer } from "../../shared/bridge/upgradeOperations";
import { asAdmin, openTestShop } from "../access/testShop";
import { counterOf } from "../counter/counter";
import { counterMethods } from "../counter/counterMethods";
import type { TestPc } from "../counter/testCounter";
import { temporaryFolder } from "../database/testShop";
import { shopServerMethods } from "../serverPc/shopServerMethods";
import { sessionMethods } from "../signIn/session";
import { postgresHome } from "./database/postgresHome";
import { stopProgram } from "./program/askProgram";
import { testPort } from "./testPort";

// The built shop server makes and starts a real database, beside all other tests.
vi.setConfig({ testTimeout: 120_000 });

export const OWNER = { username: "owner", password: "secret-1" };

/** For tests: a single PC whose administrator asks it for things as the panels do. The shop server is the built one. */
export async function openServerPc() {
  const shop = await openTestShop();
  const chosen = temporaryFolder();
  const { dialogs } = shop.context.desktop;
  dialogs.chooseFolder = async () => chosen;
  const context = {
    ...shop.context,

    program: resolve(process.env.SHOP_SERVER_PROGRAM ?? "dist/host/shopServer.js"),
  };
  const home = postgresHome(join(context.dataFolder, "shop-server"));
  onTestFinished(async () => {
    await counterOf(context).close();
    await stopProgram(context);
    if (home.runAs) rmSync(dirname(home.data), { recursive: true, force: true });
  });
  await sessionMethods.login(context, asAdmin);

  const methods = { ...counterMethods, ...shopServerMethods };
  type Method = "upgrade" | "server" | "serverTls" | "users" | "pairing";
  async function ask<Name extends Method, Request extends Parameters<CounterChannel[Name]>[0]>(
    method: Name,
    request: Request,
  ) {
    const work = methods[method] as (asked: typeof context, request: Request) => Promise<CounterAnswer>;
    const answer = await work(context, request);
    if (!answer.ok) throw new Error(answer.error);
    return answer.data as Record<string, string & { requestId: string }[]>;
  }
  const port = testPort();
  const url = `https://127.0.0.1:${port}`;
  const connect = async () => {
    await ask("server", { op: "start" });
    const { code } = await ask("pairing", { op: "configure", url });
    await ask("pairing", { op: "configure", url, code });
  };

  return {
    ...shop,
    context,
    chosen,
    ask,
    /** The second step: everything that the shop server needs. */
    async setUpServer(): Promise<void> {
      await ask("serverTls", { op: "generate", host: "127.0.0.1" });
      await ask("server", { op: "configureBuiltIn", port, expectedRevision: null });
      await ask("server", { op: "provision", ...OWNER });
    },
    async transfer(accounts: AccountTransfer[] = []) {
      await ask("upgrade", { op: "preview" });
      return ask("upgrade", { op: "transfer", accounts });
    },
    /** Starts the server and has this PC trust it. */
    connect,
    /** The last step but the very last: this PC becomes the main counter, and its new administrator signs in. */
    async pairOwnCounter(): Promise<void> {
      await connect();
      await ask("pairing", { op: "requestApproval", counterId: "Main PC" });
      const { approvalCode } = await ask("pairing", { op: "status" });
      const { requests } = await ask("server", { op: "pairingPending" });
      await ask("server", {
        op: "pairingApprove",
        requestId: requests?.[0]?.requestId ?? "",
        code: approvalCode ?? "",
      });
      await ask("pairing", { op: "checkApproval" });
      await ask("pairing", { op: "begin", counterId: "Main PC" });
      await sessionMethods.login(context, { ...OWNER, role: "admin" });
    },
    /** Makes another PC a counter that waits for one; also the counter of a server that is lost. */
    async pair({ pairing }: TestPc, counterId: string): Promise<void> {
      const { code } = await pairing("configure", { url });
      await pairing("configure", { url, code });
      await pairing("requestApproval", { counterId });
      const { again, ...view } = await pairing("status", {});
      const { approvalCode = "" } = again ?? view;
      const { requests } = await ask("server", { op: "pairingPending" });
      await ask("server", { op: "pairingApprove", requestId: requests?.[0]?.requestId ?? "", code: approvalCode });
      await pairing("checkApproval", {});
      await pairing("begin", { counterId });
    },
  };
}
