import { type ChildProcess, spawn } from "node:child_process";
import { join } from "node:path";
import { Refusal } from "../../shared/refusal";
import { findBrowser } from "./browser";

export function hasDisplay(): boolean {
  return process.platform !== "linux" || !!(process.env.DISPLAY || process.env.WAYLAND_DISPLAY);
}

/**
 * Shows an address in a window of its own. The child's exit says nothing about the window: a browser that already
 * runs for this data folder takes the address over.
 */
export function openWindow(address: string, dataFolder: string): Promise<ChildProcess> {
  const browser = findBrowser();
  if (!browser) {
    throw new Refusal("No browser was found. Install Google Chrome, Microsoft Edge or Chromium and try again.");
  }
  const options = [
    `--app=${address}`,
    `--user-data-dir=${join(dataFolder, "window")}`,
    "--no-first-run",
    "--no-default-browser-check",
    "--disable-popup-blocking",
  ];
  if (process.getuid?.() === 0) options.push("--no-sandbox");
  return new Promise((resolve, reject) => {
    const child = spawn(browser, options, { detached: true, stdio: "ignore" });
    child.unref();
    child.once("spawn", () => resolve(child));
    child.once("error", () => reject(new Refusal(`The browser ${browser} could not be started.`)));
  });
}
