/*
 * Runs the built counter program as a child process on a temporary folder and calls its bridge
 * over HTTP, in place of its screens. Starting it waits for the address and opens a new bridge
 * session; killing it drops that session but keeps the folder, so the next start finds the same
 * store. Pairing comes once, after the first start, and leaves a cashier with a lasting password
 * for later sign-ins. All calls go through one private method, which throws while the program is
 * off, and the public methods turn refused answers into errors.
 */
import { type ChildProcess, spawn } from "node:child_process";
import { once } from "node:events";
import { mkdtempSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join, resolve } from "node:path";
import { createInterface } from "node:readline";
import { openShopDatabase } from "../host/database/open";
import { askPanel, type Place } from "../host/shopServer/program/askProgram";
import type { CounterAnswer } from "../shared/bridge/counterChannel";
import type { StoreAnswer } from "../shared/bridge/storeChannel";

const PROGRAM = resolve(process.env.SHOP_HOST_PROGRAM ?? "dist/host/main.js");
/**
 * Set at the end of pair, so signIn works only after pairing has run to its end.
 */
const PASSWORD = "till-2026";

/** The built program of a counter PC, spoken to as its screens do. It can be killed and started again at any time. */
export class WholeCounter {
  readonly folder = mkdtempSync(join(tmpdir(), "counter-"));
  readonly name: string;
  #host: ChildProcess | undefined;
  /**
   * Present only while the program is ready to be called.
   */
  #ask: ((path: string, ...values: unknown[]) => Promise<unknown>) | undefined;

  constructor(name: string) {
    this.name = name;
  }

  get username(): string {
    return this.name.toLowerCase();
  }

  async start(): Promise<void> {
    const host = spawn(process.execPath, [PROGRAM, "--no-window", "--data", this.folder], {
      stdio: ["ignore", "pipe", "inherit"],
      env: { ...process.env, DISPLAY: "" },
    });
    // Kept before the program is ready, so that kill also reaches one that is still starting.
    this.#host = host;
    for await (const line of createInterface(host.stdout)) {
      if (!line.startsWith("Ready: ")) continue;
      // Every start needs a new session, as the cookie, the page key and the address were read
      // from the program that ran before.
      this.#ask = await openBridge(line.slice("Ready: ".length));
      return;
    }
    throw new Error(`${this.name} did not start.`);
  }

  async kill(signal: NodeJS.Signals = "SIGKILL"): Promise<void> {
    const host = this.#host;
    // Dropped before the signal, so that calls made from now on fail at once.
    this.#ask = undefined;
    // A process that has already ended, by itself or by a signal, sends no second exit event, and
    // waiting for one would never finish.
    if (!host || host.exitCode !== null || host.signalCode !== null) return;
    host.kill(signal);
    await once(host, "exit");
  }

  /** Pairs with a server as a cashier does who can read its code. */
  async pair(url: string, server: Place): Promise<void> {
    const counterId = this.name;
    await askPanel(server, "server", { op: "counterCreate", name: counterId });
    const pairing = (request: object) => this.ask<Record<string, string>>("pairing", request);
    // The first call gives only the address and gets a code back; the second one sends that code
    // along to confirm it.
    const { code } = await pairing({ op: "configure", url });
    await pairing({ op: "configure", url, code });
    await pairing({ op: "requestApproval", counterId });
    // The approval needs two things from two sides: the code, which the counter shows, and the id
    // of the request, which the server lists under the counter's name.
    const { approvalCode = "" } = await pairing({ op: "status" });
    const { requests } = await askPanel(server, "server", { op: "pairingPending" });
    const requestId = requests?.find((request) => request.counterId === counterId)?.requestId ?? "";
    await askPanel(server, "server", { op: "pairingApprove", requestId, code: approvalCode });
    // Comes after the approval on the server, and the pairing itself begins only then.
    await pairing({ op: "checkApproval" });
    await pairing({ op: "begin", counterId });
    // The user starts with a temporary password and changes it at the first login, as a new
    // cashier would.
    await askPanel(server, "users", { op: "userCreate", username: this.username, password: "temporary", counterId });
    await this.#desktop("login", { username: this.username, password: "temporary", role: "cashier" });
    await this.#desktop("completePasswordChange", { password: PASSWORD });
  }

  signIn(): Promise<unknown> {
    return this.#desktop("login", { username: this.username, password: PASSWORD, role: "cashier" });
  }

  /** A method of the shop server's channel. */
  async ask<Data>(method: string, request?: object): Promise<Data> {
    // Without a request the list of values stays empty. An undefined value in it would arrive as
    // null, because JSON writes it so.
    const answer = (await this.#call(`posCounter/${method}`, ...(request ? [request] : []))) as CounterAnswer<Data>;
    if (answer.ok) return answer.data;
    // Carries the answer's code as well, so that callers can tell the failures apart without
    // reading the text.
    throw Object.assign(new Error(answer.error), { code: answer.code });
  }

  async patch(changes: Record<string, { upsert: object[]; front?: boolean }>): Promise<void> {
    // The store takes each record as its own JSON text: { id: 5 } goes out as the string {"id":5}.
    // The other fields of a change, such as front, stay as they are.
    const texts = Object.entries(changes).map(([key, change]) => [
      key,
      { ...change, upsert: change.upsert.map((record) => JSON.stringify(record)) },
    ]);
    const request = { op: "patch", changes: Object.fromEntries(texts), sets: {} };
    const answer = (await this.#call("posData/requestAsync", request)) as StoreAnswer;
    // A fixed code marks a refusal by the store, unlike the plain error of a program that is off.
    if (!answer.ok) throw Object.assign(new Error(answer.error), { code: "REFUSED" });
  }

  /** What lies in its store, once it has ended. */
  readStore<Result>(read: (database: ReturnType<typeof openShopDatabase>) => Result): Result {
    const database = openShopDatabase(this.folder);
    try {
      return read(database);
    } finally {
      database.close();
    }
  }

  async remove(): Promise<void> {
    // Waits for the exit before the folder goes, so that nothing is still writing there.
    await this.kill("SIGTERM");
    rmSync(this.folder, { recursive: true, force: true });
  }

  async #desktop(method: string, ...values: unknown[]): Promise<unknown> {
    const answer = (await this.#call(`posDesktop/${method}`, ...values)) as {
      ok: boolean;
      error: string;
      value: unknown;
    };
    // An answer that is ok but has an empty value counts as a refusal too, and gets a text of its
    // own if the program sent none.
    if (!answer.ok || !answer.value) throw new Error(answer.error || `${this.username} may not come in.`);
    return answer.value;
  }

  async #call(path: string, ...values: unknown[]): Promise<unknown> {
    if (!this.#ask) throw new Error(`${this.name} is off.`);
    return this.#ask(path, ...values);
  }
}

/** What a page of the shop does first. */
async function openBridge(address: string) {
  const { origin } = new URL(address);
  // Taken from the first answer itself, as fetch would otherwise follow the redirect and the
  // cookie would not be seen here.
  const cookie = (await fetch(address, { redirect: "manual" })).headers.getSetCookie()[0]?.split(";")[0] ?? "";
  const script = await (await fetch(`${origin}/bridge.js`, { headers: { cookie } })).text();
  const page = /"page":"([^"]+)"/.exec(script)?.[1] ?? "";
  // Lives as long as this session, so the numbering begins at 1 again after every start.
  let calls = 0;
  return async (path: string, ...values: unknown[]): Promise<unknown> => {
    calls += 1;
    const headers = { cookie, origin, "x-page": page, "x-call": String(calls) };
    const body = JSON.stringify(values);
    return (await fetch(`${origin}/bridge/${path}`, { method: "POST", headers, body })).json();
  };
}
