/*
 * Runs createHelperProcess against a small script written to a temporary folder, whose tasks
 * answer, throw, exit or loop for ever. Comparing process ids tells whether two tasks shared a
 * process.
 */
import { mkdtempSync, rmSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { afterAll, expect, test } from "vitest";
import { createHelperProcess, HelperEnded } from "./helperProcess";

const folder = mkdtempSync(join(tmpdir(), "helper-"));
afterAll(() => rmSync(folder, { recursive: true, force: true }));

const program = join(folder, "helper.mjs");
writeFileSync(
  program,
  `const tasks = {
    pid: () => process.pid,
    length: (bytes) => bytes.length,
    refuse: () => { throw new Error("No paper."); },
    crash: () => process.exit(3),
    hang: () => { for (;;); },
  };
  process.on("message", ({ id, name, values }) => {
    try { process.send({ id, value: tasks[name](...values) }); }
    catch ({ message }) { process.send({ id, fault: message }); }
  });`,
);

type Tasks = Record<"pid" | "refuse" | "crash" | "hang", () => number> & { length(bytes: Uint8Array): number };

const LIMIT = 20_000;

test("one process does every task until it crashes or hangs; the next task finds a new one", async () => {
  const ask = createHelperProcess<Tasks>(program);
  const first = await ask("pid", [], LIMIT);
  // Sent as JSON, a Buffer would arrive as an object without a length; 3 shows that bytes stay
  // bytes.
  expect(await ask("length", [Buffer.alloc(3)], LIMIT)).toBe(3);
  await expect(ask("refuse", [], LIMIT)).rejects.toThrow("No paper.");
  expect(await ask("pid", [], LIMIT)).toBe(first);

  await expect(ask("crash", [], LIMIT)).rejects.toThrow(HelperEnded);
  const second = await ask("pid", [], LIMIT);
  expect(second).not.toBe(first);

  // Both tasks wait on one process, so its kill after 200 ms also rejects the second, whose own
  // limit is far away.
  const behind = ask("hang", [], 200);
  await expect(ask("pid", [], LIMIT)).rejects.toThrow(HelperEnded);
  await expect(behind).rejects.toThrow(HelperEnded);
  // Starts a third process and lets it exit, so none is left running.
  await ask("crash", [], LIMIT).catch(() => {});
});
