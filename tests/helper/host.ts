import { type ChildProcess, spawn } from "node:child_process";
import { once } from "node:events";
import { mkdtempSync, writeFileSync } from "node:fs";
import { mkdtemp, rm } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { afterAll } from "vitest";
import { followClock } from "./clock";

const program = join(import.meta.dirname, "../../dist/host/main.js");
const leftovers: (() => Promise<unknown>)[] = [];

/** What a test file has opened is ended with it, the newest first. */
export function atEnd(clean: () => Promise<unknown>): void {
  leftovers.unshift(clean);
}

afterAll(async () => {
  const problems: unknown[] = [];
  for (const clean of leftovers) await clean().catch((problem) => problems.push(problem));
  if (problems.length > 0) throw problems[0];
});

export async function temporaryFolder(): Promise<string> {
  const folder = await mkdtemp(join(tmpdir(), "shop-"));
  atEnd(() => rm(folder, { recursive: true, force: true }));
  return folder;
}

interface HostOptions {
  options?: string[];
  clock?: string;
  /** Holds by how many milliseconds the clock of this PC is ahead; a test can change it while the shop runs. */
  clockFile?: string;
  /** Answers every dialog for a file or folder with what this file holds. */
  dialogs?: string;
}

/** Starts the built host without a window. `ready` answers its address, or rejects with what it said instead. */
export function startHost(folder: string, { options = [], clock, clockFile, dialogs }: HostOptions = {}) {
  const before = clock ? ["--import", `data:text/javascript,${encodeURIComponent(clock)}`] : [];
  const host = spawn(process.execPath, [...before, program, "--no-window", "--data", folder, ...options], {
    stdio: ["ignore", "pipe", "pipe"],
    // No dialog may open on the screen of whoever runs the tests.
    env: {
      ...{ ...process.env, DISPLAY: "", WAYLAND_DISPLAY: "" },
      ...(dialogs && answeredBy(dialogs)),
      ...(clockFile && followClock(clockFile)),
    },
  });
  atEnd(() => stopHost(host));

  let output = "";
  const ready = new Promise<string>((resolve, reject) => {
    const read = (text: Buffer) => {
      output += text;
      const address = /^Ready: (\S+)$/m.exec(output)?.[1];
      if (address) resolve(address);
    };
    host.stdout.on("data", read);
    host.stderr.on("data", read);
    host.on("close", () => reject(new Error(output.trim())));
  });
  // A test that expects the host to end looks at that instead.
  ready.catch(() => {});
  return { process: host, ready };
}

/** Takes the place of the program that shows dialogs. */
function answeredBy(dialogs: string) {
  const folder = mkdtempSync(join(tmpdir(), "dialogs-"));
  atEnd(() => rm(folder, { recursive: true, force: true }));
  writeFileSync(join(folder, "zenity"), '#!/bin/sh\nexec cat "$DIALOG_ANSWER"\n', { mode: 0o755 });
  return { DISPLAY: "none", DIALOG_ANSWER: dialogs, PATH: `${folder}:${process.env.PATH}` };
}

export async function stopHost(host: ChildProcess): Promise<void> {
  if (host.exitCode !== null || host.signalCode !== null) return;
  host.kill();
  await once(host, "exit");
}
