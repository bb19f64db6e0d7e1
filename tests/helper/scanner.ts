import { setTimeout as pause } from "node:timers/promises";
import type { CDPSession, Page } from "playwright-core";

/** A scanner's time from key to key, in seconds. */
const GAP = 0.005;
/** A person's. */
const HAND_GAP = 0.08;
const scanners = new WeakMap<Page, Promise<CDPSession>>();

interface Kind {
  /** What follows on a code. */
  end?: "Enter" | "Tab" | "nothing";
  /** Presses Caps Lock before and after it. */
  capsLock?: boolean;
  /** Typed by hand just before, of which a busy PC hears together with the scan. */
  behind?: string;
}

const ENTER = { key: "Enter", code: "Enter", text: "\r", windowsVirtualKeyCode: 13 };
const TAB = { key: "Tab", code: "Tab", windowsVirtualKeyCode: 9 };
const CAPS_LOCK = { key: "CapsLock", code: "CapsLock", windowsVirtualKeyCode: 20 };

const keysOf = (text: string) =>
  [...text].map((key) => ({ key, text: key, windowsVirtualKeyCode: key.toUpperCase().charCodeAt(0) }));

/** Types a code as a scanner does, however busy the PC is that runs the tests. */
export async function scan(page: Page, code: string, kind: Kind = {}): Promise<void> {
  const { end = "Enter", capsLock = false, behind = "" } = kind;
  const known = scanners.get(page) ?? page.context().newCDPSession(page);
  scanners.set(page, known);
  const scanner = await known;
  const around = capsLock ? [CAPS_LOCK] : [];
  const keys: { key: string; text?: string }[] = [
    ...keysOf(behind),
    ...around,
    ...keysOf(code),
    ...around,
    ...{ Enter: [ENTER], Tab: [TAB], nothing: [] }[end],
  ];
  // So long it takes. Sooner, its first keys would be older than what was typed just before.
  const start = Date.now() / 1000;
  const timeOf = (place: number) =>
    Math.min(place, behind.length) * HAND_GAP + Math.max(0, place - behind.length) * GAP;
  await pause(timeOf(keys.length) * 1000);
  await Promise.all(
    keys.flatMap((key, place) => {
      const timestamp = start + timeOf(place);
      return [
        scanner.send("Input.dispatchKeyEvent", { type: "keyDown", timestamp, ...key }),
        scanner.send("Input.dispatchKeyEvent", { type: "keyUp", timestamp, ...key, text: undefined }),
      ];
    }),
  );
}
