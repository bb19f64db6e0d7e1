import { once } from "node:events";
import { existsSync, readdirSync, readFileSync } from "node:fs";
import { join } from "node:path";
import { setTimeout as pause } from "node:timers/promises";
import { expect, test } from "vitest";
import { testPort } from "../host/shopServer/testPort";
import { startHost, stopHost } from "./helper/host";
import { databaseOf, startServer } from "./helper/sharedShop";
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

test("a server PC that is killed or closed as it has just opened leaves nothing behind, and opens again", async () => {
  const shop = await openShop({ as: "admin" });
  const { folder, host } = shop;
  const port = testPort();
  await startServer(shop, port);
  const database = join(databaseOf(shop), "postmaster.pid");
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
