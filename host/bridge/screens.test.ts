/*
 * Puts builtScreens behind a real HTTP server on a free loopback port, then deletes the folder it
 * was given and asks again. Whatever is answered after that comes from memory.
 */
import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from "node:fs";
import { createServer } from "node:http";
import type { AddressInfo } from "node:net";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { expect, onTestFinished, test } from "vitest";
import { builtScreens } from "./screens";

test("an open shop keeps its screens when a newer build takes their place", async () => {
  const folder = mkdtempSync(join(tmpdir(), "screens-"));
  mkdirSync(join(folder, "assets"));
  writeFileSync(join(folder, "index.html"), "<html>start</html>");
  writeFileSync(join(folder, "assets", "sale-1.js"), "sell()");
  const serve = builtScreens(folder);
  const server = createServer((request, response) => void serve(request, response, request.url ?? ""));
  await new Promise<void>((listening) => server.listen(0, "127.0.0.1", listening));
  onTestFinished(() => void server.close());
  const get = async (path: string) => {
    const answer = await fetch(`http://127.0.0.1:${(server.address() as AddressInfo).port}${path}`);
    return [answer.status, await answer.text()];
  };

  // No file is called /sales/today, so the start page answers, with the mark that readScreens
  // writes into its html tag.
  expect(await get("/sales/today")).toEqual([200, "<html data-host>start</html>"]);
  // The awaited answer above proves that the reading has ended. Deleted any earlier, the folder
  // could vanish while readScreens still goes through it.
  rmSync(folder, { recursive: true });
  expect(await get("/")).toEqual([200, "<html data-host>start</html>"]);
  expect(await get("/assets/sale-1.js")).toEqual([200, "sell()"]);
  // An address under /assets/ never falls back to the start page, so a script of another build
  // gets a 404 and no HTML.
  expect(await get("/assets/sale-2.js")).toEqual([404, ""]);
});
