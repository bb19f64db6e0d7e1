/*
 * Starts the shop's host with a small shell script in place of the browser, then connects to the
 * browser that the host launches through it. The script adds headless drawing and a debugging
 * port, and the browser's own port file tells where to connect.
 */
import { readFileSync, rmSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { setTimeout as pause } from "node:timers/promises";
import { chromium } from "playwright-core";
import { spawnHost, stopHost } from "./runningHost";

/** The shop with the window that its program opens, drawn where nobody sees it. */
export async function openOwnWindow(folder: string) {
  const port = join(folder, "window", "DevToolsActivePort");
  // A port file left from an earlier run would be read at once and lead to a port that is no
  // longer open.
  rmSync(port, { force: true });
  const unseen = join(folder, "browser");
  // Port 0 lets the browser pick a free one, and `"$@"` passes on whatever arguments the host
  // gives. The real browser's path is written into the script here, because the host gets the
  // script itself as `SHOP_BROWSER`.
  const start = `exec "${process.env.SHOP_BROWSER}" --headless=new --remote-debugging-port=0 "$@"`;
  writeFileSync(unseen, `#!/bin/sh\n${start}\n`, { mode: 0o700 });
  const host = spawnHost(["--data", folder], { DISPLAY: ":0", SHOP_BROWSER: unseen });
  const browser = await chromium.connectOverCDP(`http://127.0.0.1:${await firstLine(port)}`);
  const page = browser.contexts()[0]?.pages()[0];
  if (!page) throw new Error("The shop has opened no window.");
  const close = async () => {
    await browser.close();
    await stopHost(host);
  };
  return { page, close };
}

async function firstLine(file: string): Promise<string> {
  for (;;) {
    try {
      const [line] = readFileSync(file, "utf8").split("\n");
      // An empty first line counts as not yet written, so the file is read again after 5 ms.
      if (line) return line;
    } catch {
      // The browser writes it once it has started.
    }
    await pause(5);
  }
}
