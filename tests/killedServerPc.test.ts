import { once } from "node:events";
import { existsSync, readdirSync, readFileSync } from "node:fs";
import { rm } from "node:fs/promises";
import { dirname, join } from "node:path";
import { setTimeout as pause } from "node:timers/promises";
import { expect, test } from "vitest";
import { postgresHome } from "../host/shopServer/database/postgresHome";
import { testPort } from "../host/shopServer/testPort";
import type { CounterChannel } from "../shared/bridge/counterChannel";
import { atEnd, startHost, stopHost } from "./helper/host";
import { openShop } from "./helper/shop";

/** The shop servers that run on a folder, whoever has started them. */
const serversOf = (folder: string) =>
  readdirSync("/proc").filter((id) => {
    try {
      const command = readFileSync(`/proc/${id}/cmdline`, "utf8");
      return command.includes("shopServer.js") && command.includes(folder);
    } catch {
      return false;
    }
  });

/** Makes a PC a server PC whose counters can connect. */
async function openServerPc() {
  const { page, folder, host } = await openShop({ as: "admin" });
  const home = postgresHome(join(folder, "shop-server"));
  atEnd(() => rm(dirname(home.data), { recursive: true, force: true }));
  const port = testPort();
  const answers = await page.evaluate(async (port) => {
    const { server, serverTls } = window.posCounter as CounterChannel;
    return [
      await server({ op: "configureBuiltIn", port, expectedRevision: null }),
      await server({ op: "provision", username: "owner", password: "secret-1" }),
      await serverTls({ op: "generate", host: "127.0.0.1" }),
      await server({ op: "start" }),
    ];
  }, port);
  expect(answers.filter(({ ok }) => !ok)).toEqual([]);
  return { folder, host, port, database: join(home.data, "postmaster.pid") };
}

test("a server PC that is killed or closed as it has just opened leaves nothing behind, and opens again", async () => {
  const { folder, host, port, database } = await openServerPc();
  // It answers with a certificate that this test doesn't trust.
  const isOpen = () => fetch(`https://127.0.0.1:${port}`).catch((error) => error.cause.code);
  await expect.poll(isOpen).toMatch(/CERT|SIGNED|ISSUER/);
  host.kill("SIGKILL");
  await once(host, "exit");

  // The shop server is still being loaded or waits for the one before it, or it starts its database.
  for (const later of [0, 500]) {
    const killed = startHost(folder);
    await killed.ready;
    await pause(later);
    killed.process.kill("SIGKILL");
    await once(killed.process, "exit");

    const closed = startHost(folder);
    await closed.ready;
    await pause(later);
    await stopHost(closed.process);
    await expect.poll(() => serversOf(folder)).toEqual([]);
    expect(existsSync(database)).toBe(false);
  }

  const again = startHost(folder);
  await again.ready;
  await expect.poll(isOpen).toMatch(/CERT|SIGNED|ISSUER/);
  expect(serversOf(folder)).toHaveLength(1);
  await stopHost(again.process);
  expect(serversOf(folder)).toEqual([]);
});
