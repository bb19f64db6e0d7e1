import { type ChildProcess, spawn } from "node:child_process";
import { mkdirSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { Refusal } from "../../shared/refusal";

export function hasDisplay(): boolean {
  return process.platform !== "linux" || !!(process.env.DISPLAY || process.env.WAYLAND_DISPLAY);
}

/**
 * Several people work in this window: the browser must not offer to keep their passwords. What it translates, the
 * screens could no longer renew.
 */
const PREFERENCES = { credentials_enable_service: false, translate: { enabled: false } };

/**
 * Shows an address in a window of its own. The child's exit says nothing about the window: a browser that already
 * runs for this data folder takes the address over.
 */
export function openWindow(address: string, dataFolder: string): Promise<ChildProcess> {
  const browser = process.env.SHOP_BROWSER;
  if (!browser) {
    throw new Refusal("No browser was found. Install Google Chrome, Microsoft Edge or Chromium and try again.");
  }
  const profile = join(dataFolder, "window");
  prepareProfile(profile);
  const options = [
    `--app=${address}`,
    `--user-data-dir=${profile}`,
    "--no-first-run",
    "--no-default-browser-check",
    "--disable-popup-blocking",
    "--start-maximized",
    // English with the day before the month, as everywhere in the shop, whatever the PC is set to.
    "--lang=en-GB",
    // Edge would end and start itself anew, as a process that the host doesn't know.
    "--edge-skip-compat-layer-relaunch",
  ];
  if (process.getuid?.() === 0) options.push("--no-sandbox");
  return new Promise((resolve, reject) => {
    const child = spawn(browser, options, { detached: true, stdio: "ignore" });
    child.unref();
    child.once("spawn", () => resolve(child));
    child.once("error", () => reject(new Refusal(`The browser ${browser} could not be started.`)));
  });
}

/** Only before its first start: from then on the file is the browser's own. */
function prepareProfile(profile: string): void {
  try {
    mkdirSync(join(profile, "Default"), { recursive: true });
    writeFileSync(join(profile, "Default", "Preferences"), JSON.stringify(PREFERENCES), { flag: "wx" });
  } catch {
    // It is there already.
  }
}
