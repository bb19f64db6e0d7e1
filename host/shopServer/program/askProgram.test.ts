/*
 * Disturbs the real child process behind askPanel and askProgram with signals and checks what the
 * next callers get. Both tests ask once first, so that programProcess has a child to hand out.
 */
import { expect, test } from "vitest";
import { lockFolder } from "../../dataFolder";
import { openServerPc } from "../testServerPc";
import { askPanel, askProgram, endProgram, programProcess, serverFolder } from "./askProgram";

test("a shop server that was killed has one successor, and none once the shop closes", async () => {
  const { context } = await openServerPc();
  const status = () => askPanel(context, "server", { op: "status" });
  expect(await status()).toMatchObject({ phase: "stopped" });
  programProcess(context)?.kill("SIGKILL");
  // What still reaches the dying one gets no answer.
  await Promise.allSettled([status(), status(), status()]);
  expect(await status()).toMatchObject({ phase: "stopped" });

  const ended = endProgram(context);
  await expect(status()).rejects.toThrow("The shop is closing.");
  await ended;
  await expect(status()).rejects.toThrow("The shop is closing.");
  // Taking the lock again shows that the ended program has let go of the folder and that the
  // refused calls started no other.
  const lock = lockFolder(serverFolder(context));
  expect(lock).not.toBeNull();
  lock?.close();
});

test("a shop server that stands still holds nobody up for ever", async () => {
  const { context } = await openServerPc();
  await askPanel(context, "server", { op: "status" });
  const program = programProcess(context);
  program?.kill("SIGSTOP");
  // Only askProgram sets a limit, 30 seconds; askPanel would wait here without end.
  await expect(askProgram(context, "counterState", { history: "" })).rejects.toThrow("No answer in time.");
  // A stopped process can't act on its closing channel, so it has to run again before it can end.
  program?.kill("SIGCONT");
});
