import { type ChildProcess, spawn } from "node:child_process";
import { once } from "node:events";
import { join, resolve } from "node:path";
import { setTimeout as pause } from "node:timers/promises";
import { parseArgs } from "node:util";
import { Refusal } from "../shared/refusal";
import { openBridge } from "./bridge/server";
import { enterDataFolder, type TakenFolder, usualDataFolder } from "./dataFolder";
import { hasDisplay, openWindow } from "./desktop/window";
import { faultReason, isDamaged } from "./faultReason";
import { type Log, openLog } from "./log";
import { finishChange, isToChange } from "./putAside";
import type { Shop } from "./shop";

/** On Windows a closed console is a SIGHUP, and Ctrl+Break a SIGBREAK. */
const ENDINGS = ["SIGTERM", "SIGINT", "SIGHUP", "SIGBREAK"] as const;

/** How long another browser process may take to show the window. */
const HANDOVER_LIMIT = 20_000;

const WINDOW_END = 5_000;

/** How often a host without a window looks whether it is still needed. */
const COUNTERS_PAUSE = 10_000;

interface Options {
  dataFolder: string;
  port: number;
  withWindow: boolean;
}

try {
  await start(readOptions());
} catch (error) {
  leave(error);
}

function readOptions(): Options {
  const known = { data: { type: "string" }, port: { type: "string" }, "no-window": { type: "boolean" } } as const;
  let given: ReturnType<typeof parseArgs<{ options: typeof known }>>["values"];
  try {
    given = parseArgs({ options: known }).values;
  } catch {
    throw new Refusal("The shop opens with these options: --no-window, --data DIR and --port N.");
  }
  const port = Number(given.port ?? 0);
  if (!Number.isInteger(port) || port < 0 || port > 65_535) throw new Refusal(`${given.port} is not a port.`);
  return {
    dataFolder: given.data ? resolve(given.data) : usualDataFolder(),
    port,
    withWindow: !given["no-window"],
  };
}

async function start({ dataFolder, port, withWindow }: Options): Promise<void> {
  if (withWindow && !hasDisplay()) {
    console.log("This PC has no display. Open the shop in a browser on this PC with the address below.");
    withWindow = false;
  }
  const entered = await enterDataFolder(dataFolder);
  if (typeof entered === "string") {
    if (withWindow) await openWindow(entered, dataFolder);
    else printAddress(entered);
    return;
  }

  const log = openLog(dataFolder);
  try {
    finishChange(dataFolder);
    await runHost(entered, log, { dataFolder, port, withWindow });
  } catch (error) {
    log.error("The shop could not be opened.", error);
    throw isDamaged(error) ? new Refusal(wayBack(dataFolder)) : error;
  }
}

async function runHost(folder: TakenFolder, log: Log, { dataFolder, port, withWindow }: Options): Promise<void> {
  // One lost answer must not close the shop in the middle of a sale.
  process.on("uncaughtException", (error) => log.error("An error reached nobody.", error));

  const bridge = await openBridge(port);
  let window: ChildProcess | undefined;
  let shop: Shop | undefined;
  let isStopping = false;
  const stop = async () => {
    if (isStopping) return;
    isStopping = true;
    bridge.close();
    window?.kill();
    await shop?.close().catch((error) => log.error("The shop did not close in order.", error));
    folder.release();
    if (isToChange(dataFolder)) await startAnew(window);
    process.exit();
  };
  for (const signal of ENDINGS) process.on(signal, stop);

  let browserFailed: Promise<void> | undefined;
  if (withWindow) {
    const browser = await openWindow(bridge.newAddress(), dataFolder);
    browserFailed = new Promise((failed) => browser.once("exit", (code) => code && failed()));
    window = browser;
  }
  // Most of the program is loaded now, while the browser starts, which takes longer.
  try {
    const { openShop } = await import("./shop");
    shop = openShop(dataFolder, log, bridge.pages, (name, value) => bridge.pages.say({ say: "push", name, value }));
    await bridge.serve(shop.context);
  } catch (error) {
    window?.kill();
    throw error;
  }
  folder.announce(bridge);
  if (!window) return printAddress(bridge.newAddress());
  // Not sooner: until here every browser has waited for the shop.
  void browserFailed?.then(() => stopUnlessShown(() => bridge.hadWindow(), stop));
  const { connectedCounters } = shop;
  bridge.whenWindowGone(() => void stopAfterCounters(connectedCounters, () => bridge.hasWindow(), stop));
}

/**
 * This PC is another one from now on, so the shop begins in a process that knows nothing of the one before. Whoever has
 * started this one goes on seeing what it says, and ends it with this one.
 */
async function startAnew(window: ChildProcess | undefined): Promise<void> {
  // A browser that is still ending would take the next window's address, and end with it.
  if (window?.exitCode === null && !window.signalCode) await Promise.race([once(window, "exit"), pause(WINDOW_END)]);
  const options = [...process.execArgv, ...process.argv.slice(1)];
  const next = spawn(process.execPath, options, { stdio: "inherit", windowsHide: true });
  // A console of Windows tells both by itself, and a signal from here would end the next one in the middle of its work.
  if (process.platform !== "win32") for (const signal of ENDINGS) process.on(signal, () => next.kill(signal));
  [process.exitCode] = await once(next, "exit");
}

/** The browser has ended with an error. On Windows that says little: it may have handed the address over all the same. */
async function stopUnlessShown(hadWindow: () => boolean, stop: () => Promise<void>): Promise<void> {
  await pause(HANDOVER_LIMIT);
  if (hadWindow()) return;
  console.error("The browser could not show the shop's window.");
  process.exitCode = 1;
  await stop();
}

/** Other PCs sell with the shop server of this one: it goes on without a window until they have closed as well. */
async function stopAfterCounters(
  connectedCounters: Shop["connectedCounters"],
  hasWindow: () => boolean,
  stop: () => Promise<void>,
): Promise<void> {
  let said = 0;
  for (;;) {
    const counters = await connectedCounters();
    // A new window has come meanwhile; when that one goes, this begins anew.
    if (hasWindow()) return;
    if (counters === 0) return stop();
    if (counters !== said) {
      console.log(`The shop goes on without a window: ${counters} counter(s) still work with this PC.`);
    }
    said = counters;
    await pause(COUNTERS_PAUSE);
  }
}

/** Tests, measurements and support read this line. */
function printAddress(address: string): void {
  console.log(`Ready: ${address}`);
}

/** The person at the PC reads one sentence; the log has the rest. */
function leave(error: unknown): never {
  console.error(error instanceof Refusal ? error.message : `The shop could not be opened${whyNot(error)}`);
  process.exit(1);
}

/** Nobody can sign in then and restore a backup: a new and empty shop offers that first of all. */
function wayBack(dataFolder: string): string {
  const file = join(dataFolder, "pos.db");
  return `The shop could not be opened, because its file ${file} is damaged. Ask our team before you change anything.
To bring back a backup yourself, move this file into another folder first, together with pos.db-wal and pos.db-shm where they are there. Then open the shop again and choose "Restore my shop from a backup".`;
}

function whyNot(error: unknown): string {
  const reason = faultReason(error);
  if (reason) return `, because ${reason}`;
  // Stored data that an upgrade has refused, with the sentence that names it.
  const cause = error instanceof Error ? error.cause : undefined;
  return cause instanceof Refusal
    ? `. ${cause.message}`
    : ". What happened stands in host.log, beside the shop's data.";
}
