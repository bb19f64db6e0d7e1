/*
 * Runs the shop server by the requests its panels send, without touching a screen. The order
 * matters: the test configures a port, provisions the owner and makes a certificate, and then the
 * start that was refused before succeeds. At the end the host is killed and started again on the
 * same folder, and the server has to answer without another request.
 */
import { expect, test } from "vitest";
import { testPort } from "../host/shopServer/testPort";
import { startHost } from "./helper/host";
import { dropDatabase } from "./helper/sharedShop";
import { openShop } from "./helper/shop";

test("the shop server is set up by its panels alone, and comes back after a power cut", async () => {
  const shop = await openShop({ as: "admin" });
  dropDatabase(shop);
  const { page, folder, host } = shop;
  const ask = (panel: "server" | "serverTls", request: object) =>
    page.evaluate(
      ([method, sent]) => {
        // This runs inside the page and sees no variables of the test, hence the two arguments.
        const channel = window.posCounter as unknown as Record<string, (request: object) => Promise<unknown>>;
        return channel[method]?.(sent);
      },
      [panel, request] as const,
    );

  expect(await ask("server", { op: "status" })).toMatchObject({
    ok: true,
    data: { phase: "stopped", configured: false },
  });
  expect(await ask("server", { op: "start" })).toMatchObject({
    ok: false,
    error: "Create the shop certificate first.",
  });
  const port = testPort();
  expect(await ask("server", { op: "configureBuiltIn", port, expectedRevision: null })).toEqual({ ok: true, data: {} });
  const owner = { op: "provision", username: "owner", password: "secret-1" };
  expect(await ask("server", owner)).toEqual({ ok: true, data: { ownerCreated: true } });
  expect(await ask("server", owner)).toMatchObject({ ok: false, error: expect.stringContaining("already complete") });
  const certificate = await ask("serverTls", { op: "generate", host: "127.0.0.1" });
  expect(certificate).toMatchObject({ ok: true, data: { configured: true, expired: false } });
  expect(await ask("server", { op: "start" })).toEqual({ ok: true, data: {} });
  expect(await ask("server", { op: "status" })).toMatchObject({ data: { phase: "running", autoStart: true } });

  await page.evaluate(() => window.posDesktop?.setSession?.(null));
  expect(await ask("server", { op: "stop" })).toEqual({ ok: false, error: "Please sign in first." });

  // Leaves the host no time to shut down. The stop was refused just before, so the server was
  // still running.
  host.kill("SIGKILL");
  const again = startHost(folder);
  await again.ready;
  // A refused connection gives a code that doesn't match, so the poll goes on until the port
  // answers.
  const isOpen = () => fetch(`https://127.0.0.1:${port}`).catch((error) => error.cause.code);
  // It answers with a certificate that this test doesn't trust.
  await expect.poll(isOpen).toMatch(/CERT|SIGNED|ISSUER/);
});
