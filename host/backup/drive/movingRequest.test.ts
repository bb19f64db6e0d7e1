import { once } from "node:events";
import { createServer, type IncomingMessage, type ServerResponse } from "node:http";
import type { AddressInfo } from "node:net";
import { setTimeout as pause } from "node:timers/promises";
import { expect, onTestFinished, test } from "vitest";
import { LINE, movingRequest } from "./movingRequest";

const MB = 1024 * 1024;

/** Asks a server that behaves like this, on a line that may be silent for half a second; answers how long it took. */
async function ask(serve: (request: IncomingMessage, response: ServerResponse) => unknown, body?: Buffer) {
  const before = { ...LINE };
  const server = createServer(serve);
  onTestFinished(() => {
    Object.assign(LINE, before);
    server.closeAllConnections();
    server.close();
  });
  Object.assign(LINE, { silence: 500 });
  await once(server.listen(0, "127.0.0.1"), "listening");
  const start = performance.now();
  const answer = await movingRequest(`http://127.0.0.1:${(server.address() as AddressInfo).port}`, {
    method: "PUT",
    body,
  });
  return { text: await answer.text(), time: performance.now() - start };
}

test("a line that is only slow is not broken, and a silent one is", async () => {
  const slowAnswer = await ask(async (_, response) => {
    for (let piece = 0; piece < 8; piece += 1) {
      response.write("x");
      await pause(100);
    }
    response.end();
  });
  expect(slowAnswer).toMatchObject({ text: "xxxxxxxx" });
  expect(slowAnswer.time).toBeGreaterThan(700);

  const slowUpload = await ask(
    async (request, response) => {
      let size = 0;
      for await (const piece of request) {
        size += piece.length;
        await pause(3);
      }
      response.end(String(size));
    },
    Buffer.alloc(24 * MB),
  );
  expect(slowUpload.text).toBe(String(24 * MB));
  expect(slowUpload.time).toBeGreaterThan(700);

  await expect(ask(() => {})).rejects.toThrow("aborted");
  await expect(ask((_, response) => response.write("half"))).rejects.toThrow("aborted");
});
