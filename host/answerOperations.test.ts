/*
 * Checks that inEnvelope turns SQLite's full-disk error into a sentence about the disk, where an
 * unexplained fault would point to host.log.
 */
import { expect, test, vi } from "vitest";
import { inEnvelope } from "./answerOperations";

test("a cashier whose disk is full reads that, and not of a log", async () => {
  const full = Object.assign(new Error("database or disk is full"), { code: "SQLITE_FULL" });
  const answer = await inEnvelope({ log: { error: vi.fn() } as never }, () => Promise.reject(full));
  expect(answer).toMatchObject({ ok: false, error: expect.stringContaining("because the disk of this PC is full") });
});
