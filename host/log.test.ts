/*
 * Logs an error whose cause is JSON.parse stumbling over a password, then reads from host.log what
 * was kept of it.
 */
import { mkdtempSync, readFileSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { expect, onTestFinished, test } from "vitest";
import { openLog } from "./log";

test("a broken request is noted without what it carried", () => {
  const folder = mkdtempSync(join(tmpdir(), "log-"));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  const log = openLog(folder);
  try {
    // The line break inside the data shows that the quotation is cut out across lines, too.
    JSON.parse('[{"password":open\nsesame}]');
  } catch (error) {
    log.error("The request failed.", new Error("Sign-in failed", { cause: error }));
  }
  const text = readFileSync(join(folder, "host.log"), "utf8");
  expect(text).toContain("is not valid JSON");
  expect(text).not.toMatch(/open\n|sesame/);
});
