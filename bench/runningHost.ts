/*
 * Runs the built host as a child process and deals with it from outside: it waits for the line
 * that tells the address, reads the memory of the process and talks to its bridge over HTTP.
 * Processes that spawnHost starts stay in a shared set until stopHost takes them out, and those
 * still in it are killed when this process exits. A caller passes the address from startHost to
 * openStore, which signs in before it hands out its methods.
 */
import { type ChildProcess, spawn, spawnSync } from "node:child_process";
import { once } from "node:events";
import { readFileSync } from "node:fs";
import { createInterface } from "node:readline";
import type { DesktopChannel } from "../shared/bridge";
import type { StoreAnswer, StoreChannel, StoreOperation, StoreOperations } from "../shared/bridge/storeChannel";
import { clockScript } from "../tests/helper/clock";
import { ADMIN, NOW } from "./madeUpShop";

export const clock = () => clockScript(new Date(NOW).toISOString());

const started = new Set<ChildProcess>();
// An exit handler can only do synchronous work, which sending a signal is.
process.on("exit", () => {
  for (const host of started) host.kill();
});

/** The host as `npm start` runs it, with the made-up shop's clock. */
export function spawnHost(options: readonly string[], settings: NodeJS.ProcessEnv = {}) {
  // The clock's script travels as a data URL for --import, so Node runs it before main.js without
  // a file on disk.
  const ahead = `data:text/javascript,${encodeURIComponent(clock())}`;
  const host = spawn(process.execPath, ["--import", ahead, "dist/host/main.js", ...options], {
    stdio: ["ignore", "pipe", "inherit"],
    env: { ...process.env, ...settings },
  });
  started.add(host);
  return host;
}

export async function startHost(folder: string) {
  const host = spawnHost(["--no-window", "--data", folder]);
  // If the host ends before it is ready, its output closes, the loop runs out and the error below
  // is thrown.
  for await (const line of createInterface(host.stdout)) {
    if (line.startsWith("Ready: ")) return { address: line.slice("Ready: ".length), host };
  }
  throw new Error("The host did not start.");
}

/**
 * Expects a host that is still running, since the exit event comes only once.
 */
export async function stopHost(host: ChildProcess): Promise<void> {
  started.delete(host);
  host.kill();
  await once(host, "exit");
}

/** Megabytes of a process: now, and at most so far where the system tells. */
export function memoryOf({ pid }: Pick<ChildProcess, "pid">): { now: number; peak?: number } {
  // ps gives kilobytes and no peak, so only the present value is returned here.
  if (process.platform !== "linux") {
    return { now: Number(spawnSync("ps", ["-o", "rss=", "-p", String(pid)]).stdout) / 1024 };
  }
  const status = readFileSync(`/proc/${pid}/status`, "utf8");
  // A line such as "VmRSS: 204800 kB" gives 200.
  const megabytes = (name: string) => Number(new RegExp(`${name}:\\s+(\\d+)`).exec(status)?.[1]) / 1024;
  return { now: megabytes("VmRSS"), peak: megabytes("VmHWM") };
}

/** Talks to a host's store over its bridge, as a page does whose administrator has signed in. */
export async function openStore(address: string) {
  const { origin } = new URL(address);
  // The redirect is not followed, because the cookie is set on this first answer. Only its name
  // and value are sent back, without the attributes after the semicolon.
  const cookie = (await fetch(address, { redirect: "manual" })).headers.getSetCookie()[0]?.split(";")[0] ?? "";
  const script = await (await fetch(`${origin}/bridge.js`, { headers: { cookie } })).text();
  // The bridge script carries the page's own key, which goes with every call as x-page.
  const page = /"page":"([^"]+)"/.exec(script)?.[1] ?? "";
  // Numbers the calls of this page from 1, for the x-call header.
  let calls = 0;
  const call = (method: `posData/${keyof StoreChannel}` | `posDesktop/${string}`, ...values: unknown[]) => {
    calls += 1;
    return fetch(`${origin}/bridge/${method}`, {
      method: "POST",
      headers: { cookie, origin, "x-page": page, "x-call": String(calls) },
      body: JSON.stringify(values),
    });
  };
  await call("posDesktop/login", { ...ADMIN, role: "admin" });
  return {
    // Reads the answer to its end without parsing it.
    load: async () => void (await (await call("posData/load")).arrayBuffer()),
    async ask<Op extends StoreOperation>(op: Op, fields: StoreOperations[Op]["request"]): Promise<void> {
      const answer = (await (await call("posData/requestAsync", { op, ...fields })).json()) as StoreAnswer;
      if (!answer.ok) throw new Error(answer.error);
    },
    async desktop<Value>(method: keyof DesktopChannel, ...values: unknown[]): Promise<Value> {
      const answer = await (await call(`posDesktop/${method}`, ...values)).json();
      if (!answer.ok) throw new Error(answer.error);
      return answer.value;
    },
  };
}
