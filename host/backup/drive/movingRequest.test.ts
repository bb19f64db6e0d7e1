/*
 * Puts movingRequest on real connections within this PC to show that its limit is on silence, not
 * on the total time. Two servers keep the answer or the upload moving slowly, one never answers
 * and one stops after its first word. All four run at once under the same shortened limit, and the
 * two slow ones must come through complete.
 */
import { once } from "node:events";
import { createServer, type IncomingMessage, type ServerResponse } from "node:http";
import type { AddressInfo } from "node:net";
import { setTimeout as pause } from "node:timers/promises";
import { expect, onTestFinished, test } from "vitest";
import { movingRequest } from "./movingRequest";
import { breakLineAfter } from "./testLine";

/** A busy PC, too, stands still for less. */
const SILENCE = 2_000;
const UPLOAD = 24 * 1024 * 1024;

/** Asks a server that behaves like this; answers how long it took. */
async function ask(serve: (request: IncomingMessage, response: ServerResponse) => unknown, body?: Buffer) {
  const server = createServer(serve);
  onTestFinished(() => {
    server.closeAllConnections();
    server.close();
  });
  await once(server.listen(0, "127.0.0.1"), "listening");
  const start = performance.now();
  const { port } = server.address() as AddressInfo;
  const answer = await movingRequest(`http://127.0.0.1:${port}`, { method: "PUT", body });
  return { text: await answer.text(), time: performance.now() - start };
}

async function answerSlowly(_: IncomingMessage, response: ServerResponse): Promise<void> {
  // 25 pieces with 100 ms after each make about 2,500 ms, longer than SILENCE, while each gap is
  // only a twentieth of it.
  for (let piece = 0; piece < 25; piece += 1) {
    response.write("x");
    await pause(SILENCE / 20);
  }
  response.end();
}

async function readSlowly(request: IncomingMessage, response: ServerResponse): Promise<void> {
  let size = 0;
  for await (const piece of request) {
    size += piece.length;
    await pause(6);
  }
  response.end(String(size));
}

test("a line that is only slow is not broken, and a silent one is", async () => {
  breakLineAfter(SILENCE);
  const [slowAnswer, slowUpload] = await Promise.all([
    ask(answerSlowly),
    ask(readSlowly, Buffer.alloc(UPLOAD)),
    expect(ask(() => {})).rejects.toThrow("aborted"),
    expect(ask((_, response) => response.write("half"))).rejects.toThrow("aborted"),
  ]);
  expect([slowAnswer.text, slowUpload.text]).toEqual(["x".repeat(25), String(UPLOAD)]);
  // Had either one finished sooner, its success would prove nothing about the limit starting anew
  // with each piece.
  expect(Math.min(slowAnswer.time, slowUpload.time)).toBeGreaterThan(SILENCE);
});
