import { setTimeout as pause } from "node:timers/promises";
import type { CDPSession, Page } from "playwright-core";

/** A scanner's time from key to key, in seconds. */
const GAP = 0.005;
const scanners = new WeakMap<Page, Promise<CDPSession>>();

/** Types a code and Enter as a scanner does, however busy the PC is that runs the tests. */
export async function scan(page: Page, code: string): Promise<void> {
  const known = scanners.get(page) ?? page.context().newCDPSession(page);
  scanners.set(page, known);
  const scanner = await known;
  const characters = [...code].map((key) => ({
    key,
    text: key,
    windowsVirtualKeyCode: key.toUpperCase().charCodeAt(0),
  }));
  const keys = [...characters, { key: "Enter", code: "Enter", text: "\r", windowsVirtualKeyCode: 13 }];
  // So long it takes. Sooner, its first keys would be older than what was typed just before.
  const start = Date.now() / 1000;
  await pause(keys.length * GAP * 1000);
  await Promise.all(
    keys.flatMap((key, place) => {
      const timestamp = start + place * GAP;
      return [
        scanner.send("Input.dispatchKeyEvent", { type: "keyDown", timestamp, ...key }),
        scanner.send("Input.dispatchKeyEvent", { type: "keyUp", timestamp, ...key, text: undefined }),
      ];
    }),
  );
}
