/*
 * Finds the program file of a Chromium browser in three steps: the path in SHOP_BROWSER, then the
 * platform's usual install places, then a search by name. A later step runs only when the ones
 * before it gave nothing, and null comes back when none of them finds a browser.
 */
import { join } from "node:path";
import { findProgram, isProgram } from "./programs";

const NAMES =
  process.platform === "win32"
    ? ["chrome.exe", "msedge.exe", "chromium.exe"]
    : [
        "google-chrome",
        "google-chrome-stable",
        "microsoft-edge",
        "microsoft-edge-stable",
        "chromium",
        "chromium-browser",
      ];

const WINDOWS_PLACES = [
  ["Google", "Chrome", "Application", "chrome.exe"],
  ["Microsoft", "Edge", "Application", "msedge.exe"],
  ["Chromium", "Application", "chrome.exe"],
];

const MAC_PLACES = [
  "/Applications/Google Chrome.app/Contents/MacOS/Google Chrome",
  "/Applications/Microsoft Edge.app/Contents/MacOS/Microsoft Edge",
  "/Applications/Chromium.app/Contents/MacOS/Chromium",
];

/** The browser that shows the shop and draws its pages: the one that the start found, else the first installed. */
export function findBrowser(): string | null {
  // A path that is set but no longer leads to a program is passed over, so a browser that was
  // removed or moved doesn't end the search.
  const chosen = process.env.SHOP_BROWSER;
  if (chosen && isProgram(chosen)) return chosen;
  return usualPlaces().find(isProgram) ?? firstOnPath();
}

function usualPlaces(): string[] {
  if (process.platform === "darwin") return MAC_PLACES;
  if (process.platform !== "win32") return NAMES.map((name) => `/usr/bin/${name}`);
  const roots = [process.env.PROGRAMFILES, process.env["PROGRAMFILES(X86)"], process.env.LOCALAPPDATA];
  // Chrome is tried under all roots before Edge is, so the order of the places decides, not the
  // order of the roots. A root that isn't set adds no path: with two roots set there are 3 × 2 = 6
  // candidates.
  return WINDOWS_PLACES.flatMap((place) => roots.flatMap((root) => (root ? [join(root, ...place)] : [])));
}

function firstOnPath(): string | null {
  for (const name of NAMES) {
    const found = findProgram(name);
    if (found) return found;
  }
  return null;
}
